/*
 * Checks MessageParser in both directions: a MethodObject is written as an XML packet, and a
 * packet is read back into a MethodObject or into nothing. Two further tests cover what is made of
 * a parsed message: the ServerMessage of a turn and the typed getters. The parser is a single that
 * keeps its client number and debug flag between calls, so the fixture takes the singles down
 * after each test.
 */
#include "framework/protocol/MessageParser.h"

#include <gtest/gtest.h>

#include "base/Platform.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/MethodName.h"

namespace tilvora {
namespace {

struct MessageParserTest : testing::Test {
    ~MessageParserTest() override { Singles::takeDown(); }
    // Declared before parser, so it exists before the parser is first asked for and until the
    // destructor's body has run.
    ScriptedPlatform platform;
    MessageParser& parser = MessageParser::instance();
};

TEST_F(MessageParserTest, NumbersWhatTheClientWrites) {
    const MethodObject move{std::string(MethodName::TILES_MOVE), {{"TilesMove", "1,1,1/0/0/7/3;"}, {"Force", true}}};
    EXPECT_EQ(parser.getMessage(move),
              "<PKT>\n<Id mid=\"2\" cid=\"-1000\" />\n<Method n=\"MoveTile\">\n"
              "<P n=\"TilesMove\" v=\"1,1,1/0/0/7/3;\" />\n<P n=\"Force\" v=\"true\" />\n</Method>\n</PKT>");
    // After clientID(0) the next packet carries 0 both as cid and as mid. Debug mode adds its
    // parameter even to a method that has none.
    parser.clientID(0);
    parser.setDebug(true);
    EXPECT_EQ(parser.getMessage({"Login", {}}),
              "<PKT>\n<Id mid=\"0\" cid=\"0\" />\n<Method n=\"Login\">\n"
              "<P n=\"Debug\" v=\"09:00:00 +0000\" />\n</Method>\n</PKT>");
}

TEST_F(MessageParserTest, ReadsWhatItWrites) {
    const MethodObject message{"Chat", {{"Message", "a < \"b\" & 'c'\n\u00e9"}, {"SendTo", ""}, {"Count", -3}}};
    EXPECT_EQ(MessageParser::parseMessage(parser.getMessage(message)), message);
    EXPECT_EQ(MessageParser::parseMessage(parser.getMessage(message) + std::string(5, '\0')), message);
    // None of these gives a message: no text, text that is not XML, a packet without a Method, and
    // one that breaks off.
    for (const char* text : {"", "RouterError;x=1120;y=", "<PKT><Id/></PKT>", "<PKT><Method n=\"a\">"})
        EXPECT_FALSE(MessageParser::parseMessage(text)) << text;
}

TEST_F(MessageParserTest, ATurnToPlayEndsAtTheFirstEmptyMove) {
    const ServerMessage turn =
        readServerMessage({"FindNextTurn", {{"SendToServer-1", "a"}, {"SendToServer-2", ""}, {"SendToServer-3", "b"}}});
    EXPECT_EQ(turn.ownTurn, std::vector<std::string>{"a"});
}

TEST_F(MessageParserTest, ReadsParametersAsTypes) {
    const auto message = MessageParser::parseMessage(
        "<PKT><Method n=\"x\"><P n=\"a\" v=\"1\"/><P n=\"a\" v=\" 7.9 \"/><P n=\"list\" v=\"3,,4,\"/><P n=\"no\" "
        "v=\"\"/>"
        "<P n=\"on\" v=\"Yes\"/><P n=\"odd\" v=\"4x\"/></Method></PKT>");
    // Of the two values of "a" the later one counts, and " 7.9 " loses its blanks and its fraction
    // to give 7. "4x" is not a number as a whole, hence 0 and not 4. A list keeps an empty entry
    // in its middle but not the one after its last comma.
    ASSERT_TRUE(message);
    EXPECT_EQ(message->getIntParam("a"), 7);
    EXPECT_EQ(message->getIntParam("odd"), 0);
    EXPECT_EQ(message->getNumberParam("no"), 0);
    EXPECT_TRUE(message->getBooleanParam("on"));
    EXPECT_FALSE(message->getBooleanParam("missing"));
    EXPECT_EQ(message->getArrayParam("list"), (std::vector<std::string>{"3", "", "4"}));
    EXPECT_EQ(message->getArrayParam("no"), std::nullopt);
}

}  // namespace
}  // namespace tilvora
