#pragma once

#include <string>
#include <vector>

#include "game/inbox/Answer.h"
#include "game/inbox/Mission.h"

namespace tilvora {

/// A mission as a row shows it.
struct MissionLook {
    std::string name;                // of its button
    std::vector<std::string> rooms;  // whose signs it bears
    Label::Words words;
    Mission::State state = Mission::State::STATE_FIRST;
    int percent = 0;
    double end = 0;      // when its time is over, on the game's clock; 0 when it is
    bool isOdd = false;  // each second one has another ground
    Answer answer = Answer::None;
    Callback<> press;
    bool operator==(const MissionLook&) const = default;
};

class MissionRow final : public RowOf<MissionLook> {
public:
    using RowOf::RowOf;
    double share() const override { return 1.6; }

protected:
    void init() override;

private:
    /// Each answers where the words can begin or have to end.
    double addSigns();
    double addTimer();
    double addControl();
    double sizeFor(double width) const;
};

}  // namespace tilvora
