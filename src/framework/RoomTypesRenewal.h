#pragma once

#include <cstdint>
#include <string>

#include "base/Calendar.h"
#include "base/Events.h"
#include "base/Fetch.h"
#include "base/Single.h"

namespace tilvora {

/// Has the room catalogue read anew while the game stays open.
class RoomTypesRenewal : public Owner, public EventSource, public Single<RoomTypesRenewal> {
public:
    RoomTypesRenewal() : Single("RoomTypesRenewal") {}

    /// Where the catalogue stands, for the start, which reads it first.
    std::string address() const;
    /// Asks when the last time is ten minutes ago or more: enough where prices are only shown.
    void renewOld();
    /// Asks at once, for a player who is about to pay.
    void renew();
    /// The catalogue says something else than before.
    static constexpr EventType<> RENEWED{"roomTypesRenewed"};

private:
    void onCatalogue(Fetched& fetched);

    int64_t _askedAt = wallClock();  // by the start
};

}  // namespace tilvora
