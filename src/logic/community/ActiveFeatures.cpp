/*
 * Keeps the feature numbers of the last good answer from the service. admit() starts a new
 * question when the last is over ten minutes old, but decides at once on what is known now.
 */
#include "logic/community/ActiveFeatures.h"

#include "base/Calendar.h"
#include "base/Loose.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

void ActiveFeatures::getActiveFeatures() {
    _askedAt = wallClock();
    rest().ask(RestCalls::ACTIVE_FEATURES, {}, this, &ActiveFeatures::onFeatures);
}

void ActiveFeatures::onFeatures(RestReply& reply) {
    if (!reply.document) {
        // Zero counts as long ago, so the next admit() asks again.
        _askedAt = 0;
        return;
    }
    _active.emplace();
    for (const Xml& feature : reply.document.children("Feature")) _active->insert(toInt(feature.child("ID").text()));
}

bool ActiveFeatures::admit(Feature feature) {
    constexpr int64_t UP_TO_DATE = 10 * 60 * 1000;  // ms
    if (wallClock() > _askedAt + UP_TO_DATE) getActiveFeatures();
    if (isActiveFeature(feature)) return true;
    track("FeatureNotActive_" + std::to_string(feature));
    return false;
}

}  // namespace tilvora
