#include "device/text/Layout.h"

#include <pango/pangocairo.h>

#include <cmath>
#include <map>
#include <memory>

#include "device/Fonts.h"

namespace tilvora {

namespace {

struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};
using Layout = std::unique_ptr<PangoLayout, Unref>;

struct Face {
    const char* family;
    int weight;
};

/// A letter that a face lacks comes from the Korean or Japanese one, by language.
std::string familyOf(const Face& face, const std::string& language) {
    const std::string sans = language == "ja" ? "Noto Sans CJK JP" : "Noto Sans CJK KR";
    return *face.family ? std::string(face.family) + ", " + sans : sans;
}

const Face& faceOf(const std::string& alias) {
    static const std::map<std::string, Face, std::less<>> FACES = {{Font::FIGURES, {"Tilvora Round", 800}},
                                                                   {Font::FIGURES_LIGHT, {"Tilvora Round", 600}},
                                                                   {Font::REGULAR, {"Lato", 600}},
                                                                   {Font::LABELS, {"Lato", 600}},
                                                                   {Font::BOLD, {"Lato", 800}},
                                                                   {Font::BUTTONS, {"Lato", 900}},
                                                                   {Font::NARROW, {"Yanone Kaffeesatz", 700}},
                                                                   {Font::SANS, {"", 700}},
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

Layout layOut(const TextPlan& plan) {
    pango_context_set_language(context(), pango_language_from_string(plan.language.c_str()));
    Layout layout(pango_layout_new(context()));
    std::string text;
    PangoAttrList* looks = pango_attr_list_new();
    for (const TextRun& run : plan.runs) {
        const auto start = static_cast<guint>(text.size());
        text += run.text;
        const auto add = [&](PangoAttribute* look) {
            look->start_index = start;
            look->end_index = static_cast<guint>(text.size());
            pango_attr_list_insert(looks, look);
        };
        const Face& face = faceOf(run.font);
        add(pango_attr_family_new(familyOf(face, plan.language).c_str()));
        add(pango_attr_weight_new(static_cast<PangoWeight>(run.isBold ? std::max(face.weight, 800) : face.weight)));
        add(pango_attr_size_new_absolute(static_cast<int>(std::lround(run.size * PANGO_SCALE))));
        const auto part = [&](int shift) { return static_cast<guint16>((run.colour >> shift & 255) * 257); };
        add(pango_attr_foreground_new(part(16), part(8), part(0)));
        if (run.isUnderlined) add(pango_attr_underline_new(PANGO_UNDERLINE_SINGLE));
        if (plan.letterSpacing != 0)
            add(pango_attr_letter_spacing_new(static_cast<int>(plan.letterSpacing * PANGO_SCALE)));
    }
    pango_layout_set_text(layout.get(), text.data(), static_cast<int>(text.size()));
    pango_layout_set_attributes(layout.get(), looks);
    pango_attr_list_unref(looks);
    if (plan.width > 0) {
        pango_layout_set_width(layout.get(), static_cast<int>(plan.width * PANGO_SCALE));
        pango_layout_set_wrap(layout.get(), plan.breaksWords ? PANGO_WRAP_WORD_CHAR : PANGO_WRAP_WORD);
    }
    pango_layout_set_spacing(layout.get(), static_cast<int>(plan.lineSpacing * PANGO_SCALE));
    constexpr PangoAlignment ALIGNMENTS[] = {PANGO_ALIGN_LEFT, PANGO_ALIGN_CENTER, PANGO_ALIGN_RIGHT};
    pango_layout_set_alignment(layout.get(), ALIGNMENTS[plan.align]);
    return layout;
}

}  // namespace

TextSize measure(const TextPlan& plan) {
    const Layout layout = layOut(plan);
    PangoRectangle box;
    pango_layout_get_extents(layout.get(), nullptr, &box);
    return {double(box.width) / PANGO_SCALE, double(box.height) / PANGO_SCALE, double(box.x) / PANGO_SCALE};
}

TextPicture draw(const TextPlan& plan, double density) {
    constexpr int LARGEST = 4096;
    const Layout layout = layOut(plan);
    PangoRectangle ink;
    pango_layout_get_extents(layout.get(), &ink, nullptr);
    if (ink.width <= 0 || ink.height <= 0) return {};
    const auto pixels = [&](int units) { return units * density / PANGO_SCALE; };
    const double left = std::floor(pixels(ink.x)) - 1, top = std::floor(pixels(ink.y)) - 1;
    const int width = std::min(LARGEST, static_cast<int>(std::ceil(pixels(ink.x + ink.width)) + 1 - left));
    const int height = std::min(LARGEST, static_cast<int>(std::ceil(pixels(ink.y + ink.height)) + 1 - top));
    TextPicture picture{Bitmap(width, height), {left, top}};
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(picture.bitmap.pixels.data()), CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* pen = cairo_create(surface);
    cairo_translate(pen, -left, -top);
    cairo_scale(pen, density, density);
    pango_cairo_show_layout(pen, layout.get());
    cairo_destroy(pen);
    cairo_surface_flush(surface);
    cairo_surface_destroy(surface);
    for (uint32_t& pixel : picture.bitmap.pixels)  // cairo keeps blue first, textures red
        pixel = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    return picture;
}

}  // namespace tilvora
