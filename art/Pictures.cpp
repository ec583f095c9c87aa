#include "art/Pictures.h"

#include "base/Files.h"
#include "base/Text.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <librsvg/rsvg.h>
#include <mutex>
#include <pugixml.hpp>
#include <set>
#include <sstream>

namespace {
constexpr const char* COLOUR_FONT = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf";
/// The font's glyphs have this many pixels; half as many points.
constexpr int GLYPH_WIDTH = 136, GLYPH_HEIGHT = 128;

/// The colour font. One thread at a time may use it.
struct ColourFont {
    std::mutex mutex;
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    ColourFont() {
        if (FT_Init_FreeType(&library) || FT_New_Face(library, COLOUR_FONT, 0, &face)
            || FT_Select_Size(face, 0))
            throw std::runtime_error(text("cannot read ", COLOUR_FONT));
    }
    static ColourFont& get() {
        static ColourFont font;
        return font;
    }
    bool has(char32_t code) { return FT_Get_Char_Index(face, code) != 0; }
};

Surface drawGlyph(char32_t code) {
    ColourFont& font = ColourFont::get();
    std::lock_guard lock(font.mutex);
    if (FT_Load_Char(font.face, code, FT_LOAD_COLOR)) throw std::runtime_error("cannot load a glyph");
    const FT_Bitmap& bitmap = font.face->glyph->bitmap;
    const Surface surface = makeSurface(GLYPH_WIDTH, GLYPH_HEIGHT);
    uint8_t* pixels = cairo_image_surface_get_data(surface.get());
    const int pitch = cairo_image_surface_get_stride(surface.get());
    for (int y = 0; y < std::min(int(bitmap.rows), GLYPH_HEIGHT); ++y)
        std::copy_n(bitmap.buffer + y * bitmap.pitch, std::min(int(bitmap.width), GLYPH_WIDTH) * 4,
                    pixels + y * pitch);
    cairo_surface_mark_dirty(surface.get());
    return surface;
}

/// A glyph that was enlarged has a soft and bumpy edge; this makes it smooth and sharp.
void sharpenEdges(const Surface& surface) {
    constexpr int NEAR = 3;
    cairo_surface_flush(surface.get());
    uint8_t* pixels = cairo_image_surface_get_data(surface.get());
    const int pitch = cairo_image_surface_get_stride(surface.get());
    const int width = cairo_image_surface_get_width(surface.get());
    const int height = cairo_image_surface_get_height(surface.get());
    // Opacity, averaged first along the rows, then along the columns.
    std::vector<int> rows(size_t(width * height)), both = rows;
    const auto average = [&](std::vector<int>& to, const auto& from, int dx, int dy) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                int sum = 0;
                for (int i = -NEAR; i <= NEAR; ++i)
                    if (const int u = x + i * dx, v = y + i * dy; u >= 0 && u < width && v >= 0 && v < height)
                        sum += from(u, v);
                to[size_t(y * width + x)] = sum / (2 * NEAR + 1);
            }
    };
    average(
        rows, [&](int x, int y) { return pixels[y * pitch + x * 4 + 3]; }, 1, 0);
    average(
        both, [&](int x, int y) { return rows[size_t(y * width + x)]; }, 0, 1);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = pixels + y * pitch + x * 4;
            const int old = pixel[3];
            const int alpha = std::min(old, std::clamp(4 * both[size_t(y * width + x)] - 300, 0, 255));
            for (int i = 0; i < 4 && old > 0; ++i) pixel[i] = uint8_t(pixel[i] * alpha / old);
        }
    cairo_surface_mark_dirty(surface.get());
}

std::string base64(std::string_view bytes) {
    constexpr const char* DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t three = 0;
        for (size_t k = 0; k < 3; ++k)
            three = three << 8 | (i + k < bytes.size() ? uint8_t(bytes[i + k]) : 0);
        for (size_t k = 0; k < 4; ++k) out += i + k > bytes.size() ? '=' : DIGITS[three >> (18 - 6 * k) & 63];
    }
    return out;
}

