#pragma once

#include <string>

#include "device/Node.h"

namespace tilvora {

class Xml;

/// One layer of a room's theme: a picture.
struct Asset {
    enum Status { WAITING, LOADING, LOADED, FAILED };

    /// From a "Layer" element. Its address is whole afterwards.
    explicit Asset(const Xml& layer);

    std::string name;
    int level = 0;  // ten to a slot
    std::string url;
    Point place;
    bool isMandatory = false;
    bool isExternalUse = false;  // announced, not shown here

    Status status = WAITING;
    NodePtr content;  // once it is loaded

    /// One that others move: there is nothing to load.
    bool isMovingBackground() const { return name == "movingBackground"; }
};

}  // namespace tilvora
