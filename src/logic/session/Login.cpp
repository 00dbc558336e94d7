#include "logic/session/Login.h"

#include "base/Errors.h"
#include "base/Loose.h"
#include "base/Reachability.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/OwnPicture.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"

namespace tilvora {

namespace {

constexpr double KEY_LIMIT = 6;       // seconds; then the configured key is used
constexpr double PROFILE_LIMIT = 12;  // seconds for the social network
/// Where the device keeps the name of a new player until they are known: the answer may be lost or unreadable.
constexpr const char* REGISTERED = "registeredPlayer";
constexpr const char* NO_ANSWER = "UI_CheckInternet";
constexpr const char* PROBLEM = "UI_ServerProblem";
constexpr const char* NOT_THERE = "User not exists";  // as the service says it

/// None when the answer names nobody: such a player could neither be asked about nor play.
std::optional<CommunityUser> playerIn(const RestReply& reply) {
    CommunityUser user = parseUserData(reply.document);
    if (user.id > 0 && !user.memID.empty()) return user;
    if (reply.document) errors().noteTrouble("The service's <PlayerInfo> has no UserID above 0, or no MembershipID");
    return std::nullopt;
}

/// The service may repeat a name or a token, which neither the log nor the statistics may have.
std::string withoutSecrets(const std::string& reason) {
    std::vector<std::string> words = split(reason, " ");
    for (std::string& word : words) {
        if (word.find_first_of("0123456789@") != std::string::npos) word = "...";
    }
    return join(words, " ");
}

}  // namespace

void Login::start() {
    const Identity known = Identity::ofPlayer();
    const bool isOther = !player.userName.empty() && known.socialId != player.socialId;
    if (_isUnderWay && !isOther) return askAgain();
    if (isOther) forget();  // the player has chosen the other login meanwhile
    _isUnderWay = true;
    _since = time().now();
    _pause.beginAnew();
    if (known.userName.empty()) {  // the device would not know this guest again
        track("Application_err1");
        return fail("UI_SettingsProblem");
    }
    if (player.userName.empty()) {
        player = known;
        CommunityManager::instance().init(player.userName);
    }
    if (_key.isUsable()) {
        restLogin();
    } else {
        askForKey();
    }
}

void Login::forget() {
    endStarted();
    _isUnderWay = _isWaitingForKey = false;
    _askedAt.reset();
    player = {};
    // A link belongs to whom it was opened for. One that comes before a login waits for the player who logs in.
    if (!CommunityManager::instance().userID.empty()) FriendsOnline::instance().followID.clear();
    CommunityManager::instance().forgetPlayer();
    models().game.account.forget();  // the next player's skill opens other rooms
    RoomTypesManager& rooms = RoomTypesManager::instance();
    rooms.roomBonusInitiated = rooms.needToShowGameLostBanner = false;
}

// The service's key.

void Login::askForKey() {
    // Without encryption anybody on the way could answer with a key of their own: the configured one is used at once.
    if (!rest().isSecret()) {
        useKey({});  // the login goes first: there may be only one connection yet
        return CommunityManager::instance().features.getActiveFeatures();
    }
    _isWaitingForKey = true;
    time().restart(KEY_LIMIT, this, &Login::onServerPublicKey_NoResponse);
    rest().ask(RestCalls::SERVER_PKEY, {}, this, &Login::onServerPublicKey);
}

void Login::onServerPublicKey(RestReply& reply) {
    if (!_isWaitingForKey) return;
    if (!reply.document) return onServerPublicKey_NoResponse();
    CommunityManager::instance().features.getActiveFeatures();
    useKey({reply.document.child("Mod").text(), reply.document.child("Exp").text()});
}

void Login::onServerPublicKey_NoResponse() {
    track("onRestPkey_ErrorNoResponse");
    useKey({});
}

/// Takes the configured key in place of one that can't be used.
void Login::useKey(RsaPublicKey key) {
    _isWaitingForKey = false;
    time().cancel(this, &Login::onServerPublicKey_NoResponse);
    if (!key.isUsable()) key = {configuration().restFallbackKey, "AQAB"};
    _key = std::move(key);
    if (!_key.isUsable()) {
        errors().noteTrouble("The configuration's restFallbackKey is no key");
        return fail(PROBLEM);
    }
    restLogin();
}

// The login.

void Login::restLogin() {
    track("restLogin");
    RoomTypesManager::instance().roomBonusInitiated = false;
    _askedAt = time().now();
    rest().ask(RestCalls::LOGIN, {player.site()}, {this, &Login::onRestLogin, ++_asked}, credentialsFor(player, _key));
}

void Login::askAgain() {
    constexpr double LOST = 5;  // seconds; most answers take less
    const bool isLost = _askedAt && time().now() > *_askedAt + LOST;
    isLost ? restLogin() : endPause();
}

void Login::onRestLogin(int question, RestReply& reply) {
    if (question != _asked && !reply.isAnswered) return;  // it was lost, and another one is under way
    if (!std::exchange(_askedAt, std::nullopt)) return;   // of two calls, the other was answered first
    if (!reply.error.empty()) return onRefused(reply.error);
    const std::optional<CommunityUser> user = playerIn(reply);
    if (!user) {
        track("onRestLogin_error1");
        return reply.document ? fail(PROBLEM) : onNoAnswer();
    }
    _mayRetry = true;
    OwnPicture::instance().take(user->avatarURL);
    take(*user, player.userName == GeneralCachManager::instance().getStringValueByKey(REGISTERED));
}

void Login::onRefused(const std::string& reason) {
    const auto says = [&](const char* text) { return contains(reason, text); };
    const bool isOtherKey = says("not a valid encrypted credentials");
    const std::string told = withoutSecrets(reason);
    const char* const advice = isOtherKey ? ". Is the configuration's restFallbackKey that of the service?" : "";
    if (!says(NOT_THERE)) errors().noteTrouble("The login was refused: " + told + advice);
    if (says(NOT_THERE)) {
        createNewUser();
    } else if (says("Invalid Credentials")) {
        track("onRestLoginErrorCredentials1");
        track("fbLogout");
        forget();
        _session.social.logOut();
        fail(PROBLEM);
    } else if (isOtherKey) {
        track("onRestLoginErrorCredentials2");
        retryOnce(0);
    } else if (says("Account not approved yet")) {
        track("onRestLoginErrorCredentials3");
        retryOnce(2);
    } else {
        track("onRestLoginErrorCredentials10_" + told);
        fail(PROBLEM);
    }
}

void Login::retryOnce(double seconds) {
    _key = {};  // the key may be the reason
    if (!_mayRetry) return fail(PROBLEM);
    _mayRetry = false;
    time().after(seconds, this, &Login::askForKey);
}

void Login::onNoAnswer() {
    // Where there is a social network, players choose again after a while. Those who play under its account wait
    // longer: as guests they would be somebody else.
    const double patience = player.socialId.empty() ? 5 : 60;  // seconds
    if (services().socialNetwork->isAvailable() && time().now() - _since > patience) return fail(NO_ANSWER);
    ui().resetUI();
    ui().handleFlashElements(reachability().hasNetwork() ? Overlay::NoServer : Overlay::NoInternet);
    time().restart(_pause.next(), this, &Login::restLogin);
    reachability().listen(NETWORK_CHANGED, this, &Login::endPause);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &Login::endPause);
}

