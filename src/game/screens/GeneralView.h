#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/general/GeneralViewEvent.h"

namespace tilvora {

/// The interface's end of the general bus: it carries out what the general model asks, whatever screen is shown, and
/// sends what the player wants. Every screen and window speaks through it.
class GeneralView : public Owner, public EventSource, public Single<GeneralView> {
public:
    GeneralView();

    /// To a screen or a room. Before a room is entered, the game screen's art is made.
    void navigatorClicked(const std::string& action, int param = 0);
    void sendAnalytics(const std::string& label);

private:
    void prepareGame(GeneralViewEvent::Navigation& request);
};

inline GeneralView& generalView() {
    return GeneralView::instance();
}

}  // namespace tilvora
