/*
 * Shows one player's profile as rows, taken from a copy in `_player`. The constructor fills the
 * copy through `playerOf`; if somebody else's profile has not arrived yet, it waits for the event,
 * and `onProfile` fills the copy again. `rows` reads this copy and not the live model, so the
 * figures stay as they were when it was taken.
 */
#include "game/profile/ProfileWindow.h"

#include "base/TextTools.h"
#include "framework/Lang.h"
#include "framework/PictureAddress.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

// An empty seat or a missing profile gives an empty `CommunityUser`, so the window can open with
// blank words and zeros.
CommunityUser playerOf(const PlayerModelEvent::Info& info) {
    if (info.isSelf) return models().game.account.selfUser.value_or(CommunityUser{});
    const PlayerModel* const player = models().table.getPlayerBySeat(info.seat);
    return player ? player->profile().value_or(CommunityUser{}) : CommunityUser{};
}

/// "" for one that the dictionary does not know.
std::string countryName(const std::string& code) {
    // The key takes the code in capitals: "de" looks up "CountryWinners_DE".
    const std::string name = code.empty() ? Lang::EMPTY : text("CountryWinners_" + upperCase(code));
    return name == Lang::EMPTY ? "" : name;
}

}  // namespace

ProfileWindow::ProfileWindow(const PlayerModelEvent::Info& info)
    : GenericListWindow("profile", keyOf("profile"), {.row = 0.17}), _info(info), _player(playerOf(info)) {
    PlayerModel* const player = info.isSelf ? nullptr : models().table.getPlayerBySeat(info.seat);
    // The own profile is never waited for, since `player` is null for it.
    if (player && !player->profile()) player->listen(PlayerModelEvent::COMMUNITY_INFO, this, &ProfileWindow::onProfile);
}

void ProfileWindow::onProfile() {
    PlayerModel& player = *models().table.getPlayerBySeat(_info.seat);
    // One arrival is enough: later changes to the profile do not touch the open window.
    player.unlisten(PlayerModelEvent::COMMUNITY_INFO, this, &ProfileWindow::onProfile);
    _player = playerOf(_info);
    refresh();
}

std::vector<RowPtr> ProfileWindow::rows() {
    constexpr double TITLE = 0.625;
    std::vector<RowPtr> all = {_info.isSelf ? selfRow(false) : playerRow(), skillRow(line("skill"), _player.gameSkill)};
    const auto add = [&](const char* name, const std::string& value, const char* section = "") {
        RowWords words = line(name);
        // Added after `line` has made the caption key, so "played" and "played_last24" are
        // different rows with the same caption.
        words.name += section;
        all.push_back(valueRow(std::move(words), value));
    };
    if (!_info.isSelf) {
        add("credits", inFigures(_player.userBalance));
        if (const std::string country = countryName(_player.countryCode); !country.empty()) add("country", country);
    }
    if (const auto& joined = _player.joinDate) {
        RowWords since = line("Member_Since");
        since.hasLine = false;  // a title follows
        all.push_back(valueRow(std::move(since), std::to_string(joined->month) + "/" + std::to_string(joined->year)));
    }
    all.push_back(titleRow(keyOf("Statistics"), TITLE));
    // Whole percents, rounded down: 7 wins in 9 games give 700 / 9 = 77. Multiplying first keeps
    // the fraction from becoming 0, `100LL` does it in 64 bits, and no games give 0 instead of a
    // division by zero.
    const int64_t percent = _player.totalGames > 0 ? 100LL * _player.totalWin / _player.totalGames : 0;
    add("Winner", replaceFirst(text("UI_Percent"), "[percent]", inFigures(percent)));
    add("played", inFigures(_player.totalGames));
    add("won", inFigures(_player.totalWin));
    all.push_back(titleRow(keyOf("last24"), TITLE));
    add("played", std::to_string(_player.lastPlayed), "_last24");
    add("won", std::to_string(_player.lastWon), "_last24");
    return all;
}

RowPtr ProfileWindow::playerRow() const {
    const bool isOfSocialNetwork = contains(_player.userName, "_fb");
    // The name without its marker is the network's ID: "123_fb" becomes "123". Others pass an
    // empty ID beside their avatar's address.
    const std::string socialId = isOfSocialNetwork ? replaceAll(_player.userName, "_fb", "") : "";
    RowWords words = playerWords("avatar", _player.displayName, socialPicture(socialId, _player.avatarURL));
    if (isOfSocialNetwork) words.height = 1.65;  // their pictures are worth more room
    return wordsRow(std::move(words));
}

}  // namespace tilvora
