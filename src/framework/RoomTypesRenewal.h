#pragma once

#include <string>

#include "base/Events.h"
#include "base/Fetch.h"
#include "base/Single.h"

namespace tilvora {

/// Reads the room catalogue anew while the game stays open. When, `logic/store/Renewal.h` tells.
class RoomTypesRenewal : public Owner, public EventSource, public Single<RoomTypesRenewal> {
public:
    RoomTypesRenewal() : Single("RoomTypesRenewal") {}

    /// Where the catalogue stands, for the start, which reads it first.
    std::string address() const;
    void renew();
    /// The catalogue says something else than before.
    static constexpr EventType<> RENEWED{"roomTypesRenewed"};

private:
    void onCatalogue(Fetched& fetched);
};

}  // namespace tilvora
