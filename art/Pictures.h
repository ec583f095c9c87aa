#pragma once
#include "base/Std.h"

#include <cairo.h>
#include <filesystem>

/// Pixels as Cairo holds them.
using Surface = std::shared_ptr<cairo_surface_t>;
Surface makeSurface(int width, int height);
/// Draws on a surface as long as it lives.
using Pen = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;
Pen penFor(const Surface& surface);
std::string encodePng(const Surface& surface);

/// A picture that can be drawn at any density: a glyph of the colour font, or a part of an SVG file.
struct Drawing {
    std::string frame;           ///< its name in the game, "onion.png"
    float width = 0, height = 0; ///< in design points
    char32_t glyph = 0;
    std::shared_ptr<const std::string> svg; ///< the whole file; an image may name a glyph by the character
    std::string id;                         ///< of the part of it, or "" for the whole
    float x = 0, y = 0;                     ///< where the part lies in it
    bool joined = false;                    ///< lies edge to edge with others, without a seam
    float line = 0;                         ///< width of the dark line around it, like that of drawn shapes

    /// Gives it that line, and room for it on all sides.
    void outline(float width = 2);
    /// The same for a glyph that is shown so wide.
    void outlineGlyph(float shown);
    /// All that its pixels depend on.
    std::string content() const;
};

/// The pictures in an SVG file: every <svg> inside it that has an id, or else the whole file.
std::vector<Drawing> readDrawings(const std::filesystem::path& file);

/// The glyph that the text begins with, unless it is a plain letter. Throws when the font has none.
std::optional<Drawing> glyphDrawing(std::string_view text);

/// So many pixels for a design point.
Surface draw(const Drawing& drawing, float density);
