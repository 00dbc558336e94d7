#pragma once

#include <set>
#include <string>
#include <string_view>

#include "base/Single.h"
#include "device/Touch.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/Rack.h"

namespace tilvora {

/// Shows a player who has just laid sets, and is no beginner, what they may not know yet. Each tip comes once in a run
/// and a few times in all, two of them in a game. Only its words last into the player's own turn; a touch ends it.
class Tips : public Owner, public Single<Tips> {
public:
    Tips() : Single("Tips") {}
    static Tips& i() { return instance(); }

    /// The rack tells when the player has laid sets. Once.
    void follow(Rack& rack);
    /// Shows a tip at once, whatever the player is doing: "enlarge", "drag", "design", "gifts" or "text".
    void show(std::string_view name);

private:
    struct Tip;
    static const Tip TIPS[];

    void onCelebrated(Rack::Celebrated& celebrated);
    void onGameStart();
    void onTurn(Rack::Turn& turn);
    void onTouch(const Touch& touch);
    void onOpening(GameButtonsPanelStar::Opening& opening);

    void showNext();
    void show(const Tip& tip);
    bool mustNotDisturb() const;

    bool canEnlarge() const;
    bool canDragSets() const;
    bool isTopBarSeen() const;
    bool isGiftEarned() const;

    void showDoubleTap();
    void showMultiDrag();
    void showTableDesign();
    void showGifts();
    void showDoubleTapText();

    // The pieces of a tip.
    void say(const std::string& words) const;
    void sayOfGifts(const std::string& words);
    /// Adds a hand whose place is that of its fingertip.
    NodePtr addHand(Point from, double after = 0);
    void press(const NodePtr& hand, double at) const;
    void enlarge();
    void openGifts();
    void closeGifts();

    /// What moves is over, and the table is as before; the words may still be read.
    void endScene();
    void restoreTable();
    void end();
    void endAll();
    void fade(const NodePtr& node);
    void remove(const NodePtr& node) { node->destroy(); }

    Rack* _rack = nullptr;
    NodePtr _scene;             // what moves over the table
    bool _hasEnlarged = false;  // the table
    bool _hasOpenedGifts = false;
    int _shownInGame = 0;         // those that count
    std::set<std::string> _seen;  // in this run, by the keys of their counters
};

}  // namespace tilvora
