/*
 * Holds the room catalogue as XML and builds the tables from which prices, features and bonus
 * flags are read. `setRoomTypesXML()` has to come before `init()` and `setEmojiList()`, because
 * both read the stored XML. Lookups go through `getRoomTypeObj()`, and its callers choose what
 * holds when it finds no record. The tables and the ordered list share the same records, so a flag
 * set through one is seen through the others.
 */
#include "framework/RoomTypesManager.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/Fields.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/GeneralCachManager.h"
#include "framework/Lang.h"

namespace tilvora {

namespace {

// `isVip` and `isBonusCountdown` are missing here because they are not read from the item:
// `init()` derives the first from `action` and carries the second over from the former record.
constexpr Field<RoomType> ROOM[] = {
    {"key", &RoomType::key},
    {"name", &RoomType::name},
    {"gamePrice", &RoomType::gamePrice},
    {"winCredits", &RoomType::winCredits},
    {"fromSkill", &RoomType::fromSkill},
    {"active", &RoomType::active},
    {"action", &RoomType::action},
    {"param", &RoomType::param},
    {"isForcedFromSkill", &RoomType::isForcedFromSkill},
    {"features", &RoomType::features},
    {"extraFeatures", &RoomType::extraFeatures},
};

// A slash leads into a nested element. `showBeSocial` and `analyticsWords` are read by hand in
// `setRoomTypesXML()`.
constexpr Field<MobileSettings> MOBILE[] = {
    {"checkOpenSessionInLast", &MobileSettings::checkOpenSessionInLast},
    {"groupSmartMoveActive", &MobileSettings::groupSmartMoveActive},
    {"galleryImageActive", &MobileSettings::galleryImageActive},
    {"autoOpenGameLostBanner", &MobileSettings::autoOpenGameLostBanner},
    {"timerBonusActive", &MobileSettings::timerBonusActive},
    {"autoMeldLimitSets", &MobileSettings::autoMeldLimitSets},
    {"privacyURL", &MobileSettings::privacyURL},
    {"maxSkill", &MobileSettings::maxSkill},
    {"check_internet/checkURL", &MobileSettings::checkURL},
    {"check_internet/noResponseAfter", &MobileSettings::noResponseAfter},
};

constexpr uint32_t UNAFFORDABLE = 10000;  // coins: an unknown room is closed to every player

/// Players read that of a room that is newer than this program's dictionaries: "vip_blue_lagoon" is "Blue lagoon".
std::string titleOf(std::string name) {
    if (constexpr std::string_view VIP = "vip_"; name.starts_with(VIP)) name.erase(0, VIP.size());
    // Bytes from 0x80 up belong to UTF-8 letters and must stay as they are; only ASCII marks
    // become blanks.
    const auto isMark = [](unsigned char c) { return c < 0x80 && !std::isalnum(c); };
    std::ranges::replace_if(name, isMark, ' ');
    // The inner cast is needed because `toupper` is undefined for negative values, which a plain
    // `char` can have.
    if (!name.empty()) name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    return name;
}

// Both `init()` and `hasRooms()` use this, so they agree on what counts as a room. The order of
// the items is kept and becomes that of `roomTypeArrIndex`.
std::vector<RoomType> activeRooms(const Xml& catalogue) {
    std::vector<RoomType> rooms;
    for (const Xml& items : catalogue.children("items")) {
        for (const Xml& item : items.children("item")) {
            RoomType room = readFields(item, ROOM);
            if (room.active) rooms.push_back(std::move(room));
        }
    }
    return rooms;
}

}  // namespace

int RoomType::category() const {
    return toInt(param);
}

bool RoomType::isPractice() const {
    return category() == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
}

// Starts with an empty document, so that `roomTypesXML()` has something to refer to before the
// catalogue has come.
RoomTypesManager::RoomTypesManager() : Single("RoomTypesManager"), _xml(std::make_unique<Xml>()) {}
// Has to stand where `Xml` is complete, since the header only declares it and `unique_ptr` must
// delete it.
RoomTypesManager::~RoomTypesManager() = default;

// Changes the stored XML and the mobile settings only. The room tables still show the former
// catalogue until `init()` runs.
void RoomTypesManager::setRoomTypesXML(const Xml& xml) {
    *_xml = xml;
    const Xml mobile = xml.child("mobile");
    // Saved from the reset below: a catalogue without extra words leaves the former ones in force.
    std::vector<std::string> words = std::move(_mobile.analyticsWords);
    // Without this reset, a value missing in the new catalogue would keep what the former one said
    // instead of its default.
    _mobile = {};
    readGivenFields(mobile, MOBILE, _mobile);
    // Written as a negation because every ordered comparison with NaN is false; `<= 0` would let
    // it pass.
    if (!(_mobile.noResponseAfter > 0)) _mobile.noResponseAfter = 0;  // also what is not a number
    _mobile.showBeSocial = mobile.child("showBeSocial").text() == "true";
    if (const std::string extra = mobile.child("analtyics_extra_words").text(); !extra.empty()) {
        words = split(extra);
        // They count with their blanks, as for other clients. An empty one would let every label through.
        std::erase_if(words, [](const std::string& word) { return trim(word).empty(); });
    }
    _mobile.analyticsWords = std::move(words);

    pwf_isActive = toFlag(mobile.child("pwf/isActive").text());
    pwf_shareURL = mobile.child("pwf/shareURL").text();
    pwf_bonus = toInt(mobile.child("pwf/bonus").text());
}

// Unlike the other two tables, `_byParam` is not cleared, so rows from earlier catalogues can
// still be found by category. If two active items share a param, the later one answers for the
// category, while both stand in `roomTypeArrIndex`.
void RoomTypesManager::init() {
    _byKey.clear();
    roomTypeArrIndex.clear();
    for (const RoomType& active : activeRooms(*_xml)) {
        const auto room = std::make_shared<RoomType>(active);
        room->isVip = room->action == "vip";
        removeCounter(*room);
        // The text's key keeps the whole name, prefix included: "UI_vip_blue_lagoon" gets "Blue
        // lagoon".
        Lang::instance().setSpare("UI_" + room->name, titleOf(room->name));
        // One that the operator has withdrawn keeps its row, and its price, for players who are still there.
        std::shared_ptr<RoomType>& known = _byParam[room->param];
        // The community service says where there are gifts, and not each time the catalogue is read.
        if (known) room->isBonusCountdown = known->isBonusCountdown;
        // This can release the former record, so a pointer from `getRoomTypeObj()` must not be
        // kept across `init()`.
        _byKey[room->key] = known = room;
        roomTypeArrIndex.push_back(room);
    }
}

bool RoomTypesManager::hasRooms(const Xml& catalogue) {
    return !activeRooms(catalogue).empty();
}

// Key "0" carries the switch and "000" the special emoji; neither enters the map. Only the map is
// cleared, so if one of these two entries is absent, its former value stays.
void RoomTypesManager::setEmojiList() {
    _emojiList.clear();
    for (const Xml& emoji : _xml->child("mobile/emoji_list").children("emoji")) {
        const std::string key = emoji.attribute("key"), text = emoji.text();
        if (key == "0") {
            _isEmojiActive = toFlag(text);
        } else if (key == "000") {
            _specialEmoji = text;
        } else {
            _emojiList[key] = text;
        }
    }
}

// An owner asking about category 13 gets the record "my_room", but about 12 still the practice
// room. A category without a row, say 99, gets the one whose key is "rooms". The tables own the
// result.
const RoomType* RoomTypesManager::getRoomTypeObj(unsigned catId, bool isOwner) const {
    const std::string param = isOwner && catId != PRACTICE_ROOM_CAT_ID ? "my_room" : std::to_string(catId);
    if (const auto room = _byParam.find(param); room != _byParam.end()) return room->second.get();
    const auto any = _byKey.find("rooms");
    return any == _byKey.end() ? nullptr : any->second.get();
}

uint32_t RoomTypesManager::getRoomGamePrice(unsigned catId, bool isOwner) const {
    const RoomType* room = getRoomTypeObj(catId, isOwner);
    return room ? room->gamePrice : UNAFFORDABLE;
}

uint32_t RoomTypesManager::getRoomWinCredits(unsigned catId, bool isOwner) const {
    const RoomType* room = getRoomTypeObj(catId, isOwner);
    return room ? room->winCredits : UNAFFORDABLE;
}

// Without a record the answer is -1, which is not above 0 and so forces no minimum.
int32_t RoomTypesManager::getRoomIsForcedFromSkill(unsigned catId, bool isOwner) const {
    const RoomType* room = getRoomTypeObj(catId, isOwner);
    return room ? room->isForcedFromSkill : -1;
}

// `field` selects which of the two lists is searched. The search is for a piece of text, not a
// whole entry, so a longer feature name that contains `feature` counts too.
bool RoomTypesManager::hasFeature(unsigned catId, std::string RoomType::* field, const char* feature) const {
    const RoomType* room = getRoomTypeObj(catId);
    return room && contains(room->*field, feature);
}

bool RoomTypesManager::isBonusCountdownActiveInRoom(unsigned catId) const {
    const RoomType* room = getRoomTypeObj(catId);
    return room && room->isBonusCountdown;
}

// "jokers_4" is cut behind its first underscore, and "4" gives 4. Without such a feature it is 2;
// with several, the last one wins.
int RoomTypesManager::jokersOf(const RoomType& room) {
    int jokers = 2;
    for (const std::string& feature : split(room.features)) {
        if (contains(feature, "jokers")) jokers = toInt(feature.substr(feature.find('_') + 1));
    }
    return jokers;
}

// The list replaces the former one: all flags are cleared first, withdrawn rooms included, and
// categories without a row are skipped.
void RoomTypesManager::updateRoomBonusCountdownFeature(const std::string& categories) {
    for (const auto& [param, room] : _byParam) room->isBonusCountdown = false;
    for (const std::string& category : split(categories)) {
        if (const auto room = _byParam.find(category); room != _byParam.end()) room->second->isBonusCountdown = true;
    }
    // Set before the callback, which can therefore rely on it. An empty list sets it too, but does
    // not run the callback.
    roomBonusInitiated = true;
    if (!categories.empty() && afterRoomBonusInitiatedFunc) afterRoomBonusInitiatedFunc();
}

void RoomTypesManager::onGameStarted(unsigned catId, bool isOwner) {
    if (const RoomType* room = getRoomTypeObj(catId, isOwner)) removeCounter(*room);
}

// The key begins with `userName`, so that has to be set before `init()` or `onGameStarted()` for
// the right player's counter to go.
void RoomTypesManager::removeCounter(const RoomType& room) const {
    const std::string key = userName + "_roomTypeCounter__dev12_" + room.key;
    GeneralCachManager& cache = GeneralCachManager::instance();
    if (cache.valueExists(key)) cache.invalidate(key);
}

}  // namespace tilvora
