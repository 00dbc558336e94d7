/*
 * Checks how a callback passes arguments to its owner's method, and what becomes of it when the
 * owner is gone. Window writes down each call in `heard`, so one string shows both the calls and
 * their order.
 */
#include "base/Callback.h"

#include <gtest/gtest.h>

#include <string>

namespace tilvora {
namespace {

struct Window : Owner {
    void onClosed() { heard += "closed "; }
    // The right-hand += runs first, so the caller's own string gets the space before it is
    // appended.
    void onReply(std::string& reply) { heard += reply += " "; }
    void onTile(int index, const std::string& reply) { heard += std::to_string(index) + reply + " "; }
    void onTileAlone(int index) { heard += std::to_string(index) + " "; }
    void dropMyself() {
        // Empties the callback that is just running; the line after it shows that the call still
        // finishes.
        held = {};
        heard += "dropped ";
    }

    std::string heard;
    Callback<> held;
};

TEST(CallbackTest, CallsTheOperationWithWhatItTakes) {
    Window window;
    Callback<std::string>{&window, &Window::onClosed}("reply");
    Callback<std::string>{&window, &Window::onReply}("reply");
    // The bound 3 comes before the reply, giving "3reply ".
    Callback<std::string>{&window, &Window::onTile, 3}("reply");
    Callback<std::string>{&window, &Window::onTileAlone, 4}("reply");
    Callback<>{}();
    window.held = {&window, &Window::dropMyself};
    window.held();
    EXPECT_EQ(window.heard, "closed reply 3reply 4 dropped ");

    std::string changed = "new";
    Callback<std::string>{&window, &Window::onReply}(changed);
    EXPECT_EQ(changed, "new ");
}

TEST(CallbackTest, IsSilentAfterItsOwnerAndEqualByOwnerAndOperation) {
    Window other;
    auto window = std::make_unique<Window>();
    const Callback<> close(window.get(), &Window::onClosed);
    EXPECT_EQ(close, Callback<>(window.get(), &Window::onClosed));
    EXPECT_NE(close, Callback<>(window.get(), &Window::dropMyself));
    EXPECT_NE(close, Callback<>(&other, &Window::onClosed));
    EXPECT_NE(close, Callback<>());
    EXPECT_TRUE(close);
    window.reset();
    // The callback notices its owner's end by itself, and calling it then does nothing.
    EXPECT_FALSE(close);
    close();
}

}  // namespace
}  // namespace tilvora
