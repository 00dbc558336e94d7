#pragma once

#include "base/Owner.h"
#include "framework/records/CommunityUser.h"
#include "logic/community/PollingProcess.h"

namespace tilvora {

struct RestCall;
struct RestReply;

/// The logged-in player as the service knows them: profile, coins, skill, and where they are. What is missing is asked
/// for until it comes, or until the login ends.
class SelfUser : public Owner {
public:
    SelfUser();

    /// Profile and coins, asked for at once: an answer to an older question may lack what has just changed.
    void activateSelfUserProcess(bool isOn);
    /// The service has taken coins: what it answered before is no longer true, and is asked for anew.
    void outdateAnswers();
    /// Asks for the coins until they have changed.
    void activateUserBalanceProcess(bool isOn);
    /// Like activateUserBalanceProcess, for coins that the service will bring within some minutes.
    void awaitCoins(PollingProcess::Rhythm rhythm = {});
    /// After a game: asks for the skill until it has changed.
    void activateSelfUserInfoProcess(bool isOn);
    /// Asks what each place in the running game would do for the skill.
    void checkFutureSkill(const std::string& membershipID);
    /// Saves the turn times that the player likes. If that fails, the player reads so.
    void saveSelfUserInfo(const CommunityUser& user);
    /// After a login: saves turn times that the service has not heard of because the program ended too soon.
    void saveAgain();
    /// Tells where the player is, now and every 3 minutes.
    void keepAlive();

    void forgetPlayer();

private:
    void ask(const RestCall& call, void (SelfUser::*operation)(int question, RestReply& reply));
    /// None when the answer is about no player or another one, or when something newer is known already.
    std::optional<CommunityUser> newsIn(const CommunityUser& told, int question) const;
    void loadSelfUserData();
    void loadUserBalance();
    void getSelfUserSkillData();
    void onSelfUserEnd();
    void onServiceBack();
    void onBalanceEnd();
    void onSelfUser(int question, RestReply& reply);
    void onBalance(int question, RestReply& reply);
    void onSaved(RestReply& reply);
    void onSkill(int question, RestReply& reply);
    void onFutureSkill(RestReply& reply);
    void take(int question, const CommunityUser& user);

    PollingProcess _selfUser, _balance, _skill;
    int _asked = 0;     // questions for the profile
    int _outdated = 0;  // answers to the questions up to this one tell nothing new
    int _lastUserBalance = 0;
    int _presence = 0;  // as the service was last told
};

}  // namespace tilvora
