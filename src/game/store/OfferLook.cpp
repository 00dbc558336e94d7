/*
 * Chooses how an offer looks: its kind, title and colours, and the path of its picture. A
 * cancelled payment comes first, then the table of known popups, and everything else takes its
 * look from the catalogue by price. The picture's path is built from the look chosen before, so
 * lookOf runs ahead of pictureOf.
 */
#include "game/store/OfferLook.h"

#include <algorithm>
#include <cstdlib>

#include "base/Loose.h"
#include "base/Xml.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/records/CommunityOffer.h"

namespace tilvora {

namespace {

constexpr uint32_t ON_GOLD = 0x523614;

struct Kind {
    int popupId;
    OfferLook look;
};
// Titles are missing here because lookOf makes them from the kind. Colours not given keep the
// defaults of `OfferLook`.
const Kind KINDS[] = {
    {90, {.kind = "bundle"}},
    {91, {.kind = "bundle"}},
    {92, {.kind = "bundle"}},
    {83, {.kind = "monday"}},
    {84, {.kind = "weekend"}},
    {85, {.kind = "happy_hour"}},
    {20, {.kind = "gameLost1", .titleColour = 0x32415B, .units = ON_GOLD}},
    {21, {.kind = "gameLost2", .units = ON_GOLD}},
};

// The first line's price as text. It is both the key into the catalogue and a part of the
// picture's name, so the two must keep the same form.
std::string priceOf(const GeneralModelEvent::OfferUpdate& offer) {
    const auto& lines = offer.offerInfo->offers;
    return lines.empty() ? "" : toText(lines.front().price);
}

/// "0xFFEE00", "#FFEE00" or a decimal number; what is none changes nothing.
void readColour(const Xml& given, uint32_t& colour) {
    std::string text = given.text();
    if (text.starts_with("#")) text = "0x" + text.substr(1);
    char* end = nullptr;
    // Base 0 takes the base from the prefix: "#FFEE00" becomes "0xFFEE00" and then 16772608. A
    // decimal number must not begin with 0, or it is read as octal.
    const unsigned long number = std::strtoul(text.c_str(), &end, 0);
    // Empty text would pass as 0, which is black, so it is checked apart. Trailing letters and
    // numbers beyond 24 bits are refused too.
    if (!text.empty() && *end == 0 && number <= 0xFFFFFF) colour = static_cast<uint32_t>(number);
}

/// The catalogue knows titles and colours for each price.
OfferLook seasonal(const std::string& price) {
    OfferLook look{.kind = "dynamic", .title = "UI_Offers_Title_dynamic"};
    const Xml settings = RoomTypesManager::instance().roomTypesXML().child("mobile/dynamic_mobile_offer_100");
    const auto withKey = [&settings](const char* list, const std::string& key) {
        const std::vector<Xml> all = settings.child(list).children();
        const auto found = std::ranges::find(all, key, [](const Xml& one) { return one.attribute("key"); });
        // An unknown key gives an empty node, so the colours and the title set before stay.
        return found == all.end() ? Xml() : *found;
    };
    const Xml colours = withKey("map", price);
    readColour(colours.child("color_title"), look.titleColour);
    readColour(colours.child("color_numbers"), look.numbers);
    readColour(colours.child("color_units"), look.units);
    // With "spring" in `texts` and "en" as the language the key is "spring_title1_en".
    const Xml title = withKey("dictionary", colours.child("texts").text() + "_title1_" + Lang::instance().lang());
    if (!title.text().empty()) look.title = title.text();
    return look;
}

}  // namespace

OfferLook lookOf(const GeneralModelEvent::OfferUpdate& offer) {
    // Asked before the popup's number, so this way needs no `offerInfo`; the ways below read it.
    if (offer.specialType == "cancel") return {.kind = "payment_cancel"};
    const auto* found = std::ranges::find(KINDS, offer.offerInfo->popupId, &Kind::popupId);
    if (found == std::end(KINDS)) return seasonal(priceOf(offer));
    OfferLook look = found->look;
    look.title = "UI_Offers_Title_" + look.kind;
    return look;
}

std::string pictureOf(const GeneralModelEvent::OfferUpdate& offer, const OfferLook& look) {
    // For a price written "5" the file is "dynamic_5.jpg". Other kinds have one picture whatever
    // the price, such as "weekend.jpg".
    const std::string price = look.kind == "dynamic" ? "_" + priceOf(offer) : "";
    return "/mobile/GeneralResources/" + look.kind + price + ".jpg";
}

}  // namespace tilvora
