#pragma once
#include "engine/Frames.h"
#include "engine/Pages.h"

#include <unordered_set>

/// How the pixels of a picture become colours.
enum class Shade : uint8_t {
    Normal,  ///< picture times colour
    Grey,    ///< its brightness times colour
    Overlay, ///< half the picture, half the colour: a tint that shows on dark art too
};

enum class Blend : uint8_t {
    Normal,
    Multiply, ///< darkens what lies below by the picture's colour
    Nothing,  ///< leaves what lies below as it is
};

/// Collects what nodes draw and hands it to OpenGL in as few calls as possible: only a clip or another way of
/// blending needs a new one. All pictures lie on the pages of one large texture, so that they go into one
/// call in all colours and shades. The pages never grow: what has not been seen for long makes room. It
/// can also run "bare": all the work but no call to OpenGL. One that draws needs a window's OpenGL, which
/// must outlive it.
class Renderer {
public:
    explicit Renderer(bool bare = false);
    ~Renderer();

    /// Begins a picture of so many design points, as large as it fits into the middle of so many pixels.
    void begin(Size points, int pixelWidth, int pixelHeight);
    void end() { flush(); }
    /// Draws around the picture, of which it covers nothing. The window is told in the picture's points.
    using Surround = std::function<void(Renderer& renderer, const Rect& window)>;
    /// Calls it if the window leaves room there; to be done before anything else is drawn.
    void surround(const Surround& draw);

    /// Draws a frame, its untrimmed box from (0, 0) on, in the space that `world` leads from.
    void frame(const Frame& frame, const Transform& world, Color color, Shade shade = Shade::Normal) {
        if (frame.texture) quad(*frame.texture, {0, 0, 1, 1}, world, frame.trimmed, color, shade);
    }
    /// Draws a part of a texture, given in shares of it from its upper left, stretched over a box.
    void quad(Texture& texture, const Rect& part, const Transform& world, const Rect& box, Color color,
              Shade shade = Shade::Normal);
    /// The same for any four corners, counterclockwise, and their places in the texture. Of a large picture
    /// only its first piece shows.
    void quad(Texture& texture, const Point (&corners)[4], const Point (&places)[4], const Transform& world,
              Color color, Shade shade = Shade::Normal) {
        quad(texture, 0, corners, places, world, color, shade);
    }

    /// A coloured box, its colours from the lower left corner counterclockwise.
    void box(const Transform& world, const Rect& box, const std::array<Color, 4>& colors);
    /// A filled polygon. It may be concave, as long as all of it can be seen from the centre.
    void polygon(const Transform& world, Point centre, std::span<const Point> corners, Color color);
    void line(const Transform& world, Point from, Point to, float width, Color color);

    /// Until the next call, everything is drawn so.
    void setBlend(Blend blend);

    /// What is drawn between beginStencil and beginClip is not seen but cuts: where its pixels are not clear,
    /// whatever its colour, the things drawn until endClip show; inverted, everywhere else. Clips nest.
    void beginStencil(bool inverted);
    void beginClip();
    void endClip();

    /// The part of the window that the clips leave, in points: nothing can be seen outside.
    const Rect& shown() const { return mShown; }

    /// Draw calls since begin().
    int draws() const { return mDraws; }
    /// Pictures brought to the graphics card since the renderer was made; some may have come again.
    int uploads() const { return mUploads; }
    /// All pixels of the picture so far.
    Picture read();
    /// Brings a picture to the graphics card before it is drawn.
    void prepare(Texture& texture);
    /// Keeps the picture so far and begins anew, on black.
    void keep();
    /// Draws over everything what was kept.
    void drawKept(uint8_t alpha);

private:
    friend class Texture;
    struct Vertex {
        Point place;
        uint16_t u, v; ///< on the page, in parts of a pixel
        Color color;
        uint8_t page, sharpness, unused[2]; ///< the page also tells the shade
    };
    struct Clip {
        bool inverted;
        Rect shown;                                          ///< before this clip
        Point low{INFINITY, INFINITY}, high{-low.x, -low.y}; ///< of all that cuts
    };

    void quad(Texture& texture, size_t piece, const Point (&corners)[4], const Point (&places)[4],
              const Transform& world, Color color, Shade shade);
    bool isSeen(const Point (&corners)[4]) const;
    Vertex* add(const Point (&corners)[4], int page, Shade shade, uint8_t sharpness);
    void solid(const Point (&corners)[4], const std::array<Color, 4>& colors);
    void fade(Point from, Point to, Point width, Color first, Color last);
    void flush();
    void useProgram(unsigned features);
    void showClipped();
    void place(Texture& texture);
    bool findRoom(Texture& texture);
    void clearPage(int round);
    void forget(Texture& texture);
    void upload();
    void bring(const PagePicture& picture, const Pages::Box& box, int x, int y);

    bool mBare;
    std::vector<Vertex> mVertices;
    size_t mCount = 0;      ///< of vertices in use
    unsigned mFeatures = 0; ///< what the program needs for them
    Blend mBlend = Blend::Normal;
    std::vector<Clip> mClips;
    int mDepth = 0, mInverted = 0; ///< normal and inverted ones among them
    int invertedBit() const { return 0x100 >> mInverted; }
    bool mCutting = false;
    Rect mShown;
    int mDraws = 0, mUploads = 0;
    Size mPoints;
    int mWidth = 0, mHeight = 0;
    struct {
        int x, y, width, height;
    } mArea{};        ///< of the points, in pixels
    float mPixel = 1; ///< its size in points

    uint64_t mPicture = 0; ///< counts them
    Pages mPages;
    int mCleared = 0;                       ///< the page that has made room last
    std::unordered_set<Texture*> mTextures; ///< those that lie on the pages
    std::vector<Texture*> mArriving;        ///< those among them whose pixels are still missing
    Pages::Box mWhite;                      ///< for what has no picture
    std::array<unsigned, 8> mPrograms{};    ///< by features
    unsigned mPageTexture = 0, mKeptTexture = 0, mBuffers[2] = {}, mArray = 0;
};