void Login::endPause() {
    if (!time().isArmed(this, &Login::restLogin)) return;
    _pause.beginAnew();
    time().restart(0, this, &Login::restLogin);
}

// The registration.

void Login::createNewUser() {
    for (const char* step : {"onRestLoginNoUser", "registerNewUser", "createNewUser"}) track(step);
    const bool isGuest = player.socialId.empty();
    track(isGuest ? "createNewGuestUser" : "createNewFbUser");
    if (isGuest) return createUser({});
    time().restart(PROFILE_LIMIT, this, &Login::onNoProfile);
    services().socialNetwork->loadProfile({this, &Login::onProfile});
}

void Login::onProfile(std::optional<SocialNetwork::Profile>& profile) {
    if (!time().isArmed(this, &Login::onNoProfile)) return;
    time().cancel(this, &Login::onNoProfile);
    if (!profile) return onNoProfile();
    track("onFbUserDataReady");
    if (profile->email.empty()) track("onFbUserDataReady_FixmptyEmail");
    createUser(*profile);
}

void Login::onNoProfile() {
    fail(NO_ANSWER);
}

void Login::createUser(const SocialNetwork::Profile& profile) {
    // A guest is registered under the device's name, whatever name the session has by now.
    const Identity asked = player.socialId.empty() ? Identity::ofGuest() : player;
    GeneralCachManager::instance().setValue(asked.userName, REGISTERED);
    rest().ask(RestCalls::CREATE_USER, {asked.site()}, this, &Login::onRegister, registrationFor(asked, profile, _key));
}

