#pragma once
#include "engine/Frames.h"

/// How the pixels of a picture become colours.
enum class Shade : uint8_t {
    Normal,  ///< picture times colour
    Grey,    ///< its brightness times colour
    Overlay, ///< half the picture, half the colour: a tint that shows on dark art too
    Solid,   ///< the colour alone
    Glyph,   ///< the colour, as much as the picture's red says
};

enum class Blend : uint8_t {
    Normal,
    Multiply, ///< darkens what lies below by the picture's colour
    Nothing,  ///< leaves what lies below as it is
};

/// Collects what nodes draw and hands it to OpenGL in as few calls as possible: pictures of different pages,
/// colours and shades go into one. It can also run "bare": all the work but no call to OpenGL.
/// A drawn one needs a window's OpenGL, which must outlive it.
class Renderer {
public:
    explicit Renderer(bool bare = false);
    ~Renderer();

    /// Begins a picture of so many design points, as large as it fits into the middle of so many pixels.
    void begin(Size points, int pixelWidth, int pixelHeight);
    void end();

    /// Draws a frame, its untrimmed box from (0, 0) on, in the space that `world` leads from.
    void frame(const Frame& frame, const Transform& world, Color color, Shade shade = Shade::Normal) {
        if (frame.texture) quad(frame.texture.get(), frame.part, world, frame.trimmed, color, shade);
    }
    /// Draws a part of a texture, given in shares of it from its upper left, stretched over a box.
    void quad(Texture* texture, const Rect& part, const Transform& world, const Rect& box, Color color,
              Shade shade = Shade::Normal) {
        const Point corners[] = {
            {box.x, box.y}, {box.right(), box.y}, {box.right(), box.top()}, {box.x, box.top()}};
        const Point places[] = {
            {part.x, part.top()}, {part.right(), part.top()}, {part.right(), part.y}, {part.x, part.y}};
        quad(texture, corners, places, world, color, shade);
    }
    /// The same for any four corners, counterclockwise, and their places in the texture.
    void quad(Texture* texture, const Point (&corners)[4], const Point (&places)[4], const Transform& world,
              Color color, Shade shade = Shade::Normal);
    /// A coloured box, its colours from the lower left corner counterclockwise.
    void box(const Transform& world, const Rect& box, const std::array<Color, 4>& colors);
    /// A filled polygon as a fan around its first point.
    void fan(const Transform& world, std::span<const Point> points, Color color);
    void line(const Transform& world, Point from, Point to, float width, Color color);

    /// Until the next call, everything is drawn so.
    void setBlend(Blend blend);

    /// What is drawn between beginStencil and beginClip is not seen but cuts: where its pixels are not clear,
    /// whatever its colour, the things drawn until endClip show; inverted, everywhere else. Clips nest.
    void beginStencil(bool inverted);
    void beginClip();
    void endClip();

    /// Draw calls since begin().
    int draws() const { return mDraws; }
    /// Textures made or grown since the program began.
    int texturesMade() const { return mTexturesMade; }
    /// The finished picture.
    Picture read();

private:
    friend class Texture;
    struct Vertex {
        Point place;
        uint16_t u, v;
        Color color;
        uint8_t slot, shade, unused[2];
    };
    static constexpr size_t MOST_QUADS = 16384, MOST_SLOTS = 16;

    int slotOf(Texture& texture);
    void upload(Texture& texture);
    void put(const Transform& world, Point corner, Point place, Color color, int slot, Shade shade);
    void flush();
    void useProgram(size_t slots, bool cut);
    void fillStencil(int reference, unsigned comparison, unsigned operation);

    bool mBare;
    std::vector<Vertex> mVertices;
    std::vector<Texture*> mSlots;
    uint64_t mBatch = 1;
    Blend mBlend = Blend::Normal;
    int mClips = 0;
    bool mCutting = false;
    int mDraws = 0, mTexturesMade = 0;
    Size mPoints;
    int mWidth = 0, mHeight = 0;
    std::map<std::pair<size_t, bool>, unsigned>
        mPrograms; ///< by number of textures and whether clear pixels cut
    unsigned mBuffers[2] = {}, mArray = 0;
};
