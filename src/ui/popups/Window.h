#pragma once

#include <optional>
#include <string>

#include "device/Gestures.h"
#include "ui/pieces/Label.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// All that a window which only says or asks is made of.
///
///     openPopups().open(Window::make({.name = "quitPopup",
///                                     .words = {"UI_ExitGame"},
///                                     .ok = {{.key = "UI_Yes", .answer = {this, &Home::onQuit}}},
///                                     .cancel = {{.key = "UI_No"}}}));
struct Message {
    struct Button {
        std::string key;  // of its words; without them it shows its sign
        Callback<> answer = {};
        /// Usually OK is green and Cancel red. Otherwise OK is red, for what can't be taken back, and Cancel grey, for
        /// what refuses nothing.
        bool hasUsualColour = true;
        bool costs = false;  // money, coins, a game that runs, or the account
    };

    std::string name;
    Label::Words words;
    std::optional<Button> ok = {}, cancel = {};

    int seconds = 0;  // then it closes by itself; without a button and a time it stays for 3
    bool showsCountdown = true;
    bool stays = false;          // when its time is over, and without a button, until it is closed by its name
    Callback<> unanswered = {};  // when its time is over; not when it is closed by its name
    /// A tap beside the buttons. Without it, two quick ones take the words along.
    std::optional<Callback<>> tapped = {};

    double darkness = 0;
    bool hasCross = false;  // in its corner, to close it without an answer, where both buttons say yes
    bool isAlert = false;
    bool isOverTable = false;  // over the game's table instead of the middle of the screen
};

/// Words for a message whose first line, in gold, says what it is about. Both may be keys.
std::string withTitle(const std::string& title, const std::string& words);

/// Shows a `Message`. What needs more than that is a class of its own.
class Window : public Popup {
public:
    explicit Window(Message message);
    static std::shared_ptr<Window> make(Message message) { return std::make_shared<Window>(std::move(message)); }

    /// A window over the table stays in its middle, and becomes larger and smaller with it.
    void followTable();

    /// Seconds left on its countdown.
    int timeLeft() const { return _timeLeft; }

protected:
    void build() override;
    /// Whether its last seconds tick.
    virtual bool isHeard() const { return true; }

    const Message& message() const { return _message; }
    const std::shared_ptr<Label>& text() const { return _text; }
    const std::shared_ptr<TextField>& countdown() const { return _countdown; }
    /// Beside the alert's icon, above its line.
    std::shared_ptr<Label> addHeader(const Label::Words& words);
    /// Keeps the words to what is left of their box beside a picture.
    void writeBeside(double left);
    /// Gives back the button's words; null where it shows its sign, or is not wanted.
    std::shared_ptr<Label> addButton(const char* part, const std::optional<Message::Button>& button, Callback<> press);

private:
    void onOk() { answer(_message.ok); }
    void onCancel() { answer(_message.cancel); }
    void answer(const std::optional<Message::Button>& button);
    void onTick();
    void beat();
    void onTapped(const Touch& touch);
    /// A double tap on the words takes them along and closes the window, as if its time were over.
    void onCopy(const Touch&);
    void endUnanswered();

    Message _message;
    std::shared_ptr<Label> _text;
    std::shared_ptr<TextField> _countdown;
    std::optional<Gesture> _taps;
    int _timeLeft = 0;
};

}  // namespace tilvora
