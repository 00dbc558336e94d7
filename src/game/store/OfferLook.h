#pragma once
#include "logic/interface/StoreEvents.h"

#include <cstdint>
#include <string>

namespace tilvora {

/// What an offer looks like: the picture it stands on, which is also the name of its kind, its title and colours.
struct OfferLook {
    std::string kind;
    std::string title;  // a key, or words of the catalogue
    uint32_t titleColour = 0xFFFFFF, numbers = 0xFFF600, units = 0xFFB573;

    bool isBundle() const { return kind == "bundle"; }
    bool isAfterCancel() const { return kind == "payment_cancel"; }
};

OfferLook lookOf(const GeneralModelEvent::OfferUpdate& offer);
/// The picture's place among the general resources; seasons may have their own.
std::string pictureOf(const GeneralModelEvent::OfferUpdate& offer, const OfferLook& look);

}  // namespace tilvora
