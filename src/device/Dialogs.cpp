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

/// One line of the dialog; it knows its number.
struct Answer : Node {
    Answer(Dialogs* itsDialogs, int itsOption) : dialogs(itsDialogs), option(itsOption) {}
    void press() { dialogs->onChosen(option); }
    Dialogs* dialogs;
    int option;
};

}  // namespace

void Dialogs::show(const std::string& title, std::vector<std::string> options, const std::string& cancel,
                   std::weak_ptr<const void> life, std::function<void(int)> chosen) {
    close();
    options.resize(std::min(options.size(), MOST));
    _life = std::move(life);
    _chosen = std::move(chosen);

    const double width = stage().width(), height = stage().height(), k = height / 1440;
    _window = std::make_shared<Node>();
    _window->setName("dialog");
    _window->add(
        std::make_shared<Pad>(Size{width, height}, Colour{0x06205A, 0.55}));  // nothing below is touched meanwhile

    const double lineHeight = std::min(130 * k, (height - 260 * k) / static_cast<double>(options.size() + 2)),
                 lineWidth = 1200 * k;
    const double all = lineHeight * static_cast<double>(options.size() + 2);
    const auto panel = std::make_shared<Node>();
    panel->setPosition({std::round((width - lineWidth) / 2), std::round((height - all) / 2)});
    panel->add(std::make_shared<Frame>(Size{lineWidth, all}, Colour{0x1B49A8}, Frame::Border{5 * k, {0x8FC1FF, 0.55}}));
    _window->add(panel);

    const auto write = [&](const NodePtr& parent, const std::string& text, double y, double size) {
        const auto field = TextField::make({.width = lineWidth - 80 * k,
                                            .height = lineHeight,
                                            .font = fontFor(Font::BUTTONS),
                                            .size = size,
                                            .align = Align::Centre,
                                            .shrinks = true},
                                           text);
        field->setPosition({40 * k, y});
        parent->add(field);
    };
    write(panel, title, 0, lineHeight * 0.42);
    for (int line = 0; line <= static_cast<int>(options.size()); ++line) {
        const bool isCancel = line == static_cast<int>(options.size());
        const auto answer = std::make_shared<Answer>(this, isCancel ? CANCEL : line);
        const auto button = std::make_shared<Button>(answer.get(), &Answer::press,
                                                     ButtonOptions{.pressedScale = 0.99, .darkening = 0.1});
        button->setName(isCancel ? "cancel" : "option_" + std::to_string(line));
        button->add(std::make_shared<Pad>(Size{lineWidth - 40 * k, lineHeight - 12 * k},
                                          Colour{isCancel ? 0xC4242Au : 0x2A62CCu}));
        write(button, isCancel ? cancel : options[static_cast<size_t>(line)], -6 * k, lineHeight * 0.36);
        button->setPosition({20 * k, lineHeight * (line + 1)});
        answer->add(button);
        panel->add(answer);
    }
    stage().top()->add(_window);
}

void Dialogs::close() {
    if (const NodePtr window = std::exchange(_window, nullptr)) window->destroy();
    _chosen = nullptr;
}

void Dialogs::onChosen(int option) {
    const auto chosen = std::move(_chosen);
    const std::weak_ptr<const void> life = _life;
    close();
    if (option != CANCEL && chosen && !life.expired()) chosen(option);
}

}  // namespace tilvora
