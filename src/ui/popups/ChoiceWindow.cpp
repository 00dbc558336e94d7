/*
 * Turns a question into a list window whose rows are made of answer buttons. rows() numbers the
 * options, adds the cancel answer and cuts them into rows of one or two; AnswersRow draws such a
 * row. A press hands the answer's number to Dialogs::onChosen, and the closing of the window is
 * told to Dialogs as well.
 */
#include "ui/popups/ChoiceWindow.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "device/Button.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

constexpr size_t ROWS = 6;  // more answers stand side by side, two in each

/// The height of each, so that all are seen at once; "Cancel" is one more answer.
double rowFor(const Dialogs::Question& question) {
    // The 1 added makes room for the cancel answer, also when the halving drops a rest: 12 options
    // give 13 answers in 7 rows, 13 give 14 in 7. Short questions keep the height of a sixth, so
    // their rows don't grow.
    return 1.0 / static_cast<double>(std::max(ROWS, question.options.size() / 2 + 1));
}

struct Answer {
    std::string name, words;
    uint32_t colour = 0xFFFFFF;
    // Stays as it is for the cancel answer; options get their index.
    int number = Dialogs::CANCEL;
    bool operator==(const Answer&) const = default;
};

/// Answers side by side.
class AnswersRow final : public RowOf<std::vector<Answer>> {
public:
    using RowOf::RowOf;

protected:
    void init() override {
        // The width is shared by the answers of this row alone, so a last row with a single answer
        // has a button across the whole row.
        const double u = art()->unit(), width = std::floor(rowWidth() / static_cast<double>(data().size()));
        for (size_t i = 0; i < data().size(); ++i) {
            const Answer& answer = data()[i];
            const ButtonOptions lit{.pressed = {.scale = 1, .filter = Filter().brightness(0.1)}};
            const Callback<> press(&dialogs(), &Dialogs::onChosen, answer.number);
            const auto button = std::make_shared<Button>(press, lit);
            button->setName(answer.name);
            button->add(std::make_shared<ColourBox>(Size{width, rowHeight()}, Colour{0x193340}));
            put(Label::make({.width = width - 93 * u,
                             .height = 0.9 * rowHeight(),
                             .font = Font::FIGURES,
                             .size = 72 * u,
                             .colour = answer.colour,
                             .shrinks = true},
                            quoted(answer.words)),
                *button, {.left = 61 * u, .middle = rowHeight() / 2});
            put(button, *this, {.left = static_cast<double>(i) * width, .top = 0});
        }
        // The dividing line belongs to the bottom of each row but the last.
        if (index() + 1 == static_cast<int>(list()->rows().size())) return;
        put(std::make_shared<ColourBox>(Size{rowWidth() - 93 * u, std::round(3 * u)}, Colour{0x2D5B72}), *this,
            {.left = 61 * u, .bottom = rowHeight()});
    }
};

}  // namespace

// The base is built before _question, so title and row height are read before the question is
// moved away.
ChoiceWindow::ChoiceWindow(Dialogs::Question question)
    : ListWindow("dialog", question.title, {}, {.row = rowFor(question)}), _question(std::move(question)) {}

NodePtr ChoiceWindow::show(const Dialogs::Question& question) {
    const auto window = std::make_shared<ChoiceWindow>(question);
    openPopups().open(window);
    return window;
}

std::vector<RowPtr> ChoiceWindow::rows() {
    std::vector<Answer> answers;
    for (const std::string& words : _question.options) {
        // The count so far is the option's index in the question, which is what `current` is
        // compared with and what a press reports.
        const int number = static_cast<int>(answers.size());
        answers.push_back({.name = "option_" + std::to_string(number),
                           .words = words,
                           .colour = number == _question.current ? 0xFFA300U : 0xFFFFFFU,
                           .number = number});
    }
    answers.push_back({.name = "cancel", .words = _question.cancel, .colour = 0x90BED5});
    const size_t beside = answers.size() > ROWS ? 2 : 1;
    std::vector<RowPtr> all;
    for (size_t i = 0; i < answers.size(); i += beside) {
        // With 7 answers the rows hold 2, 2, 2 and 1; the smaller count keeps the last range
        // within the vector.
        const auto from = answers.begin() + static_cast<std::ptrdiff_t>(i);
        const auto count = static_cast<std::ptrdiff_t>(std::min(beside, answers.size() - i));
        all.push_back(std::make_shared<AnswersRow>(std::vector<Answer>(from, from + count)));
    }
    return all;
}

}  // namespace tilvora
