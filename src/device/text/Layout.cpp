#include "device/text/Layout.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>

#include "device/Fonts.h"

namespace tilvora {

namespace {

struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};

/// Texts are laid out in one size and drawn in their own. Otherwise a font would be read again, and kept, for each size
/// that a text tries until it fits.
struct Layout {
    static constexpr double SIZE = 64;

    std::unique_ptr<PangoLayout, Unref> text;
    double scale = 1;  // of what is drawn

    double fromPango(int length) const { return length * scale / PANGO_SCALE; }
    int toPango(double length) const { return static_cast<int>(std::lround(length / scale * PANGO_SCALE)); }
    void setWidth(double width) const { pango_layout_set_width(text.get(), toPango(width)); }
};

struct Face {
    const char* family;
    int weight;
};

/// Fonts disagree about how high a line is and where letters stand in it. Here all lines are alike, in shares of the
/// size, and capitals stand in their middle; so a text keeps its place in every language.
constexpr double LINE = 1.15, CAPITALS = 0.72;

/// A letter that a face lacks comes from this one, which writes Japanese in its own way when that is the language.
constexpr const char* SANS = "Noto Sans CJK KR, Noto Sans";

const Face& faceOf(const std::string& alias) {
    static const std::map<std::string, Face, std::less<>> FACES = {{Font::FIGURES, {"Tilvora Round", 800}},
                                                                   {Font::FIGURES_LIGHT, {"Tilvora Round", 600}},
                                                                   {Font::REGULAR, {"Lato", 600}},
                                                                   {Font::LABELS, {"Lato", 600}},
                                                                   {Font::BOLD, {"Lato", 800}},
                                                                   {Font::BUTTONS, {"Lato", 900}},
                                                                   {Font::NARROW, {"Yanone Kaffeesatz", 700}},
                                                                   {Font::SANS, {SANS, 700}},
                                                                   {"MyAnja", {"Kaushan Script", 400}},
                                                                   {"Roboto", {"Roboto", 400}},
                                                                   {"MyMyriadAllLang", {"Noto Sans", 700}}};
    const auto found = FACES.find(alias);
    return found == FACES.end() ? FACES.at(Font::REGULAR) : found->second;
}

PangoContext* context() {
    static PangoContext* const CONTEXT = [] {
        PangoContext* made = pango_font_map_create_context(pango_cairo_font_map_get_default());
        // Nothing is rounded to pixels, so that a text breaks at the same words on every screen.
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        pango_cairo_context_set_font_options(made, options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(made, FALSE);
        return made;
    }();
    return CONTEXT;
}

/// Whether a line must not end before that letter. Korean has blanks between its words; a Japanese word begins with
/// another script than the kana that end the one before it, or after an "o", which always ends one.
bool isInsideWord(std::string_view before, std::string_view letter) {
    const auto isKana = [](std::string_view one) { return one >= "\u3041" && one <= "\u309F"; };
    const auto isSign = [](std::string_view one) { return one.starts_with("\xE3\x80") || one.starts_with("\xEF\xBC"); };
    if (before.empty() || static_cast<unsigned char>(before.back()) <= ' ') return false;
    if (letter >= "\uAC00" && letter <= "\uD7A3") return true;
    if (letter < "\u3041" || letter > "\u9FFF" || isSign(before) || before == "\u3092") return false;
    const bool isPolite = before == "\u304A" || before == "\u3054";  // these two begin words
    return isPolite || isKana(letter) || !isKana(before);
}

void addWholeWords(std::string& text, std::string_view more) {
    constexpr size_t LETTER = 3;  // bytes, of the letters that matter here
    for (size_t at = 0; at < more.size(); ++at) {
        const std::string_view before = std::string_view(text).substr(text.size() - std::min(text.size(), LETTER));
        if (isInsideWord(before, more.substr(at, LETTER))) text += "\u2060";
        text += more[at];
    }
}

/// In bytes. No screen shows more, and the time for one endless word grows with its square.
constexpr size_t LONGEST = 10'000;

Layout layOut(const TextPlan& plan) {
    pango_context_set_language(context(), pango_language_from_string(plan.language.c_str()));
    Layout layout;
    layout.text.reset(pango_layout_new(context()));
    if (!plan.runs.empty() && plan.runs.front().size > 0) layout.scale = plan.runs.front().size / Layout::SIZE;
    PangoLayout* const made = layout.text.get();
    std::string text;
    PangoAttrList* looks = pango_attr_list_new();
    for (const TextRun& run : plan.runs) {
        const auto start = static_cast<guint>(text.size());
        if (plan.width > 0 && plan.letterSpacing == 0) {
            addWholeWords(text, run.text);
        } else {
            text += run.text;
        }
        const auto add = [&](PangoAttribute* look) {
            look->start_index = start;
            look->end_index = static_cast<guint>(text.size());
            pango_attr_list_insert(looks, look);
        };
        const Face& face = faceOf(run.font);
        add(pango_attr_family_new((std::string(face.family) + ", " + SANS).c_str()));
        add(pango_attr_weight_new(static_cast<PangoWeight>(run.isBold ? std::max(face.weight, 800) : face.weight)));
        add(pango_attr_size_new_absolute(layout.toPango(run.size)));
        add(pango_attr_line_height_new_absolute(layout.toPango(run.size * LINE)));
        add(pango_attr_font_features_new("liga=0"));  // "ti" in one piece reads badly, and a Turkish "fi" loses its dot
        const auto part = [&](int shift) { return static_cast<guint16>((run.colour >> shift & 255) * 257); };
        add(pango_attr_foreground_new(part(16), part(8), part(0)));
        if (run.isUnderlined) add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
        if (plan.letterSpacing != 0) add(pango_attr_letter_spacing_new(layout.toPango(plan.letterSpacing)));
    }
    pango_layout_set_auto_dir(made, FALSE);  // or an Arabic name would change sides
    size_t size = std::min(text.size(), LONGEST);
    while (size < text.size() && static_cast<unsigned char>(text[size]) >> 6 == 2) --size;  // whole characters
    pango_layout_set_text(made, text.data(), static_cast<int>(size));
    pango_layout_set_attributes(made, looks);
    pango_attr_list_unref(looks);
    if (plan.width > 0) {
        layout.setWidth(plan.width);
        pango_layout_set_wrap(made, plan.breaksWords ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_WORD);
    }
    pango_layout_set_spacing(made, layout.toPango(plan.lineSpacing));
    constexpr PangoAlignment ALIGNMENTS[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT};
    pango_layout_set_alignment(made, ALIGNMENTS[plan.align]);
    return layout;
}

/// How far the text has to move down for its capitals to stand in the middle of the first line; in pango's units.
double shiftOf(PangoLayout* layout) {
    PangoRectangle line;
    pango_layout_line_get_extents(pango_layout_get_line_readonly(layout, 0), nullptr, &line);
    return line.height * (1 + CAPITALS / LINE) / 2 - pango_layout_get_baseline(layout);
}

/// Whether a line ends with "30" and leaves "coins" to the next one.
bool partsNumbersFromWords(PangoLayout* layout) {
    const std::string_view text = pango_layout_get_text(layout);
    for (int line = pango_layout_get_line_count(layout) - 2; line >= 0; --line) {
        const PangoLayoutLine* one = pango_layout_get_line_readonly(layout, line);
        const auto end = static_cast<size_t>(one->start_index + one->length);
        if (end < 2 || end >= text.size() || text[end] == '\n' || text[end - 1] != ' ') continue;
        if (text[end - 2] >= '0' && text[end - 2] <= '9') return true;
    }
    return false;
}

/// A letter that no font has leaves a gap, not a box with its number.
void hideUnknown(PangoLayout* layout) {
    if (pango_layout_get_unknown_glyphs_count(layout) == 0) return;
    PangoLayoutIter* at = pango_layout_get_iter(layout);
    do {
        const PangoLayoutRun* run = pango_layout_iter_get_run(at);
        for (int i = 0; run && i < run->glyphs->num_glyphs; ++i) {
            PangoGlyph& letter = run->glyphs->glyphs[i].glyph;
            if (letter & PANGO_GLYPH_UNKNOWN_FLAG) letter = PANGO_GLYPH_EMPTY;
        }
    } while (pango_layout_iter_next_run(at));
    pango_layout_iter_free(at);
}

/// The library keeps the letters of the last 256 sizes that texts were drawn in, in a long game 20 MB. Sizes of a font
/// without letters push them out.
void forgetLetters() {
    constexpr int KEPT = 256;
    cairo_font_face_t* const face = cairo_user_font_face_create();
    cairo_font_options_t* const options = cairo_font_options_create();
    cairo_matrix_t plain;
    cairo_matrix_init_identity(&plain);
    for (int size = 1; size <= KEPT; ++size) {
        cairo_matrix_t scale;
        cairo_matrix_init_scale(&scale, size, size);
        cairo_scaled_font_destroy(cairo_scaled_font_create(face, &scale, &plain, options));
    }
    cairo_font_options_destroy(options);
    cairo_font_face_destroy(face);
}

}  // namespace

void readFontsAhead() {
    pango_cairo_font_map_get_default();
}

TextSize measure(const TextPlan& plan) {
    const Layout layout = layOut(plan);
    PangoRectangle box;
    pango_layout_get_extents(layout.text.get(), nullptr, &box);
    return {layout.fromPango(box.width), layout.fromPango(box.height), layout.fromPango(box.x),
            pango_layout_is_wrapped(layout.text.get()) != FALSE};
}

double evenWidth(const TextPlan& plan) {
    const Layout layout = layOut(plan);
    const int lines = pango_layout_get_line_count(layout.text.get());
    if (lines > 6) return plan.width;                           // a long text fills its place
    pango_layout_set_wrap(layout.text.get(), PANGO_WRAP_WORD);  // whole words: one may need more width than this
    double enough = plan.width, tooNarrow = 0.4 * enough;       // two lines need half of it, more lines more
    for (int step = 0; step < 6; ++step) {
        const double width = (enough + tooNarrow) / 2;
        layout.setWidth(width);
        PangoRectangle box;
        pango_layout_get_extents(layout.text.get(), nullptr, &box);
        const bool fits = pango_layout_get_line_count(layout.text.get()) == lines &&
                          layout.fromPango(box.width) <= width && !partsNumbersFromWords(layout.text.get());
        (fits ? enough : tooNarrow) = width;
    }
    return enough;
}

TextPicture draw(const TextPlan& plan, double density) {
    // Letters are put on whole pixels, which makes small texts uneven; so each pixel is drawn as several side by side.
    constexpr int LARGEST = 4096, FINER = 4;
    const Layout layout = layOut(plan);
    hideUnknown(layout.text.get());
    PangoRectangle ink;
    pango_layout_get_extents(layout.text.get(), &ink, nullptr);
    if (ink.width <= 0 || ink.height <= 0) return {};
    const double shift = shiftOf(layout.text.get());
    const auto pixels = [&](double units) { return units * layout.scale * density / PANGO_SCALE; };
    const double left = std::floor(pixels(ink.x)) - 1, top = std::floor(pixels(ink.y + shift)) - 1;
    const int width = std::min(LARGEST, static_cast<int>(std::ceil(pixels(ink.x + ink.width)) + 1 - left));
    const int height = std::min(LARGEST, static_cast<int>(std::ceil(pixels(ink.y + shift + ink.height)) + 1 - top));

    Bitmap fine(width * FINER, height);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(fine.pixels.data()), CAIRO_FORMAT_ARGB32, fine.width, height, fine.width * 4);
    cairo_t* pen = cairo_create(surface);
    cairo_scale(pen, FINER, 1);
    cairo_translate(pen, -left, -top);
    cairo_scale(pen, density * layout.scale, density * layout.scale);
    cairo_translate(pen, 0, shift / PANGO_SCALE);
    pango_cairo_show_layout(pen, layout.text.get());
    cairo_destroy(pen);
    cairo_surface_flush(surface);
    cairo_surface_destroy(surface);
    constexpr int MANY = 128;  // texts; forgetting takes as long as drawing eight of them
    static int drawn = 0;
    if (++drawn % MANY == 0) forgetLetters();

    TextPicture picture{Bitmap(width, height), {left, top}};
    const uint32_t* from = fine.pixels.data();
    for (uint32_t& pixel : picture.bitmap.pixels) {
        uint32_t blue = 0, green = 0, red = 0, alpha = 0;
        for (int i = 0; i < FINER; ++i, ++from) {
            blue += *from & 255;
            green += *from >> 8 & 255;
            red += *from >> 16 & 255;
            alpha += *from >> 24;
        }
        pixel = alpha / FINER << 24 | blue / FINER << 16 | green / FINER << 8 | red / FINER;
    }
    return picture;
}

}  // namespace tilvora
