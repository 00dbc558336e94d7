#include "logic/community/ActiveFeatures.h"

#include "base/Loose.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

void ActiveFeatures::getActiveFeatures() {
    rest().ask(RestCalls::ACTIVE_FEATURES, {}, this, &ActiveFeatures::onFeatures);
}

void ActiveFeatures::onFeatures(RestReply& reply) {
    if (!reply.document) return;
    _active.emplace();
    for (const Xml& feature : reply.document.children("Feature")) _active->insert(toInt(feature.child("ID").text()));
}

bool ActiveFeatures::admit(Feature feature) const {
    if (isActiveFeature(feature)) return true;
    track("FeatureNotActive_" + std::to_string(feature));
    return false;
}

}  // namespace tilvora
