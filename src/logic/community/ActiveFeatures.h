#pragma once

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
    /// Like isActiveFeature, and a feature that is missing is noted in the statistics.
    bool admit(Feature feature) const;

private:
    void onFeatures(RestReply& reply);

    std::optional<std::set<int>> _active;
};

}  // namespace tilvora
