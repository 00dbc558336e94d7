#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "framework/records/CommunityUser.h"
#include "logic/model/Wallet.h"

namespace tilvora {

class GameModel;

/// How the screen shows that the coins change.
struct BalanceShow {
    bool withAnimationDelay = false, forceFlicker = false;
};

/// The logged-in player: wallet, profile, and what the running game would do for the skill.
class UserAccount : public Wallet {
public:
    explicit UserAccount(GameModel& game) : _game(game) {}

    std::optional<CommunityUser> selfUser;  // none before the login
    void updateSelfUser(const CommunityUser& user);
    void updateSelfUserInfo(const CommunityUser& user);
    void informUIwithPlayerSkill();
    bool wasSelfUserLoaded() const { return selfUser.has_value(); }
    int playerSkill() const { return selfUser ? selfUser->gameSkill : 0; }

    std::vector<FutureSkill> futureSkillVector;  // for each finishing place
    /// What that place brings. It can be asked once a game.
    std::optional<FutureSkill> showFeatureSkillUpdate(int place);

    /// A game has ended here.
    void countGame(bool isWon);
    /// The service counts a game some seconds late, with its coins and the level: until then the player is better known
    /// here, also after another login.
    bool isLate(const CommunityUser& told) const;
    /// What the service tells too early for the last game, completed by what is known here. Bought coins count at once.
    CommunityUser withLastGame(CommunityUser told) const;

    /// Another device goes on with a game that the player has paid for.
    void leaveGameToOtherDevice() { _gamesBefore = known().totalGames; }
    /// A game that is paid for may still run, here or on another device: any room leads back to it.
    bool mayReturnToGame() const;

    /// Takes boosters and tickets from a profile; -1 there says nothing.
    void updateActiveProducts(const CommunityUser& user);

    /// Answers whether it changed.
    bool updateUserBalance(int balance, BalanceShow show = {});
    int updateUserBalanceAdded(int amount);
    /// Adds coins that an animation brings to the screen, so no event goes out.
    void updateUserBalanceAdded_logicOnly(int amount);
    /// What a new player has yet to see at home. The device remembers it for the next start.
    enum class FirstStep { None, Welcome, Lesson };
    void setFirstStep(FirstStep step, int gift = 0) const;
    bool isNewcomer() const { return firstStep() == FirstStep::Welcome; }
    bool isLearner() const { return firstStep() == FirstStep::Lesson; }
    int welcomeGift() const;  // a new player's coins; they may have played before they read of them
    int coinsAtLogin = 0;
    /// Minutes until the next daily bonus; 0 when it is due, or when that is not known. The device remembers it, since
    /// the service may tell nothing in a later visit.
    double timeToDailyBonus() const;
    void setTimeToDailyBonus(double minutes) const;
    /// Before a network reconnect: the next login counts as the first.
    void forget();

    /// What a game costs in this room.
    int gamePrice() const;

private:
    int welcome(std::string_view field) const;
    FirstStep firstStep() const;
    /// A profile need not say the user name, which the login has told.
    void store(CommunityUser user);

    /// The player of the last game here, as they were after it.
    const CommunityUser& known() const { return selfUser ? *selfUser : _lastPlayer; }

    GameModel& _game;
    CommunityUser _lastPlayer;
    double _countedAt = 0;  // that game
    int _gamesBefore = -1;  // the count before the game that another device goes on with
};

}  // namespace tilvora
