/*
 * Turns events of the running game into calls of the page's functions, each with a text and a
 * picture and mostly a title. initParmas() subscribes to the game, the table and the player's
 * level, and only if the configuration turns posting on. The handlers decide whether an event is
 * worth telling, using _meldedIn and _level to tell news from what was known before. The note
 * methods then build a Note, and post() sends it to the page and reports its label. A win goes to
 * the page directly, without a Note.
 */
#include "logic/page/ActivityManager.h"

#include <algorithm>
#include <vector>

#include "base/Coding.h"
#include "base/Random.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/TableModelEvent.h"

namespace tilvora {

namespace {

constexpr int HIGHEST_LEVEL = 10;

/// The other game that shares this layer.
bool isSibling() {
    return PARAMETERS::instance().gameTypeID() == PARAMETERS::GAME_DOMINOES;
}

const BasicResourceManager& resources() {
    return BasicResourceManager::instance();
}

std::string selfName() {
    const auto& self = game().account.selfUser;
    return self ? self->displayName : "";
}

/// Some languages speak otherwise of a woman.
std::string forSelf(const std::string& key) {
    // Only "male", in any letter case, selects the male text. Another value or a missing profile
    // selects the female one, so a key passed here needs both variants in the dictionary.
    const auto& self = game().account.selfUser;
    return key + (self && equalsAnyCase(self->gender, "male") ? "_Male" : "_Female");
}

/// One of them, by chance.
std::string pictureOf(const std::vector<std::string>& names) {
    // The last index is the upper bound, so the list must not be empty. Names may hold spaces, as
    // "Snail With Tiles_333" does, hence the encoding below.
    const std::string& name = names[static_cast<size_t>(dice().whole(0, static_cast<int>(names.size()) - 1))];
    return configuration().generalResourcesURL + "/images/facebook_share/ticker/" + percentEncode(name) + ".jpg";
}

}  // namespace

/// A call of one of the page's functions: who it is about, the message, a picture and the title.
struct ActivityManager::Note {
    // The designated initializers below must follow this order of fields, as C++ demands.
    const char* function;
    Value::List about;
    std::string message;
    std::vector<std::string> pictures;
    std::string title;
    std::string label;  // for the statistics
};

void ActivityManager::initParmas() {
    const Xml& version = resources().configXML().child("version");
    _isPosting = toFlag(version.child("postTicker").text());
    // Without posting no handler is registered. postFriendsMeeting() and score5up() can still be
    // called from outside; post() then drops their notes.
    if (!_isPosting) return;
    // Until onEnglish() has filled the map, and for keys that it lacks, words() falls back to
    // text().
    if (toFlag(version.child("postTickersInEnglish").text()))
        fetch(resources().resourcesDirectory() + "/dictionaries/en/Dictionary.xml", this, &ActivityManager::onEnglish);
    // This is 0 before the login, which onSkill() reads as not known yet.
    _level = game().account.playerSkill();
    game().listen(GameModelEvent::START_GAME, this, &ActivityManager::onGameStart);
    game().listen(GameModelEvent::GAME_END, this, &ActivityManager::onGameEnd);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, this, &ActivityManager::onSkill);
    CommunityManager::instance().listen(CommunityManager::PLAYER_LEFT, this, &ActivityManager::onPlayerLeft);
    if (isSibling()) return;  // nothing is melded there
    models().table.listen(TableModelEvent::TILES_MOVE, this, &ActivityManager::onTilesMoved);
    for (PlayerModel& player : models().table.players()) {
        player.listen(PlayerModelEvent::UPDATE_ALL, this, &ActivityManager::onTableView);
        player.listen(PlayerModelEvent::UPDATE_TURN, this, &ActivityManager::onTurnEnd);
    }
}

// When there is something to tell.

void ActivityManager::onGameStart() {
    if (game().isSelfTurn()) selfStartingGame();
}

