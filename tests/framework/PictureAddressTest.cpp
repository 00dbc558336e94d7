/*
 * Checks which address is really asked for when a picture is wanted, where an empty result means
 * that nothing is asked. The answer depends on state held in singles: the REST address of
 * BasicResourceManager, the avatar address and token of OwnPicture, and the packaged
 * configuration. Each test sets that state first and then compares given addresses with the
 * expected ones.
 */
#include "framework/PictureAddress.h"

#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Platform.h"
#include "framework/OwnPicture.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {
namespace {

struct PictureAddressTest : testing::Test {
    ~PictureAddressTest() override { Singles::takeDown(); }

    ScriptedPlatform platform;
};

// A leading "~" is replaced by the REST address before the result is judged, so "~.any.test/a.png"
// becomes a host that merely begins like the own one and is refused. What stands before an "@" is
// user information, not the host. Plain HTTP passes only if host and port are the own ones, with
// the case of letters ignored; without port 77 it is refused.
TEST_F(PictureAddressTest, LeadsNowhereButOverHttpsAndToTheOwnServices) {
    BasicResourceManager::instance().setRestURL("http://service.test:77");
    const struct {
        const char *given, *asked;
    } cases[] = {
        {"~/a.png", "http://service.test:77/a.png"},
        {"http://Service.test:77/a.png", "http://Service.test:77/a.png"},
        {"https://any.test/~ann/a.png", "https://any.test/~ann/a.png"},
        {"https://any.test/a.png?a=1&amp;b=2", "https://any.test/a.png?a=1&b=2"},
        {"http://any.test/a.png", ""},
        {"http://service.test/a.png", ""},
        {"http://service.test:77@192.168.0.1/off", ""},
        {"~@192.168.0.1/off", ""},
        {"~.any.test/a.png", ""},
        {"file:///etc/passwd", ""},
        {"art/secret.png", ""},
        {"", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(pictureAddress(c.given), c.asked) << c.given;
}

// The host of selfAvatarUrl decides who gets the token. There the old query is dropped and http
// becomes https; another host keeps its query, and the size is appended with "&".
TEST_F(PictureAddressTest, OnlyTheOwnPicturesHostHearsTheToken) {
    OwnPicture::instance().selfAvatarUrl = "https://photos.test/me/picture?access_token=secret";
    OwnPicture::instance().accessToken = "secret";
    const struct {
        const char *given, *asked;
    } cases[] = {
        {"http://other.test/ann.png", ""},
        {"https://other.test/ann.png?v=2", "https://other.test/ann.png?v=2&width=90&height=90"},
        {"http://photos.test/7/picture?type=large",
         "https://photos.test/7/picture?width=90&height=90&access_token=secret"},
    };
    for (const auto& c : cases) EXPECT_EQ(pictureAddress(c.given, 90), c.asked);
    // Called directly, this method does not raise the address to https, and it adds no token to
    // one over plain HTTP.
    EXPECT_EQ(OwnPicture::instance().add_access_token_to_avatarURL("http://photos.test/7"), "http://photos.test/7");
}

/// Where the build knows the network's pictures, they come before those of the profiles.
TEST_F(PictureAddressTest, PlayersOfTheSocialNetworkHaveTheirPicturesThere) {
    EXPECT_EQ(socialPicture("7", "https://any.test/ann.png"), "https://any.test/ann.png");
    // The file must be stored before readPackagedConfiguration() is called. Until then
    // socialPicture() hands back the profile's picture, as the line above checks.
    files().store("app/Config.xml",
                  "<data><service><socialPicturesURL>https://photos.test</socialPicturesURL></service></data>");
    const Files packaged(files().storageDirectory() + "/app", files().storageDirectory());
    BasicResourceManager::instance().readPackagedConfiguration();
    EXPECT_EQ(pictureAddress(socialPicture("7", "https://any.test/ann.png"), 90),
              "https://photos.test/7/picture?width=90&height=90");
    // Without an id there is nothing to look up in the network, so the profile's picture is used
    // in spite of the configuration.
    EXPECT_EQ(socialPicture("", "https://any.test/ann.png"), "https://any.test/ann.png");
}

}  // namespace
}  // namespace tilvora
