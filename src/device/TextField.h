#pragma once

#include <memory>
#include <string>

#include "device/Fonts.h"
#include "device/Node.h"

namespace tilvora {

struct TextPlan;

enum class Align { Left, Centre, Right };
enum class Vertical { Top, Centre, Bottom };

struct TextStyle {
    double width = 0, height = 0;  // of the box; without a width the field is one line and grows from the left
    std::string font = Font::REGULAR;
    double size = 24;
    uint32_t colour = 0xFFFFFF;
    bool isBold = false;
    Align align = Align::Left;
    Vertical vertical = Vertical::Centre;
    bool wraps = true;
    bool shrinks = false;  // until it fits the box in both directions
    bool readsMarkup = false;
    double lineSpacing = 0, letterSpacing = 0;
    bool operator==(const TextStyle&) const = default;
};

/// The size that a text takes in this style, after shrinking.
Size measure(const std::string& text, const TextStyle& style);

/// A text in its box. Touches go through it unless told otherwise. Figures that change every second cost next to
/// nothing.
class TextField : public Node {
public:
    explicit TextField(const TextStyle& style, std::string text = "");
    static std::shared_ptr<TextField> make(const TextStyle& style, std::string text = "") {
        return std::make_shared<TextField>(style, std::move(text));
    }
    /// Takes the place of a placeholder in drawn art: its box, name and rounded place, on top of its parent. The text
    /// shrinks, wraps and reads markup. `style.size` is for a reference of `designHeight`; the font grows with it.
    static std::shared_ptr<TextField> over(const NodePtr& placeholder, const std::string& text, const TextStyle& style,
                                           const Node& reference, double designHeight) {
        auto field = make(styleOver(*placeholder, style, reference, designHeight), text);
        field->replace(placeholder);
        return field;
    }

    const std::string& text() const { return _text; }
    void setText(const std::string& text);
    const TextStyle& style() const { return _style; }
    void setStyle(const TextStyle& style);
    void setColour(uint32_t colour);
    /// Changes the box: the letters keep their size, or shrink into it.
    void setWidth(double width) override;
    void setHeight(double height) override;
    /// Where the laid-out text stands inside the box.
    Rect textBounds() const;
    /// The size that the text is shown in, after shrinking.
    double shownSize() const;

protected:
    // The two halves of `over`, for other kinds of fields.
    static TextStyle styleOver(const Node& placeholder, TextStyle style, const Node& reference, double designHeight);
    void replace(const NodePtr& placeholder);

    Rect contentBox() const override;
    void paint(Painter& painter) const override;

private:
    struct Shown;
    const Shown& shown() const;

    TextStyle _style;
    std::string _text;
    mutable std::shared_ptr<const Shown> _shown;  // laid out when first asked for
};

}  // namespace tilvora
