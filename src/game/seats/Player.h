#pragma once

#include <memory>

#include "device/Button.h"
#include "game/seats/FreeChair.h"
#include "game/seats/SeatFlag.h"
#include "game/seats/SeatStrip.h"
#include "game/seats/SeatTalk.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/RemotePicture.h"

namespace tilvora {

/// One place above the table: who sits there, or what the player can do with a free chair. It shows a plain value.
class Player : public Node {
public:
    struct Calls {
        Callback<> press;      // of the whole panel
        Callback<> buy;        // of the button for more coins on the player's own
        Callback<bool> talks;  // a bubble came, or went
    };
    /// Seat and bubble, for panels of that size.
    static void drawArt(ArtPiece& art, Size panel);
    Player(ArtPiece& art, EmojiPictures& emoji, const Calls& calls);

    const SeatLook& look() const { return _look; }
    void show(const SeatLook& look);
    /// Without a turn: 0, 0.
    void setTurn(int turnTime, int timeLeft);
    /// A line of the quick chat.
    void say(const std::string& line);
    /// The strip below it takes its place while the table is enlarged.
    void makeTableBigger(bool isBig);

    /// The colour that the player chose for panels; none is the art's own.
    void changeTheme(std::optional<uint32_t> colour);
    double panelHeight() const { return _height; }
    double panelWidth() const { return _width; }
    /// Of the panel alone, on the stage: without its shadow and what hangs below it.
    Rect panelBox() const;
    /// On the stage, where coins land: behind the balance that they make, so that it can be read.
    Rect coinsGoal(int balance) const;

private:
    void buildFigures();
    void buildPhoto();
    void keepStarFree(const NodePtr& button);
    NodePtr part(const char* name) const { return _seat->child(name); }
    static std::shared_ptr<TextField> write(const Rect& box, TextStyle style, const NodePtr& on);

    bool canBuy() const;  // coins, with the button on the player's own panel
    void showMode();
    void showName();
    uint32_t nameColour() const;
    void showTiles();
    void showAvatar();
    void showTimer();
    void flyTile();
    void forgetLines();
    void onTalk(bool isTalking);
    void onPress();

    Calls _calls;
    SeatLook _look;
    std::shared_ptr<Button> _panel;
    NodePtr _seat;  // all of the panel's art
    double _width = 0, _height = 0;
    std::shared_ptr<TextField> _name, _skill, _tens, _ones;
    std::shared_ptr<Label> _balance;
    TextStyle _nameStyle;  // of one that fits
    std::shared_ptr<RemotePicture> _photo;
    std::unique_ptr<SeatFlag> _flag;
    std::unique_ptr<FreeChair> _freeChair;
    std::unique_ptr<SeatTimer> _timer;
    std::shared_ptr<SeatStrip> _strip;
    std::shared_ptr<SeatTalk> _talk;
    std::optional<uint32_t> _colour;
    bool _isBig = false;
};

}  // namespace tilvora
