/*
 * Checks the helpers that turn text into values and back: formatting, loose numbers, XML, JSON,
 * encodings, encryption and seeded chance. Most tests compare fixed inputs with known answers, or
 * write something and read it back. Much of the input is broken, very deep or very long, because
 * the readers should answer it with an empty value or a refusal, quickly and without a crash.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <ctime>

#include "base/Coding.h"
#include "base/Crypto.h"
#include "base/Fields.h"
#include "base/Json.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "base/TextTools.h"
#include "base/Xml.h"

namespace tilvora {
namespace {

using List = std::vector<std::string>;

TEST(TextTools, Format) {
    EXPECT_EQ(format("{0} of {1}", 3, 10), "3 of 10");
    EXPECT_EQ(format("{0}-{0}", "a"), "a-{0}");
    // The places are filled one after the other in the text so far. It becomes "{1} {1}" first,
    // and then only the first {1} turns into "x".
    EXPECT_EQ(format("{0} {1}", "{1}", "x"), "x {1}");
    EXPECT_EQ(format("{1}"), "{1}");
}

TEST(TextTools, WhatOthersWroteIsAShortLine) {
    EXPECT_EQ(shortLine("a\nb", 9), "a b");
    // The limit counts characters, not bytes: the two letters kept take four bytes.
    EXPECT_EQ(shortLine("äöü", 2), "äö");
    // None of these bytes is valid UTF-8. Whatever stands in for them, 5 characters take at most
    // 20 bytes.
    EXPECT_LE(shortLine(std::string(100, '\x80'), 5).size(), 20u);
}

TEST(TextTools, SplitAndTrim) {
    EXPECT_EQ(split("a,b,"), (List{"a", "b"}));
    EXPECT_EQ(split("a,,b"), (List{"a", "", "b"}));
    // One empty part at the end is dropped, so a lone separator leaves one part and not two.
    EXPECT_EQ(split(","), List{""});
    EXPECT_EQ(split(""), List{});
    EXPECT_EQ(split("a||b", "||"), (List{"a", "b"}));
    EXPECT_EQ(split("ab", ""), List{"ab"});
    // trim takes away blanks only, so the tab stays; trimWhite below takes tabs and line ends too.
    EXPECT_EQ(trim("  \tb  "), "\tb");
    EXPECT_EQ(trim("  b  ", Ends::Start), "b  ");
    EXPECT_EQ(trim("   "), "");
    EXPECT_EQ(trimWhite("\t\n b \r\n"), "b");
}

TEST(Loose, Numbers) {
    const struct {
        const char* text;
        int32_t whole;
        double real;
    } cases[] = {{"", 0, 0},
                 {" 12 ", 12, 12},
                 {"-3.9", -3, -3.9},
                 {"+1e3", 1000, 1000},
                 {"12px", 0, NAN},
                 {"nan", 0, NAN},
                 {"-", 0, NAN},
                 {"inf", 0, NAN},
                 {"+-5", 0, NAN},
                 {"1E-999", 0, 0},
                 {"-1e999", 0, -INFINITY},
                 {"4294967297", 1, 4294967297.0},
                 {"2147483648", INT32_MIN, 2147483648.0}};
    for (const auto& c : cases) {
        EXPECT_EQ(toInt(c.text), c.whole) << c.text;
        const double real = toReal(c.text);
        // NaN is not equal to itself, so it needs a check of its own.
        EXPECT_TRUE(real == c.real || (std::isnan(real) && std::isnan(c.real))) << c.text;
    }
    EXPECT_EQ(toUint("-1"), 4294967295u);
    for (const char* yes : {"TRUE", "1", "Yes", "y", "on", "Enabled"}) EXPECT_TRUE(toFlag(yes)) << yes;
    for (const char* no : {"", "0", "false", " true", "no"}) EXPECT_FALSE(toFlag(no)) << no;
    // The parts are "0.1", "5", "-100000000000000000000" and "NaN": a whole real has no ".0", and
    // a large one no exponent.
    EXPECT_EQ(toText(0.1) + toText(5.0) + toText(-1e20) + toText(NAN), "0.15-100000000000000000000NaN");
    EXPECT_EQ(grouped(-1234567) + " " + grouped(999) + " " + grouped(1000) + " " + twoDigits(7),
              "-1,234,567 999 1,000 07");
    // A half goes up towards the larger number, unlike std::round, which would give -3.
    EXPECT_EQ(roundUpHalves(-2.5), -2);
}

TEST(XmlTest, ReadsWhatIsThereAndMissesTheRestQuietly) {
    const auto xml = parseXml(
        "\xEF\xBB\xBF<?xml version='1.0'?><!-- c --><m:Room id='7'><Name> A &amp; <![CDATA[<B> ]]></Name>"
        "<x:Name>other</x:Name><Space xmlns='urn:x'/><Deep><Er>1</Er><Er id='2'>2</Er></Deep></m:Room>\n" +
        std::string(3, '\0'));
    ASSERT_TRUE(xml);
    EXPECT_EQ(xml->name(), "Room");
    EXPECT_EQ(xml->attribute("id"), "7");
    // text joins the pieces around the CDATA and trims the ends, while rawText keeps the blanks.
    // The first Name is found, not the later one with another prefix.
    EXPECT_EQ(xml->child("Name").text(), "A & <B>");
    EXPECT_EQ(xml->child("Name").rawText(), " A & <B> ");
    EXPECT_EQ(xml->child("Deep/Er").text(), "1");
    EXPECT_EQ(xml->child("Deep").childWhere("Er", "id", "2").text(), "2");
    EXPECT_EQ(xml->child("Deep").children("Er").size(), 2u);
    // The text of an element that has children is its markup, with the element itself around them.
    // Two bare Er elements would not parse, as a document has one root.
    EXPECT_EQ(parseXml(xml->child("Deep").text())->children().size(), 2u);
    // The element is there, but in a namespace of its own, so the plain name does not find it.
    EXPECT_FALSE(xml->child("Space"));
    // What is missing comes back as an empty element, so a path can be followed without a check at
    // each step.
    EXPECT_EQ(xml->child("No/Such/Thing").text() + xml->child("No").attribute("x"), "");

    for (const char* broken : {"", "x", "<a>", "<a/><b/>", "text <a/>", "<a></b>", "<a b=1/>"})
        EXPECT_FALSE(parseXml(broken)) << broken;
    // The 12 bytes reach past the zero byte. Zeros alone at the end are accepted above, but not
    // text that follows one.
    EXPECT_FALSE(parseXml({"<a/>\0rubbish", 12}));
    std::string deep;
    for (int i = 0; i < 100'000; ++i) deep += "<a>";
    for (int i = 0; i < 100'000; ++i) deep += "</a>";
    // Well formed, but refused for its depth.
    EXPECT_FALSE(parseXml(deep));
}

TEST(XmlTest, WritesOneElementALine) {
    struct User {
        std::string name, email;
        int age = 0;
        bool isVip = false;
        int64_t score = 0;
    };
    // A slash in the name leads into a nested element, and @ makes an attribute. The same table
    // serves for writing and for reading.
    constexpr Field<User> FIELDS[] = {
        {"Name", &User::name}, {"Settings/Email", &User::email}, {"@age", &User::age}, {"Vip", &User::isVip}};
    constexpr Field<User> SCORE[] = {{"Name", &User::score}};
    Xml xml("User");
    writeFields(xml, User{" <\"Ä\">\n", " ", 7, true}, FIELDS);
    EXPECT_EQ(
        xml.write(),
        "<User age=\"7\">\n<Name>&lt;\"Ä\"&gt;</Name>\n<Settings>\n<Email />\n</Settings>\n<Vip>true</Vip>\n</User>");
    const auto again = parseXml(xml.write());
    const User read = readFields(*again, FIELDS);
    // The blank and the line break around the name are lost on the way, so only the trimmed text
    // comes back.
    EXPECT_EQ(read.name, "<\"Ä\">");
    EXPECT_EQ(read.age, 7);
    EXPECT_TRUE(read.isVip);
    EXPECT_EQ(readFields(*again, SCORE).score, 0);  // a text where a number should be
    EXPECT_TRUE(again->sameContent(xml));
    EXPECT_FALSE(again->sameContent(*parseXml("<User age=\"7\"><Name/></User>")));
}

TEST(JsonTest, ForgivesWhatIsNotThere) {
    const auto json = parseJson(R"({"data":{"+clicked":true,"FollowMe":"abc","n":3.5},"id":10158123456789017})");
    ASSERT_TRUE(json);
    EXPECT_EQ((*json)["data"]["FollowMe"].text(), "abc");
    EXPECT_TRUE((*json)["data"]["+clicked"].flag());
    EXPECT_EQ((*json)["data"]["n"].text(), "3.5");
    // The id is odd and above 2^53, so it would change if it went through a double. Asking on
    // below a number gives an empty text.
    EXPECT_EQ((*json)["id"].text() + (*json)["id"]["x"]["y"].text(), "10158123456789017");
    for (const char* broken : {"", "{", "[1,]", "{\"a\":}"}) EXPECT_FALSE(parseJson(broken)) << broken;
    EXPECT_FALSE(parseJson(std::string(100'000, '[')));
}

/// What a broken or hostile server may send: the time must not grow with the square of the length.
TEST(Readers, TakeLongRubbishInTime) {
    std::string keys = "{", attributes = "<a q=':'", children;
    for (int i = 0; i < 60'000; ++i) {
        keys += "\"" + std::to_string(i) + "\":{},";
        attributes += " k" + std::to_string(i) + "=''";
        children += "<b/>";
    }
    const std::clock_t start = std::clock();  // of this program alone, however busy the machine is
    // Each key above ends with a comma, so one more member with an empty key is needed to close
    // the object.
    EXPECT_TRUE(parseJson(keys + "\"\":1}"));
    const auto xml = parseXml(attributes + ">" + children + "</a>");
    EXPECT_EQ(xml->children("b").size(), 60'000u);
    // Writing, reading again and comparing have to stay fast as well, and all of them count
    // towards the time.
    EXPECT_TRUE(xml->sameContent(*parseXml(xml->write())));
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
}

TEST(Coding, KnownAnswersAndRoundTrips) {
    EXPECT_EQ(toBase64("f") + toBase64("fo") + toBase64("foo"), "Zg==Zm8=Zm9v");
    // Goes on after the line break and takes the second group, with its padding, as more of the
    // same data.
    EXPECT_EQ(fromBase64("Zm9v\nZg=="), "foof");
    EXPECT_EQ(toHex("\x0f\xA0"), "0fa0");
    // The 0x in front is skipped, and the odd digit at the end is dropped.
    EXPECT_EQ(fromHex("0x0FA"), "\x0f");
    EXPECT_EQ(percentEncode("a b&ü~/"), "a%20b%26%C3%BC~%2F");
    // The signs that divide an address stay as they are. The lone % is encoded, since it begins no
    // escape.
    EXPECT_EQ(percentEncodeAddress("http://a/b c?d=1,2%"), "http://a/b%20c?d=1,2%25");
    EXPECT_EQ(percentDecode("a%20b%C3%bC 5%, %x1%2"), "a bü 5%, %x1%2");

    const std::u16string units = u"a\u00FC\uAC00\xD83D\xDE00\xD800z";  // with a pair and a lone surrogate
    // A lone surrogate has no valid UTF-8, yet it must survive the way there and back.
    EXPECT_EQ(toUtf16(fromUtf16(units)), units);
    // The stray byte and the sequence that breaks off each give one replacement character.
    EXPECT_EQ(toUtf16("\xff\xe2\x82"), u"\uFFFD\uFFFD");
    EXPECT_EQ(fromNarrow(toNarrow("aü€")), "aü?");
}

TEST(CryptoTest, KnownAnswers) {
    EXPECT_EQ(md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(sha256Hex("abc").substr(0, 8), "ba7816bf");
    const std::string key =
        fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");  // FIPS-197, C.3
    EXPECT_EQ(toHex(aesEncrypt(fromHex("00112233445566778899aabbccddeeff"), key)), "8ea2b7ca516745bfeafc49904b496089");
    // The cipher works in blocks of 16 bytes, so 17 letters are filled up with 15 zeros to 32.
    // Decrypting leaves these zeros on, and a caller has to deal with them.
    EXPECT_EQ(aesDecrypt(aesEncrypt("seventeen letters", key), key), "seventeen letters" + std::string(15, '\0'));
    EXPECT_EQ(aesEncrypt("", key), "");
}

TEST(CryptoTest, RsaInBlocks) {
    const RsaKeyPair pair = RsaKeyPair::read(RsaKeyPair::make(1024).write());
    ASSERT_TRUE(pair.isUsable());
    const RsaPublicKey key(pair.modulus(), pair.exponent());
    const std::string longText(200, 'x');  // more than the 117 bytes of one block
    // A key of 1024 bits gives blocks of 128 bytes. The 200 bytes are split into 117 and 83, so
    // two blocks come out.
    EXPECT_EQ(key.encrypt(longText).size(), 256u);
    EXPECT_EQ(pair.decrypt(key.encrypt(longText)), longText);
    // A key that can't be read encrypts to nothing instead of failing in another way.
    EXPECT_EQ(RsaPublicKey("", "AQAB").encrypt("a") + RsaPublicKey("!!", "??").encrypt("a"), "");
    EXPECT_EQ(pair.decrypt("rubbish"), "");
}

TEST(RandomTest, SameSeedSameGame) {
    Random a(7), b(7);
    std::vector<int> cards{1, 2, 3, 4, 5, 6, 7, 8}, same = cards;
    a.shuffle(cards);
    b.shuffle(same);
    EXPECT_EQ(cards, same);
    int seen[3] = {};
    // Both ends belong to the range, so the values -1 to 1 land on the indexes 0 to 2.
    for (int i = 0; i < 300; ++i) ++seen[a.whole(-1, 1) + 1];
    // About 100 of the 300 draws are expected for each value. The seed is fixed, so the outcome
    // does not vary from run to run.
    for (const int count : seen) EXPECT_GT(count, 60);
    EXPECT_EQ(a.text(7).size(), 9u);
}

TEST(TextTools, Capitals) {
    // Simply taking 32 from each Latin-1 code would turn ÷ into × and ÿ into ß. Both must stay as
    // they are.
    EXPECT_EQ(upperCase("münzen źdźbło ÷ šťáva 友 ÿ"), "MÜNZEN ŹDŹBŁO ÷ ŠŤÁVA 友 ÿ");
}

}  // namespace
}  // namespace tilvora
