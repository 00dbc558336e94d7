#pragma once

#include <cstdint>
#include <optional>
#include <set>

#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// What the service lets players have at the moment. Until it has said so, everything.
class ActiveFeatures : public Owner {
public:
    enum Feature { REQUESTS_FEATURE = 1, CAMPAIGNS_FEATURE = 2, BANNERS_FEATURE = 3, TIMER_GIFT_FEATURE = 11 };

    void getActiveFeatures();
    bool isActiveFeature(Feature feature) const { return !_active || _active->contains(feature); }
    /// Like isActiveFeature, for whoever wants to use it. One that is missing is noted in the statistics, and an old
    /// answer is renewed: the game may stay open for days.
    bool admit(Feature feature);

private:
    void onFeatures(RestReply& reply);

    std::optional<std::set<int>> _active;
    int64_t _askedAt = 0;  // on the wall clock, ms
};

}  // namespace tilvora
