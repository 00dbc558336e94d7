#pragma once

#include "ui/popups/Popup.h"

namespace tilvora {

/// A popup that comes by itself at home, before the daily bonus and the inbox. Home hears once that it is there and
/// once that it has gone, whatever becomes of it, and goes on.
class HomeOffer : public Popup {
public:
    using Popup::Popup;

protected:
    /// A derived one calls it when all is built.
    void build() override { report(); }
    void onClosed() override;

private:
    void report();

    bool _isReported = false;
};

}  // namespace tilvora