/// A glyph as the address of an image. Many pictures show the same ones, so they are kept.
const std::string& imageOf(const Drawing& glyph) {
    static std::mutex mutex;
    static std::map<std::string, std::string> known;
    std::lock_guard lock(mutex);
    std::string& image = known[glyph.content()];
    if (image.empty()) image = "data:image/png;base64," + base64(encodePng(draw(glyph, 2)));
    return image;
}

/// Puts the pictures of glyphs where the file names their characters.
std::string withGlyphs(const std::string& svg) {
    const bool outlined = svg.find("glyphs=\"outlined\"") != svg.npos;
    std::string out;
    size_t done = 0;
    for (size_t at = 0; (at = svg.find("href=\"", at)) != svg.npos;) {
        at += 6;
        auto glyph = glyphDrawing(std::string_view(svg).substr(at));
        if (!glyph) continue;
        if (outlined) {
            const size_t width = svg.find(" width=\"", at), end = svg.find('>', at);
            glyph->outlineGlyph(width < end ? std::strtof(&svg[width + 8], nullptr) : 0);
        }
        out.append(svg, done, at - done);
        out += imageOf(*glyph);
        done = svg.find('"', at);
    }
    return out.append(svg, done);
}

/// Brings in what a file shows of its neighbours: <use xlink:href="goal.svg#princess"/>. False if nothing.
bool bringIn(pugi::xml_document& document, const std::filesystem::path& folder) {
    std::set<std::string> files;
    for (const auto& found : document.select_nodes("//use")) {
        pugi::xml_attribute link = found.node().attribute("xlink:href");
        const std::string target = link.value(), file = target.substr(0, target.find('#'));
        if (file.empty()) continue;
        link.set_value(target.substr(file.size()).c_str());
        if (!files.insert(file).second) continue;
        pugi::xml_document other;
        if (!other.load_file((folder / file).c_str())) throw std::runtime_error("cannot read " + file);
        pugi::xml_node place = document.document_element().prepend_child("defs");
        for (const pugi::xml_node& each : other.document_element().children()) {
            pugi::xml_node copy = place.append_copy(each);
            for (const char* inItsFile : {"x", "y"}) copy.remove_attribute(inItsFile);
        }
    }
    return !files.empty();
}

struct SvgHandle {
    std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle{nullptr, g_object_unref};
    explicit SvgHandle(const std::string& svg) {
        GError* error = nullptr;
        handle.reset(
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
        if (!handle) throw std::runtime_error(text("broken SVG: ", error->message));
    }
};
}

Surface makeSurface(int width, int height) {
    return {cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy};
}

Pen penFor(const Surface& surface) { return {cairo_create(surface.get()), cairo_destroy}; }

