#pragma once

#include <cstdint>
#include <string>

#include "base/Calendar.h"
#include "base/Events.h"
#include "base/Fetch.h"
#include "base/Single.h"

namespace tilvora {

/// Prices change while a game stays open: some hours after the last reading, home has the room catalogue read anew.
class RoomTypesRenewal : public Owner, public EventSource, public Single<RoomTypesRenewal> {
public:
    RoomTypesRenewal() : Single("RoomTypesRenewal") {}

    /// Where the catalogue stands.
    static std::string address();
    /// Home is shown, for the first time just after the start has read it.
    void onHome();
    /// The catalogue says something else than before.
    static constexpr EventType<> RENEWED{"roomTypesRenewed"};

private:
    void onCatalogue(Fetched& fetched);

    int64_t _readAt = wallClock();
};

}  // namespace tilvora
