/*
 * Lays a text out in its box when its bounds or picture are first asked for, and paints it from
 * pictures that all fields share. A change of text or style drops the layout, and the next
 * question builds it again, shrinking and evening out lines on the way. Short counters are laid
 * out letter by letter, so a new number can find its letters already measured and drawn.
 */
#include "device/TextField.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <unordered_map>

#include "base/Loose.h"
#include "device/Painter.h"
#include "device/text/Layout.h"

namespace tilvora {

namespace {

// The factor goes onto the runs after the markup is read, so a size set inside the markup shrinks
// along with the style's own. Without wrapping the width is 0, and Shown does the aligning.
TextPlan planFor(const std::string& text, const TextStyle& style, double factor) {
    TextRun plain{.text = text, .font = style.font, .size = style.size, .colour = style.colour, .isBold = style.isBold};
    TextPlan plan{.runs = style.readsMarkup ? parseMarkup(text, plain) : std::vector{plain},
                  .width = style.wraps ? style.width : 0,
                  .align = static_cast<int>(style.align),
                  .lineSpacing = style.lineSpacing * factor,
                  .letterSpacing = style.letterSpacing * factor,
                  .breaksWords = !style.shrinks,
                  .language = textLanguage()};
    for (TextRun& run : plan.runs) run.size *= factor;
    return plan;
}

/// Figures and what stands between them are put together from single letters: nothing is laid out when they change.
bool isCounter(const std::string& text, const TextStyle& style) {
    constexpr size_t LONGEST = 16;
    // Sixteen bytes, not letters: the narrow blank takes three of them. An empty text is no
    // counter, because an empty list of letters is how Shown tells that the plan is in use.
    return !text.empty() && text.size() <= LONGEST && style.letterSpacing == 0 &&
           text.find_first_not_of("0123456789:,.+-/% \u202F") == std::string::npos;
}

std::string keyOf(const TextPlan& plan, double density) {
    constexpr double STEPS = 1e6;  // what has grown to a size and what was made so large differ by rounding
    // 1.9999999 times a million rounds to 2000000 and gives 2 again, so both densities share one
    // picture.
    std::string key = toText(std::round(density * STEPS) / STEPS) + '|' + toText(plan.width) + '|' +
                      toText(plan.align) + '|' + toText(plan.lineSpacing) + '|' + toText(plan.letterSpacing) + '|' +
                      plan.language + (plan.breaksWords ? "|" : "/");
    for (const TextRun& run : plan.runs) {
        key += run.font + '|' + toText(run.size) + '|' + toText(run.colour) + (run.isBold ? "b" : "") +
               (run.isUnderlined ? "u" : "") + '|' + run.text + '\n';
    }
    return key;
}

/// The texts that were shown last, ready to be shown again.
class Pictures {
public:
    struct Picture {
        Texture texture;
        Point place;
    };

    // A hit moves to the front, a miss is drawn and put there. The reference holds until its entry
    // falls off the back.
    const Picture& get(const TextPlan& plan, double density) {
        std::string key = keyOf(plan, density);
        if (const auto known = _known.find(key); known != _known.end()) {
            _order.splice(_order.begin(), _order, known->second);
            return known->second->second;
        }
        TextPicture drawn = draw(plan, density);
        Picture picture{drawn.bitmap.isEmpty()
                            ? Texture()
                            : Texture::of(drawn.bitmap, [plan, density] { return draw(plan, density).bitmap; }),
                        drawn.place};
        _order.emplace_front(std::move(key), std::move(picture));
        // The map's key is a view of the string inside the list entry. Entries of a list stay
        // where they are, also when spliced, so view and iterator hold until the entry goes.
        _known[_order.front().first] = _order.begin();
        if (_order.size() > MOST) {
            // Out of the map first: its key looks into the string that pop_back destroys.
            _known.erase(_order.back().first);
            _order.pop_back();
        }
        return _order.front().second;
    }

private:
    static constexpr size_t MOST = 400;

    std::list<std::pair<std::string, Picture>> _order;  // the newest first
    std::unordered_map<std::string_view, std::list<std::pair<std::string, Picture>>::iterator> _known;
};

Pictures& pictures() {
    static Pictures pictures;
    return pictures;
}

/// Of one letter of a counter.
const TextSize& sizeOf(const TextPlan& letter) {
    static std::unordered_map<std::string, TextSize> known;
    std::string key = keyOf(letter, 0);
    const auto found = known.find(key);
    return found != known.end() ? found->second : known.emplace(std::move(key), measure(letter)).first->second;
}

}  // namespace

/// A text, laid out in its box.
struct TextField::Shown {
    double factor = 1;  // after shrinking
    Rect bounds;
    Point place;                                       // of the layout
    TextPlan plan;                                     // or, for a counter,
    std::vector<std::pair<double, TextPlan>> letters;  // each with its x

