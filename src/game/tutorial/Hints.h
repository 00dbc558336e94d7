#pragma once

#include <map>
#include <memory>
#include <optional>

#include "device/Touch.h"
#include "game/table/Rack.h"
#include "game/tutorial/HintView.h"
#include "logic/rules/NextStep.h"

namespace tilvora {

/// Shows a beginner the next step, and any player how to end a turn that is nearly over. Whatever the player touches
/// ends a hint; whoever closes several without doing what they say gets no more of them.
class Hints : public Owner {
public:
    explicit Hints(Rack& rack);

private:
    void onGameStart();
    void onDrawn();
    void onCelebrated(Rack::Celebrated& celebrated);
    void onTurnNearlyOver();
    void onButtons(TurnButtons& buttons);
    void onTableSize();
    void putOff();
    void onTouch(const Touch& touch);
    void onUnderstood();
    /// The player has closed it without doing what it says.
    void refuse(const std::string& label);

    void showNext();
    /// The player is busy with something else, or the game plays by itself.
    bool mustWait() const;
    /// How often the step was shown in this game; both ways to sort count together.
    int& timesShown(NextStep step);
    /// Which of its texts goes with the step this time; none: only the arrow.
    std::optional<int> wordsFor(NextStep step);
    void show(NextStep step, std::optional<int> words = {});
    void hide();
    void end();
    void markSets();

    Rack& _rack;
    std::shared_ptr<HintView> _view;
    NextStep _step = NextStep::None;  // that is shown
    std::optional<int> _words;
    std::map<NextStep, int> _shown;  // how often in this game
    TurnButtons::Main _main = TurnButtons::Idle;
    int _refusals = 0;
};

}  // namespace tilvora