void ActivityManager::onTilesMoved(Move& move) {
    const bool isOwn = move.kind() == RACK_TO_TABLE;  // others insert theirs
    // A joker has the value 0. Only the first entry is looked at, and an own move must have at
    // least one for front() to be valid.
    if (isOwn && move.entries.front().value == 0) putDownJoker();
}

void ActivityManager::onTableView() {
    const PlayerModel* self = models().table.selfPlayer();
    // Marks the meld as seen without a note: a player who comes back to game 12 after melding
    // there gets _meldedIn = 12, and the next onTurnEnd() stays silent.
    if (self && self->hasMelded) _meldedIn = game().gameID;  // some time ago
}

void ActivityManager::onTurnEnd() {
    const PlayerModel* self = models().table.selfPlayer();
    // The exchange marks this game and yields the one marked before. With _meldedIn 11 in game 12
    // the note goes out; at the next turn 12 equals 12 and it does not. hasMelded must be tested
    // first, or the game would be marked before the meld.
    if (self && self->hasMelded && std::exchange(_meldedIn, game().gameID) != game().gameID) selfInitialMeld();
}

void ActivityManager::onGameEnd(GameModelEvent::Ended& end) {
    if (!end.selfWin) return;
    selfWonGame(end.skill_1);
    std::vector<std::string> beaten;
    for (const CommunityFriend& one : FriendsOnline::instance().friends()) {
        if (std::ranges::count(end.resultsArray, toText(one.id), &Standing::userID) > 0)
            beaten.push_back(one.displayName);
    }
    // A friends bonus without a friend in the results still posts: the empty string makes
    // selfBeatFriend() pick the text without names.
    if (!beaten.empty() || end.isFriendsBonus) selfBeatFriend(join(beaten, " and "));
}

void ActivityManager::onSkill(GeneralModelEvent::SkillUpdate& update) {
    // The level is stored even when nothing is posted. From 0 to 4 is the first news of it and
    // stays silent, 4 to 5 posts, 5 to 4 does not.
    const int before = std::exchange(_level, update.skill);
    if (before > 0 && update.skill > before) postNewLevel(update.skill);
}

// The notes.

void ActivityManager::selfStartingGame() const {
    const bool isOther = isSibling();
    post({.function = isOther ? "postStartGame" : "postTileDraw",
          .about = {selfName()},
          .message = words("TICKER_StartingGame_msg"),
          .pictures = {isOther ? "best_bone" : "winner_03"},
          .title = words("TICKER_TileDrawTitle"),
          .label = isOther ? "Ticker_Start_Game" : "Ticker_Tile_Draw"});
}

void ActivityManager::putDownJoker() const {
    post({.function = "postMeldWithJoker",
          .about = {selfName()},
          .message = words("TICKER_PutDownJoker"),
          .pictures = {"MeldWithAJoker1", "MeldWithAJoker2"},
          .title = words("TICKER_JokerMeldTitle"),
          .label = "Ticker_Putdown_Joker"});
}

// Chooses the note by how many of those in the game have melded, this player included, so
// hasMelded must be set before. If all four players stay, the first to meld gets postFirstMeld,
// the second and third postWowMeld, the fourth postFinalMeld.
void ActivityManager::selfInitialMeld() const {
    const auto& players = models().table.players();
    const auto playing = std::ranges::count(players, true, &PlayerModel::playerInGame);
    const auto melded =
        std::ranges::count_if(players, [](const PlayerModel& one) { return one.playerInGame && one.hasMelded; });
    Note note{.function = "postWowMeld",
              .about = {selfName()},
              .message = words(forSelf("TICKER_InitialMeld_Middle")),
              .pictures = {"Banners_hand", "Banners_hand_10"},
              .title = words("TICKER_InitialMeldTitle")};
    // Tested before the comparison with playing: a player left alone has 1 meld of 1 and still
    // counts as the first.
    if (melded <= 1) {
        note.function = "postFirstMeld";
        note.message = words(forSelf("TICKER_InitialMeld_First"));
        note.pictures = {"Banners_cheetah", "Speeding_bullet"};
        note.title = words("TICKER_FirstInitialMeldTitle");
    } else if (melded == playing) {
        note.function = "postFinalMeld";
        note.message = words(forSelf("TICKER_InitialMeld_Last"));
        note.pictures = {"Turtle_with_tiles", "Turtle_with_tiles_333", "Snail_With_Tiles_777", "Snail With Tiles_333"};
    }
    // Set after the choice, since it follows the function, as in Ticker_postFirstMeld.
    note.label = std::string("Ticker_") + note.function;
    post(note);
}

