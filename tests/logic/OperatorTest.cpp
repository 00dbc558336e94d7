/*
 * Starts a TestClient with the settings a test is about, then looks at the screen state, the
 * models or the messages that the game server heard. Screen takes the place of the game's view:
 * once it is given to the game controller, what it sends arrives as a player's input would.
 */
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "logic/controllers/GameViewEvent.h"
#include "logic/model/GameModelEvent.h"
#include "tests/AppWith.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// What those who run the game can set: in its configuration, by start parameters, or for a room of their own.
struct OperatorTest : testing::Test {
    struct Screen : EventSource {};
    struct Listener : Owner {
        void onChat(GameModelEvent::PublicChat& chat) { heard += chat.message; }
        std::string heard;
    };
};

TEST_F(OperatorTest, AWishForAnotherRoomLeadsHomeWhereTheConfigurationWantsThat) {
    for (const bool isOn : {false, true}) {
        // Without the setting the player ends up in a game again, not at home.
        TestClient client(
            {.platform = {.appDirectory = appWith(
                              isOn ? "<version><playNowWithNavigate>true</playNowWithNavigate></version>" : "")}});
        ASSERT_TRUE(client.enterRoom());
        Screen screen;
        controllers().game.setView(screen);
        screen.send(GameViewEvent::PLAY_NOW);
        client.wait(8);
        EXPECT_EQ(ScreenState::currentScreen(), isOn ? ScreenState::SCREEN_HOME : ScreenState::SCREEN_GAME);
    }
}

TEST_F(OperatorTest, AfterACriticalErrorTheSessionIsOverWhereThereIsAPageForErrors) {
    const char* const page = "<community><onErrorPageURL>/error</onErrorPageURL></community>";
    for (const char* settings : {"", page}) {
        TestClient client({.platform = {.appDirectory = appWith(settings)}});
        ASSERT_TRUE(client.enterRoom());
        logic().protocol().send(ProtocolEvent::CRITICAL_ERROR, {});
        // This compares pointers, which works because the list holds page itself. It has to be
        // read before the wait, as both cases are at home afterwards and can enter a room again.
        EXPECT_EQ(logic().isLeaving(), settings == page);
        client.wait(5);
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
        EXPECT_TRUE(client.enterRoom());
    }
}

TEST_F(OperatorTest, ARoomIsAskedForAsTheStartParametersKnowIt) {
    TestClient client({.platform = {.parameters = {{"RoomLastUpdate", "17"}, {"UserRoles", "PremiumUser"}}}});
    EXPECT_FALSE(BasicResourceManager::instance().flashvarsParams().isPremium());  // no player gives themselves rights
    // The parameter belongs to the player's own room: joining through "my_room" sends 17, joining
    // through "rooms" sends an empty text.
    for (const auto& [action, told] : {std::pair("my_room", "17"), {"rooms", ""}}) {
        ASSERT_TRUE(client.goHome());
        client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {action, 1});
        ASSERT_TRUE(client.waitFor(20, [] { return ScreenState::inGame(); })) << action;
        std::string last;
        // One client makes both rounds, so the list may still hold the earlier join. The loop runs
        // to the end to keep the latest.
        for (const MethodObject& message : client.servers.games.heard()) {
            if (message.methodName == MethodName::JOIN_ROOM) last = message.getStringParam(ParamName::ROOM_LAST_UPDATE);
        }
        EXPECT_EQ(last, told) << action;
    }
}

TEST_F(OperatorTest, FreeWordsReachEverybodyInTheRoom) {
    TestClient client;
    ASSERT_TRUE(client.enterRoom());
    client.wait(1);
    Listener listener;
    models().game.listen(GameModelEvent::UPDATE_PUBLIC_CHAT_MESSAGE, &listener, &Listener::onChat);
    logic().echoes.publishPublicChatEcho("Grüße 🎲");
    // Addressed to somebody else, so it must not arrive. The listener appends, and a second
    // message would show up behind the first.
    logic().echoes.publishPublicChatEcho("for one", "somebody else");
    client.wait(1);
    EXPECT_EQ(listener.heard, "Grüße 🎲");
}

/// All see it, and it is the same when they come again.
TEST_F(OperatorTest, OwnersChangeTheirRoom) {
    TestClient client;
    for (const auto& [action, isSaved] : {std::pair("rooms", false), {"my_room", true}}) {
        ASSERT_TRUE(client.goHome());
        client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {action, 1});
        ASSERT_TRUE(client.waitFor(20, [] { return ScreenState::inGame(); })) << action;
        Screen screen;
        controllers().game.setView(screen);
        // A copy of the present rules with one change, so that a difference in turnTimeOut
        // afterwards can come from nothing else.
        CommunityUserRoom room = models().game.tmpUserRoom;
        room.turnTimeOut = 120;
        room.id = 0;  // the screen knows only the rules
        screen.send(GameViewEvent::SETTINGS_CHANGED, {.data = {{"RoomStyleID", "3"}}, .logic = room});
        client.wait(3);
        // The style travels in data and is taken over in both rooms. The rules travel in logic,
        // and the new turn time of 120 is kept just for "my_room".
        EXPECT_EQ(models().game.room.roomSettings.getStringSettings(), "RoomStyleID,3;");
        EXPECT_EQ(models().game.tmpUserRoom.turnTimeOut == 120, isSaved) << action;
    }
}

}  // namespace
}  // namespace tilvora