void Login::onRegister(RestReply& reply) {
    const std::optional<CommunityUser> user = playerIn(reply);
    if (!reply.error.empty()) errors().noteTrouble("The registration was refused: " + withoutSecrets(reply.error));
    if (!user) return reply.isAnswered ? fail(PROBLEM) : onNoAnswer();
    track("onRegister_1");
    const bool isNewUser = user->userName == player.userName;
    track("onRegister_2_" + toText(isNewUser));
    track("onRegister_3_");  // without the two names: a guest's password follows from theirs
    if (!isNewUser) player.userName = rest().authorName = user->userName;  // an account that was there already
    take(*user, isNewUser);
}

void Login::thankFriend() {
    const std::string& thanked = _session.followLink.newPlayersFriend;
    if (thanked.empty()) return;
    track("pwf_register_bonus_" + thanked);
    CommunityManager::instance().inbox.createUserRequest_pwf(thanked);
}

void Login::take(CommunityUser user, bool isNewUser) {
    GeneralCachManager::instance().invalidate(REGISTERED);
    _isUnderWay = false;
    _pause.beginAnew();
    track("onRestLogin_ok");
    user.avatarURL = replaceAll(user.avatarURL, "amp;", "");
    CommunityManager::instance().userID = toText(user.id);
    LogicManager& manager = logic();
    manager.membershipID = user.memID;
    manager.userMD5 = user.userMD5;
    UserAccount& account = models().game.account;
    user = account.withLastGame(std::move(user));
    account.updateSelfUser(user);
    if (isNewUser) account.setFirstStep(UserAccount::FirstStep::Welcome, user.userBalance);
    account.coinsAtLogin = user.userBalance;
    CommunityManager::instance().self.saveAgain();
    account.updateActiveProducts(user);
    account.updateUserBalance(user.userBalance, {.forceFlicker = true});
    GeneralModel& general = GeneralModel::instance();
    general.updateUserBalance(
        {.userBalance = user.userBalance, .boosters = user.activatedBoosters, .lottery = user.activatedLottery});
    general.updateUserSkill(user.gameSkill, user.rankPercent);
    _session.send(ResourceEvent::USER_DATA_LOADED);
    CommunityManager::instance().onPlayerKnown();
    if (isNewUser) thankFriend();
    _session.followLink.newPlayersFriend.clear();  // the link has brought this player, and none who comes later
}

void Login::renewHash() {
    if (!_isUnderWay && _key.isUsable())
        rest().ask(RestCalls::LOGIN, {player.site()}, this, &Login::onHash, credentialsFor(player, _key));
}

void Login::onHash(RestReply& reply) {
    // The player has deleted the account with another device.
    if (contains(reply.error, NOT_THERE)) return _session.goToLoginScreen();
    const std::optional<CommunityUser> user = playerIn(reply);
    if (user && toText(user->id) == CommunityManager::instance().userID) logic().userMD5 = user->userMD5;
}

void Login::fail(const std::string& message) {
    endStarted();  // of two calls, the other may yet be answered: the next login may be for another player
    _isUnderWay = false;
    player = {};  // the player chooses whom the next login is for
    _session.showLoginChoice();
    GeneralModel::instance().tell(message);
}

}  // namespace tilvora