std::string encodePng(const Surface& surface) {
    std::string bytes;
    const auto write = [](void* out, const unsigned char* data, unsigned length) {
        static_cast<std::string*>(out)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
    };
    if (cairo_surface_write_to_png_stream(surface.get(), write, &bytes) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot write a PNG");
    return bytes;
}

std::string Drawing::content() const {
    return text(width, " ", height, " ", line, " ", glyph ? text("glyph ", int(glyph)) : text(id, " ", *svg));
}

void Drawing::outline(float lineWidth) {
    line = lineWidth;
    width += 2 * line, height += 2 * line;
}

void Drawing::outlineGlyph(float shown) {
    // Large ones are drawn at twice the size of the font, so that at least their lines are sharp.
    const float times = shown > 70 ? 2 : 1;
    width *= times, height *= times;
    outline(2 * times);
    frame.insert(0, times > 1 ? "large_" : "line_");
}

std::vector<Drawing> readDrawings(const std::filesystem::path& file) {
    const std::string source = readFile(file).value_or("");
    pugi::xml_document document;
    const auto result = document.load_buffer(source.data(), source.size());
    if (!result)
        throw std::runtime_error(
            text(file.string(), ":", lineAt(source, size_t(result.offset)), ": ", result.description()));

    std::ostringstream whole;
    if (bringIn(document, file.parent_path())) document.save(whole, "", pugi::format_raw);
    const auto svg = std::make_shared<const std::string>(whole.view().empty() ? source : whole.str());
    std::vector<Drawing> all;
    const auto add = [&](const pugi::xml_node& node, const std::string& id) {
        Drawing& drawing = all.emplace_back();
        drawing.frame = (id.empty() ? file.stem().string() : id) + ".png";
        drawing.width = node.attribute("width").as_float(),
        drawing.height = node.attribute("height").as_float();
        drawing.x = node.attribute("x").as_float(), drawing.y = node.attribute("y").as_float();
        drawing.svg = svg;
        drawing.id = id;
        drawing.joined = document.document_element().attribute("joined").as_bool();
        if (drawing.width <= 0 || drawing.height <= 0)
            throw std::runtime_error(text(file.string(), ": no width or height: ", drawing.frame));
    };
    for (const pugi::xml_node& child : document.first_child().children("svg"))
        if (const std::string id = child.attribute("id").value(); !id.empty()) add(child, id);
    if (all.empty()) add(document.first_child(), "");
    return all;
}

std::optional<Drawing> glyphDrawing(std::string_view characters) {
    if (characters.empty() || uint8_t(characters[0]) < 0x80) return {};
    const std::string_view first = characters.substr(0, characterLength(characters, 0));
    Drawing drawing;
    drawing.glyph = decodeUtf8(first)[0];
    if (!ColourFont::get().has(drawing.glyph)) throw std::runtime_error(text("no colour glyph ", first));
    char name[16];
    std::snprintf(name, sizeof name, "u%x.png", unsigned(drawing.glyph));
    drawing.frame = name;
    drawing.width = GLYPH_WIDTH / 2.f, drawing.height = GLYPH_HEIGHT / 2.f;
    return drawing;
}

Surface draw(const Drawing& drawing, float density) {
    const Surface surface =
        makeSurface(int(std::ceil(drawing.width * density)), int(std::ceil(drawing.height * density)));
    const Pen pen = penFor(surface);
    if (drawing.line > 0) {
        Drawing plain = drawing;
        plain.line = 0;
        plain.width -= 2 * drawing.line, plain.height -= 2 * drawing.line;
        const Surface inside = draw(plain, density);
        const double line = drawing.line * density;
        cairo_set_source_rgb(pen.get(), 0.227, 0.141, 0.078);
        for (double angle = 0; angle < 2 * M_PI; angle += M_PI / 12)
            cairo_mask_surface(pen.get(), inside.get(), line + line * std::cos(angle),
                               line + line * std::sin(angle));
        cairo_set_source_surface(pen.get(), inside.get(), line, line);
        cairo_paint(pen.get());
        return surface;
    }
    cairo_scale(pen.get(), density, density);
    if (drawing.glyph) {
        const Surface glyph = drawGlyph(drawing.glyph);
        const double scale = drawing.width / GLYPH_WIDTH;
        cairo_scale(pen.get(), scale, scale);
        cairo_set_source_surface(pen.get(), glyph.get(), 0, 0);
        cairo_pattern_set_filter(cairo_get_source(pen.get()),
                                 scale * density > 1 ? CAIRO_FILTER_BEST : CAIRO_FILTER_GOOD);
        cairo_paint(pen.get());
        if (scale * density > 1) sharpenEdges(surface);
        return surface;
    }
    const SvgHandle svg(withGlyphs(*drawing.svg));
    double width = 0, height = 0;
    rsvg_handle_get_intrinsic_size_in_pixels(svg.handle.get(), &width, &height);
    cairo_translate(pen.get(), -drawing.x, -drawing.y);
    const RsvgRectangle whole{0, 0, width, height};
    GError* error = nullptr;
    const std::string id = "#" + drawing.id;
    if (!rsvg_handle_render_layer(svg.handle.get(), pen.get(), drawing.id.empty() ? nullptr : id.c_str(),
                                  &whole, &error))
        throw std::runtime_error(text("cannot draw ", drawing.frame, ": ", error->message));
    return surface;
}
