#pragma once

#include <string>

#include "device/Button.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A drawn button with words on its face. They shrink until they fit.
///
///     auto collect = std::make_shared<WordButton>(art.make("button"), Label::Words{"UI_Collect"},
///                                                 WordButton::Face{.size = 42 * k}, Callback<>(this,
///                                                 &Gift::onCollect));
class WordButton final : public Button {
public:
    struct Face {
        double size = 42;
        std::string font = Font::BUTTONS;
        uint32_t colour = 0xFFFFFF;
        Align align = Align::Centre;
        double from = 0.06, to = 0.94;  // of its width: the rest belongs to a sign that is drawn there
        bool operator==(const Face&) const = default;
    };

    WordButton(const NodePtr& ground, Label::Words words, const Face& face, Callback<> press);

    const std::shared_ptr<Label>& label() const { return _label; }

private:
    std::shared_ptr<Label> _label;
};

}  // namespace tilvora
