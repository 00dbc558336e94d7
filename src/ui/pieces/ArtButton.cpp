#include "ui/pieces/ArtButton.h"

#include "device/Shapes.h"

namespace tilvora {

std::shared_ptr<Button> makeButton(const NodePtr& part, Callback<> press, const ButtonOptions& options) {
    auto button = std::make_shared<Button>(std::move(press), options);
    const NodePtr parent = part ? part->parent() : nullptr;
    if (!parent) return button;
    button->setName(part->name());
    button->setPosition({part->x(), part->y()});
    button->setVisible(part->isVisible());
    parent->add(button, part->index());
    button->add(part);
    part->setPosition({});
    part->setVisible(true);
    return button;
}

std::shared_ptr<Button> makeTouchArea(Size size, Callback<> press, const ButtonOptions& options) {
    auto button = std::make_shared<Button>(std::move(press), options);
    button->add(std::make_shared<ColourBox>(size, Colour{0, 0}));
    return button;
}

}  // namespace tilvora
