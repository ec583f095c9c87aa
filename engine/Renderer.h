#pragma once
#include "engine/Frames.h"

/// How the pixels of a picture become colours.
enum class Shade : uint8_t {
    Normal,  ///< picture times colour
    Grey,    ///< its brightness times colour
    Overlay, ///< half the picture, half the colour: a tint that shows on dark art too
};

enum class Blend : uint8_t {
    Normal,
    Multiply, ///< darkens what lies below by the picture's colour
    Clear,    ///< draws nothing (zero, one)
};

/// Collects what nodes draw and hands it to OpenGL in as few calls as possible: pictures of different pages,
/// colours and shades go into one. It can also run "bare": all the work but no call to OpenGL.
class Renderer {
public:
    explicit Renderer(bool bare = false);
    ~Renderer();

    /// Begins a picture of the window's design points, shown in a target of so many pixels.
    void begin(Size points, int pixelWidth, int pixelHeight);
    void end();

    /// Draws a frame, its untrimmed box from (0, 0) on, in the space that `world` leads from.
    void frame(const Frame& frame, const Transform& world, Color color, Shade shade = Shade::Normal);
    /// Draws a part of a texture stretched over a box; the part is given in shares of the texture.
    void quad(const Texture& texture, const Rect& part, const Transform& world, const Rect& box, Color color,
              Shade shade = Shade::Normal);
    /// A coloured box, its corners from the lower left one counterclockwise.
    void box(const Transform& world, const Rect& box, const std::array<Color, 4>& corners);
    /// A filled polygon as a fan around its first point.
    void fan(const Transform& world, std::span<const Point> points, Color color);
    /// A line of the given width.
    void line(const Transform& world, Point from, Point to, float width, Color color);

    /// Until the next call, everything is drawn so.
    void setBlend(Blend blend);

    /// What is drawn between beginStencil and beginClip is the stencil, not a picture: where its alpha is
    /// above 0 (with `solid`: everywhere) the things drawn until endClip show, or, inverted, everywhere else.
    /// Clips nest.
    void beginStencil(bool solid);
    void beginClip(bool inverted);
    void endClip();

    /// Draw calls of the last finished picture.
    int draws() const;
    /// The finished picture as rows of RGBA from the top.
    std::vector<uint8_t> readPixels();

private:
    struct Gl;
    std::unique_ptr<Gl> mGl;
};
