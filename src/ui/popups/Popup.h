#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/pieces/ArtPiece.h"

namespace tilvora {

struct PopupLook {
    enum Unseen { Wait, Leave };

    double height = 0.8;               // of the stage's, for the first symbol; less on a stage that is not as wide
    double width = 0;                  // of the stage's, in place of the height
    double darkness = 0.9;             // of the layer behind it
    std::optional<bool> stopsTouches;  // of what lies below; unless told, when it is darkened
    Unseen unseen = Wait;              // when its art gets ready in the background
    bool hasGlow = false;              // around it, which may end outside the stage

    bool isModal() const { return stopsTouches.value_or(darkness > 0); }
};

/// A window over the screen. It lives once through: added to a holder, its art drawn, centred on the stage over the one
/// darkening layer, opened, closed.
///
///     class BeSocial : public Popup {
///     public:
///         BeSocial() : Popup("beSocialWindow", {{"obj_Popup_Be_Social", "window"}}, {.height = 0.8}) {}
///
///     protected:
///         void build() override {
///             Label::over(art()->child("titleLabelHolder"), {"UI_Social_Title"}, {.size = 90}, *art(), 1260);
///         }
///     };
///     openPopups().open(std::make_shared<BeSocial>());
class Popup : public Node {
public:
    /// The first symbol of the table is the window; the others have its scale.
    Popup(const std::string& name, std::vector<ArtPiece::Row> table, const PopupLook& look);

    /// The one way out, whoever asks and however often. `onClosed` and `whenClosed` are called within it; what is seen
    /// leaves a moment later. A popup whose holder goes is closed too.
    void close();
    bool isClosed() const { return _isClosed; }
    /// Its art is there and it was built.
    bool isBuilt() const { return _art != nullptr; }
    void whenClosed(Callback<> call) { _whenClosed = std::move(call); }
    const PopupLook& look() const { return _look; }

protected:
    friend class OpenPopups;

    /// For symbols that need more than a scale; calls this one first.
    virtual void drawArt(ArtPiece& art);
    /// Called once, while the player looks. All that belongs to the window goes into `art()`.
    virtual void build() = 0;
    /// Its art can't be drawn: it closes without having been seen.
    virtual void onNoArt() {}
    /// Called once. Delayed calls, tweens and listeners of the popup end by themselves.
    virtual void onClosed() {}

    /// The window, with its own origin; it moves as one when the popup opens.
    const NodePtr& art() const { return _art; }
    /// A copy of another symbol of the table.
    NodePtr make(const std::string& alias, const std::vector<std::string>& parts = {}) {
        return _piece.make(alias, parts);
    }

    /// The player has asked for it, though it comes a while after their touch: it takes the next one at once.
    void setAwaited() { _isAwaited = true; }

    void onStage() override;
    void onDestroyed() override;

private:
    void onDraw() { drawArt(_piece); }
    void onArt(bool isReady);
    bool isFramedAs(const Popup& other) const;
    void end();

    std::vector<ArtPiece::Row> _table;
    PopupLook _look;
    ArtPiece _piece;
    NodePtr _art;
    Callback<> _whenClosed;
    bool _isAwaited = false;  // by the player, whose own touch opened it
    bool _isClosed = false;
};

}  // namespace tilvora
