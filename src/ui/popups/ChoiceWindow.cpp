#include "ui/popups/ChoiceWindow.h"

#include "device/Stage.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {
constexpr double ROW = 1.0 / (Dialogs::MOST + 1);  // all are seen at once
}  // namespace

ChoiceWindow::ChoiceWindow(Dialogs::Question question)
    : ListWindow("dialog", question.title, {}, {.row = ROW}), _question(std::move(question)) {}

NodePtr ChoiceWindow::show(const Dialogs::Question& question) {
    const auto window = std::make_shared<ChoiceWindow>(question);
    openPopups().open(window, stage().top());
    return window;
}

std::vector<RowPtr> ChoiceWindow::rows() {
    std::vector<RowPtr> all;
    const auto add = [&](const std::string& name, const std::string& words, uint32_t colour, int answer) {
        all.push_back(wordsRow({.name = name,
                                .words = quoted(words),
                                .colour = colour,
                                .press = {&dialogs(), &Dialogs::onChosen, answer}}));
    };
    for (int i = 0; i < static_cast<int>(_question.options.size()); ++i)
        add("option_" + std::to_string(i), _question.options[static_cast<size_t>(i)], 0xFFFFFF, i);
    add("cancel", _question.cancel, 0x90BED5, Dialogs::CANCEL);
    return all;
}

}  // namespace tilvora
