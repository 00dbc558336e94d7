#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A line that slides in from the left edge, stays some seconds and goes by itself.
///
///     Toast::show("note", {"UI_PoolLastTile"}, GameManager::i().windowsHolder);
class Toast final : public Node {
public:
    static constexpr double SECONDS = 5;

    enum class Twice { No, Yes };
    /// One with these words that still shows over the place stays its whole time anew, and the new one is dropped,
    /// unless there may be two. Answers whether the new one comes.
    static bool show(const std::string& name, const Label::Words& words, const NodePtr& place, Twice twice = Twice::No,
                     double seconds = SECONDS);
    static bool isAnyOver(const NodePtr& place) { return !over(place).empty(); }
    /// For words that are in the way, or about something that is over: quick readers have had half of their time.
    static void endEarly(const Label::Words& words, const NodePtr& place);

    Toast(const std::string& name, Label::Words words, double seconds);

protected:
    void onStage() override { _art.prepare(); }

private:
    /// In that place, or risen above the windows over it.
    static std::vector<std::shared_ptr<Toast>> over(NodePtr place);

    void drawArt();
    void onArt(bool isReady);
    double highestPlace() const;
    /// The first free place from y downwards, below lines that are still read.
    double freePlace(double y, double height) const;
    /// Slides in from wherever it is, and stays its time from now on.
    void come();
    void onPopups();
    /// Windows that open later neither cover the words nor have their titles covered. When they close, the words leave
    /// what is up there again.
    void followWindows();
    void leaveIn(double seconds);
    void leave();

    Label::Words _words;
    double _seconds;
    double _cameAt;              // by the clock
    double _shown = 0;           // of its width: only the end with the words
    std::optional<double> _top;  // where it is, or where it moves to; none before it is drawn
    double _highest = 0;         // the highest place when that was chosen
    ArtPiece _art{"a toast", this, &Toast::drawArt, &Toast::onArt};
};

}  // namespace tilvora
