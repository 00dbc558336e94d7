/*
 * Reads one layer of a theme from its XML attributes and completes its address.
 */
#include "ui/assets/Asset.h"

#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

Asset::Asset(const Xml& layer)
    : name(layer.attribute("name")),
      level(toInt(layer.attribute("level"))),
      url(layer.attribute("asset_url")),
      place{static_cast<double>(toInt(layer.attribute("x"))), static_cast<double>(toInt(layer.attribute("y")))},
      isMandatory(layer.attribute("mandatory") == "true"),
      isExternalUse(layer.attribute("externalUse") == "true") {
    // An address that contains "http" is whole already; any other, such as "/a.png", gets the
    // directory of the general resources in front.
    if (!contains(url, "http")) url = BasicResourceManager::instance().generalResourcesDirectory() + url;
}

}  // namespace tilvora
