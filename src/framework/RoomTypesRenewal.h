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

    /// Where the catalogue stands, for the start, which reads it first.
    std::string address() const;
    /// Home is shown.
    void onHome();
    /// The catalogue says something else than before.
    static constexpr EventType<> RENEWED{"roomTypesRenewed"};

private:
    void onCatalogue(Fetched& fetched);

    int64_t _readAt = wallClock();
};

}  // namespace tilvora