void ActivityManager::selfBeatFriend(const std::string& friends) const {
    const std::string key = friends.empty() ? "TICKER_BeatFriend_NoName_msg" : "TICKER_BeatFriend_msg";
    post({.function = "postBeatFriendBonus",
          .about = {words("TICKER_BeatFriend_title")},
          .message = replaceAll(words(key), "{*actor2*}", friends),
          .pictures = {"Hippo_and_monkey_holding_hands", "Hippoandfrog", "winner_06"},
          .label = "Ticker_Beat_Friend"});
}

void ActivityManager::postNewLevel(int level) const {
    // The number becomes part of the picture's name, as in Level_7, so only 1 to 10 pass.
    if (level < 1 || level > HIGHEST_LEVEL) return;
    const std::string number = std::to_string(level);
    post({.function = "postNewLevel",
          .about = {selfName(), level},
          .message = replaceAll(words(forSelf("TICKER_NewLevel_msg")), "[level]", number),
          .pictures = {"Level_" + number},
          .title = words("TICKER_NewLevelTitle"),
          .label = "Ticker_ReachNewLevel"});
}

void ActivityManager::postFriendsMeeting(const std::string& friendName) const {
    post({.function = "postMetFriend",
          .about = {selfName(), friendName},
          .message = replaceAll(words("TICKER_FriendsMeeting_msg"), "{*actor2*}", friendName),
          .pictures = {"Banners_clapping_hands", "Banners_shake_hands"},
          .title = words("TICKER_FriendsMeetingTitle"),
          .label = "Ticker_MetFriend"});
}

void ActivityManager::score5up(int points) const {
    if (!isSibling() || points < 15 || points > 30 || points % 5 != 0) return;
    const std::string number = std::to_string(points);
    // The message is written here and not taken through words(), so it is in English whatever the
    // dictionary.
    post({.function = "postScoreFiveUp",
          .about = {"Five-up bonus"},
          .message = selfName() + " has scored " + number + " points at once.",
          .pictures = {"fiveup_" + number},
          .label = "Ticker_Score_Fiveup_" + number});
}

void ActivityManager::selfWonGame(int skill) const {
    // Sends the next level up, capped: 4 gives 5, while 9 and 10 both give 10. This bypasses the
    // check in post() and relies on onGameEnd(), which is registered only when posting is on.
    services().page->call("postWinAchievement", {std::min(skill + 1, HIGHEST_LEVEL)});
    track("Ticker_Win_Achievement");
}

void ActivityManager::post(const Note& note) const {
    if (!_isPosting) return;
    // The page gets its arguments by position: about, message, picture, then the title if there is
    // one. For level 5 that is name, 5, message, picture, title.
    Value::List arguments = note.about;
    arguments.insert(arguments.end(), {note.message, pictureOf(note.pictures)});
    if (!note.title.empty()) arguments.emplace_back(note.title);
    services().page->call(note.function, arguments);
    track(note.label);
}

std::string ActivityManager::words(const std::string& key) const {
    const auto english = _english.find(key);
    std::string written = english == _english.end() ? text(key) : english->second;
    written = replaceAll(written, "[game_name]", Build::APP_NAME);
    // Both spellings mean the player; {*actor2*} and [level] are left for the caller to fill.
    for (const char* actor : {"{*actor*}", "{*actor1*}"}) written = replaceAll(written, actor, selfName());
    return written;
}

}  // namespace tilvora
