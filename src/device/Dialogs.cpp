#include "device/Dialogs.h"

#include <algorithm>
#include <cmath>

#include "device/Button.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/TextField.h"

namespace tilvora {

namespace {

constexpr int CANCEL = -1;

/// Lit from above, standing on its lip.
struct Face {
    uint32_t top, bottom, lip;
};
constexpr Face SKY = {0x4C86F5, 0x1B4FC4, 0x0E2F82}, CORAL = {0xEC4A43, 0xC4242A, 0x8A1219};

Painter::Corners downwards(uint32_t top, uint32_t bottom) {
    return {Colour{top}, Colour{top}, Colour{bottom}, Colour{bottom}};
}

}  // namespace

void Dialogs::show(const std::string& title, std::vector<std::string> options, const std::string& cancel,
                   Callback<int> chosen) {
    close();
    options.resize(std::min(options.size(), MOST));
    _chosen = std::move(chosen);

    const double width = stage().width(), height = stage().height(), k = height / 1440;
    _window = std::make_shared<Node>();
    _window->setName("dialog");
    _window->add(std::make_shared<ColourBox>(Size{width, height},
                                             Colour{0x06205A, 0.55}));  // nothing below is touched meanwhile

    const double lines = static_cast<double>(options.size() + 2), gap = std::round(20 * k);
    const double lineHeight = std::round(std::min(130 * k, (height - 200 * k) / lines));
    const Size panelSize{std::round(1200 * k), lineHeight * lines + gap};
    const Size buttonSize{panelSize.width - 2 * gap, lineHeight - std::round(14 * k)};
    const auto panel = std::make_shared<Node>();
    panel->setPosition({std::round((width - panelSize.width) / 2), std::round((height - panelSize.height) / 2)});
    panel->add(std::make_shared<ColourBox>(panelSize, downwards(0x1B49A8, 0x0C2766)));
    panel->add(
        std::make_shared<BorderBox>(panelSize, std::nullopt, BorderBox::Border{std::round(5 * k), {0x8FC1FF, 0.55}}));
    _window->add(panel);

    const auto write = [&](const NodePtr& parent, const std::string& text, Point place, Size size) {
        const auto field = TextField::make({.width = size.width,
                                            .height = size.height,
                                            .font = fontFor(Font::BUTTONS),
                                            .size = lineHeight * 0.4,
                                            .align = Align::Centre,
                                            .shrinks = true},
                                           text);
        field->setPosition(place);
        parent->add(field);
    };
    write(panel, title, {2 * gap, gap / 2}, {panelSize.width - 4 * gap, lineHeight - gap / 2});
    for (int line = 0; line <= static_cast<int>(options.size()); ++line) {
        const bool isCancel = line == static_cast<int>(options.size());
        const Face& face = isCancel ? CORAL : SKY;
        const auto button = std::make_shared<Button>(Callback<>(this, &Dialogs::onChosen, isCancel ? CANCEL : line),
                                                     ButtonOptions{.pressed = {0.99, Filter().brightness(-0.1)}});
        button->setName(isCancel ? "cancel" : "option_" + std::to_string(line));
        const Size faceSize{buttonSize.width, buttonSize.height - std::round(8 * k)};
        button->add(std::make_shared<ColourBox>(buttonSize, Colour{face.lip}));
        button->add(std::make_shared<ColourBox>(faceSize, downwards(face.top, face.bottom)));
        write(button, isCancel ? cancel : options[static_cast<size_t>(line)], {gap, 0},
              {faceSize.width - 2 * gap, faceSize.height});
        button->setPosition({gap, lineHeight * (line + 1) + gap / 2});
        panel->add(button);
    }
    stage().top()->add(_window);
}

void Dialogs::close() {
    if (const NodePtr window = std::exchange(_window, nullptr)) window->destroy();
    _chosen = {};
}

void Dialogs::onChosen(int option) {
    const Callback<int> chosen = _chosen;
    close();
    if (option != CANCEL) chosen(option);
}

}  // namespace tilvora
