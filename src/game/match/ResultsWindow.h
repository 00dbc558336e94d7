#pragma once

#include <memory>

#include "logic/model/GameModelEvent.h"
#include "ui/pieces/Label.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// How a game ended: the players in their order, what it did for the player's skill, and the way into the next game.
class ResultsWindow final : public Popup {
public:
    /// What the buttons do, given by the caller who opens the window.
    struct Wishes {
        Callback<> goOn, leave;
    };
    ResultsWindow(const GameModelEvent::Ended& end, const Wishes& wishes);

    /// How long the player can still answer. Counts down by itself and closes the window at 0.
    void setStartingGameCountdown(int seconds);

protected:
    void build() override;
    void onClosed() override;

private:
    void buildShare();
    void onShare();
    void buildPlayers();
    void rankPlayers(int count);
    void buildPlayer(const NodePtr& panel, const Standing& player, int place);
    void onPhoto(const std::string& address, bool hasCome);
    void buildSkill();
    /// Gives back its words.
    std::shared_ptr<Label> buildButton(const char* name, const char* key, void (ResultsWindow::*onPress)());
    /// When the bar is full.
    void showNewLevel();
    void onLevelLanded();
    void showRank(double percent);
    void countDown();
    void sayAbove(const Label::Words& words);
    void dropIn();
    void onContinue();
    void onLeave();
    std::shared_ptr<Label> write(const NodePtr& art, const char* holder, const Label::Words& words,
                                 const TextStyle& style);

    GameModelEvent::Ended _end;
    Wishes _wishes;
    std::shared_ptr<Label> _title, _nextGame, _feedback, _rank;
    NodePtr _share;  // its tick; none when there is nothing to tell, or nobody
    double _titleAt = 0, _nextGameAt = 0;
    int _seconds = -1;
};

}  // namespace tilvora