    Shown(const std::string& text, const TextStyle& style) {
        TextSize size = layOut(text, style);
        if (style.shrinks && !fits(size, style)) {
            double tooLarge = 1, small = 0;
            // Halves the range between a factor that fits and one that does not. If 0.6 is the
            // most that fits, it tries 0.5, 0.75, 0.625, 0.5625, 0.59375, 0.609375 and 0.6015625,
            // and small ends at 0.59375.
            for (int step = 0; step < 7 || (small == 0 && step < 12); ++step) {
                factor = (tooLarge + small) / 2;
                (fits(layOut(text, style), style) ? small : tooLarge) = factor;
            }
            // The last attempt may have been one that did not fit, so the text is laid out again
            // with the best that did, or with 0.01 at the least.
            factor = std::max(small, 0.01);
            size = layOut(text, style);
        }
        if (size.isWrapped) {
            // The block of even lines is moved as a whole: 240 wide in a box of 300, it stands at
            // 0, 30 or 60 for left, centre and right. Its size has to be measured anew.
            plan.width = evenWidth(plan);
            place.x = (style.width - plan.width) * static_cast<int>(style.align) / 2;
            size = measure(plan);
        }
        if (style.height > 0) place.y = (style.height - size.height) * static_cast<int>(style.vertical) / 2;
        // A plan with a width leaves the aligning to the layout, and left says where the text
        // begins. Counters and texts that do not wrap are moved here.
        const bool isAligned = plan.width > 0 && letters.empty();
        if (!isAligned && style.width > 0) place.x = (style.width - size.width) * static_cast<int>(style.align) / 2;
        bounds = {place.x + (isAligned ? size.left : 0), place.y, size.width, size.height};
    }

    static bool fits(const TextSize& size, const TextStyle& style) {
        constexpr double ROUNDING = 0.01;
        return (style.width <= 0 || size.width <= style.width + ROUNDING) &&
               (style.height <= 0 || size.height <= style.height + ROUNDING);
    }

    TextSize layOut(const std::string& text, const TextStyle& style) {
        // Shrinking calls this again for each factor, so the letters of the last attempt have to
        // go.
        letters.clear();
        if (!isCounter(text, style)) {
            plan = planFor(text, style, factor);
            return measure(plan);
        }
        TextStyle single = style;
        single.wraps = false;
        TextSize all;
        for (size_t at = 0, length = 0; at < text.size(); at += length) {
            length = static_cast<unsigned char>(text[at]) > 127 ? 3 : 1;  // a narrow blank, or a figure
            letters.emplace_back(all.width, planFor(text.substr(at, length), single, factor));
            const TextSize& size = sizeOf(letters.back().second);
            all.width += size.width;
            all.height = size.height;
        }
        return all;
    }
};

Size measure(const std::string& text, const TextStyle& style) {
    const Rect bounds = TextField(style, text).textBounds();
    return {bounds.width, bounds.height};
}

TextField::TextField(const TextStyle& style, std::string text) : _style(style), _text(std::move(text)) {
    setTouchable(false);
}

TextStyle TextField::styleOver(const Node& placeholder, TextStyle style, const Node& reference, double designHeight) {
    const Rect box = placeholder.boundsInParent();
    style.width = box.width;
    style.height = box.height;
    style.size *= roundToHundredths(reference.ownBounds().height / designHeight);  // its scale may be growing
    style.wraps = style.shrinks = style.readsMarkup = true;
    return style;
}

// The field must already be held by a shared_ptr, as shared_from_this needs one. The placeholder
// is hidden, not removed; without a parent the field is added nowhere.
void TextField::replace(const NodePtr& placeholder) {
    const Rect box = placeholder->boundsInParent();
    setName(placeholder->name());
    setPosition({roundUpHalves(box.x), roundUpHalves(box.y)});
    placeholder->setVisible(false);
    if (const NodePtr parent = placeholder->parent()) parent->add(shared_from_this());
}

void TextField::setText(const std::string& text) {
    if (text == _text) return;
    _text = text;
    // Dropped before the change is told, so that a box asked for meanwhile comes from the new
    // text.
    _shown.reset();
    contentChanged();
}

void TextField::setStyle(const TextStyle& style) {
    if (style == _style) return;
    _style = style;
    _shown.reset();
    contentChanged();
}

void TextField::setColour(uint32_t colour) {
    TextStyle style = _style;
    style.colour = colour;
    setStyle(style);
}

void TextField::setWidth(double width) {
    TextStyle style = _style;
    // The box is in the field's own units: 300 at a scale of 1.5 is a box of 200. A mirrored field
    // has a negative scale, and 0 cannot divide.
    style.width = scaleX() == 0 ? width : width / std::abs(scaleX());
    setStyle(style);
}

void TextField::setHeight(double height) {
    TextStyle style = _style;
    style.height = scaleY() == 0 ? height : height / std::abs(scaleY());
    setStyle(style);
}

const TextField::Shown& TextField::shown() const {
    if (!_shown) _shown = std::make_shared<Shown>(_text, _style);
    return *_shown;
}

Rect TextField::textBounds() const {
    return shown().bounds;
}

double TextField::shownSize() const {
    return _style.size * shown().factor;
}

Rect TextField::contentBox() const {
    if (_style.width > 0 && _style.height > 0) return {0, 0, _style.width, _style.height};
    const Rect text = shown().bounds;
    return {0, 0, _style.width > 0 ? _style.width : text.width, _style.height > 0 ? _style.height : text.height};
}

void TextField::paint(Painter& painter) const {
    if (_text.empty()) return;
    const Shown& text = shown();
    const double density = painter.density();
    const auto put = [&](const TextPlan& plan, Point place) {
        const Pictures::Picture& picture = pictures().get(plan, density);
        // Pictures are measured in pixels and places in units: 120 pixels at density 2 are 60
        // units wide.
        painter.image(picture.texture, {place.x + picture.place.x / density, place.y + picture.place.y / density,
                                        picture.texture.width() / density, picture.texture.height() / density});
    };
    if (text.letters.empty()) return put(text.plan, text.place);
    for (const auto& [x, letter] : text.letters) put(letter, {text.place.x + x, text.place.y});
}

}  // namespace tilvora
