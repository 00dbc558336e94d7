#include "ui/list/Rows.h"

#include "device/Shapes.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/Tick.h"
#include "ui/pieces/WordButton.h"

namespace tilvora {

namespace {

constexpr uint32_t CHOSEN = 0xFFA300, NOT_CHOSEN = 0x6FA3C4, QUIET = 0x90BED5;

struct Title {
    std::string key;
    double height = 0.5;
    bool operator==(const Title&) const = default;
};

class TitleRow final : public RowOf<Title> {
public:
    using RowOf::RowOf;
    double share() const override { return data().height; }

protected:
    void init() override {
        const double u = art()->unit();
        add(std::make_shared<ColourBox>(Size{rowWidth(), rowHeight()}, Colour{0x12252E}));
        put(Label::make({.width = rowWidth() - 38 * u,
                         .height = rowHeight(),
                         .font = Font::FIGURES,
                         .size = 72 * u,
                         .colour = 0xA48665,
                         .shrinks = true},
                        {data().key}),
            *this, {.left = 19 * u, .middle = rowHeight() / 2});
    }
};

// --- Controls

struct Nothing {
    bool operator==(const Nothing&) const = default;
    NodePtr make(RowArt&) const { return nullptr; }
};

struct ShownValue {
    std::string text;
    bool operator==(const ShownValue&) const = default;
    NodePtr make(RowArt& art) const {
        return TextField::make({.font = Font::FIGURES, .size = 90 * art.unit(), .colour = CHOSEN}, text);
    }
};

struct TickBox {
    bool isOn = false;
    Callback<> press;
    bool operator==(const TickBox&) const = default;
    NodePtr make(RowArt& art) const { return std::make_shared<Tick>(art.piece("tick"), isOn, press); }
};

struct Choices {
    std::vector<Choice> all;
    bool operator==(const Choices&) const = default;
    NodePtr make(RowArt& art) const {
        const auto group = std::make_shared<Node>();
        std::vector<NodePtr> boxes;
        std::vector<std::shared_ptr<Label>> labels;
        for (const Choice& each : all) {
            const NodePtr ground = art.piece("box");
            ground->child(each.isChosen ? "other" : "chosen")->setVisible(false);
            if (!each.isChosen) ground->setFilter(Filter().saturation(-0.5).contrast(-0.5).brightness(-0.2));
            const auto box =
                std::make_shared<WordButton>(ground, each.words,
                                             WordButton::Face{.size = 68 * art.unit(),
                                                              .font = Font::FIGURES,
                                                              .colour = each.isChosen ? CHOSEN : NOT_CHOSEN,
                                                              .from = 0.1,
                                                              .to = 0.9},
                                             each.press);
            box->setName(each.name);
            group->add(box);
            boxes.push_back(box);
            labels.push_back(box->label());
        }
        writeAlike(labels);
        lineUp(boxes, 14 * art.unit());
        return group;
    }
};

struct FaceButton {
    std::string piece;
    Label::Words words;
    WordButton::Face face;  // its size in the design
    Callback<> press;
    bool operator==(const FaceButton&) const = default;
    NodePtr make(RowArt& art) const {
        WordButton::Face scaled = face;
        scaled.size *= art.unit();
        return std::make_shared<WordButton>(art.piece(piece), words, scaled, press);
    }
};

struct Star {
    int skill = 0;
    bool operator==(const Star&) const = default;
    NodePtr make(RowArt& art) const {
        const NodePtr star = art.piece("skill");
        TextField::over(star->child("skillLabelHolder"), std::to_string(skill),
                        {.font = Font::FIGURES, .size = 45, .colour = 0x9E0B0F, .align = Align::Centre}, *star, 82);
        return star;
    }
};

}  // namespace

RowPtr titleRow(const std::string& key, double height) {
    return std::make_shared<TitleRow>(Title{key, height});
}

RowPtr wordsRow(RowWords words) {
    return genericRow(std::move(words), Nothing{});
}

RowPtr valueRow(RowWords words, const std::string& value) {
    return genericRow(std::move(words), ShownValue{value});
}

RowPtr tickRow(RowWords words, bool isOn, Callback<> press) {
    words.press = press;
    return genericRow(std::move(words), TickBox{isOn, std::move(press)});
}

RowPtr choiceRow(RowWords words, std::vector<Choice> choices) {
    return genericRow(std::move(words), Choices{std::move(choices)});
}

RowPtr dropDownRow(RowWords words, Label::Words chosen, Callback<> open) {
    return genericRow(std::move(words),
                      FaceButton{"dropDown",
                                 std::move(chosen),
                                 {.size = 68, .font = Font::FIGURES, .colour = CHOSEN, .from = 0.03, .to = 0.82},
                                 std::move(open)});
}

RowPtr buttonRow(RowWords words, Label::Words onButton, Callback<> press) {
    return genericRow(std::move(words),
                      FaceButton{"button", std::move(onButton), {.size = 42, .colour = QUIET}, std::move(press)});
}

RowPtr connectRow(RowWords words, Label::Words onButton, Callback<> press) {
    return genericRow(
        std::move(words),
        FaceButton{"connect", std::move(onButton), {.size = 42, .align = Align::Left, .from = 0.28}, std::move(press)});
}

RowPtr skillRow(RowWords words, int skill) {
    return genericRow(std::move(words), Star{skill});
}

RowWords playerWords(const std::string& name, const std::string& displayName, const std::string& avatarURL) {
    return {.name = name, .words = quoted(displayName), .colour = CHOSEN, .avatar = avatarURL};
}

}  // namespace tilvora
