#pragma once
#include "engine/Geometry.h"
#include "engine/Pages.h"
#include "engine/Picture.h"
#include "engine/Ref.h"

#include <future>

class Renderer;

/// Pixels that can be drawn. They are read when they are first drawn, and again when they had to make room
/// for others meanwhile.
class Texture : public Object {
public:
    /// Gives the pixels, always the same, in any thread.
    using Source = std::function<Picture()>;
    Texture(int width, int height, Source source);
    explicit Texture(Picture picture);

    int width() const { return mWidth; }
    int height() const { return mHeight; }
    /// Begins to read the pixels in another thread, long before they are drawn, or keeps them where they are.
    void readAhead();
    /// Whether that takes on.
    bool isArriving() const;
    bool isOnPage() const { return mRenderer; }
    /// Sampling: smooth, or the nearest pixel (road tiles).
    void setSmooth(bool smooth) { mSharpness = smooth ? SMOOTH : NEAREST; }
    /// For text, which is often shown a little smaller than it was drawn.
    void setSharp() { mSharpness = SHARP; }

private:
    friend class Renderer;
    ~Texture() override;

    int mWidth, mHeight;
    Source mSource;
    std::future<PagePicture> mPixels; ///< those that were read ahead
    /// In tenths: how far to prefer the larger sizes of the picture to what its size on the screen asks for.
    enum : uint8_t { SMOOTH = 2, SHARP = 9, NEAREST = 90 } mSharpness = SMOOTH;

    /// A large picture lies on the pages in rows of pieces of one size; the last ones may be smaller.
    struct Piece {
        Pages::Box box;
        Rect whole; ///< where the whole picture would begin and end on this page, in parts of its pixels
    };
    int mColumns, mRows, mPieceWidth, mPieceHeight;
    std::vector<Piece> mPieces;
    Renderer* mRenderer = nullptr; ///< the one that has the pixels
    uint64_t mSeen = 0;            ///< number of the renderer's last picture with it
};

/// A picture in an atlas, without the empty border that it was trimmed of.
struct Frame : Object {
    std::string name;
    Ref<Texture> texture; ///< null for an empty picture
    Size size;            ///< untrimmed, in design points
    Rect trimmed;         ///< the part that the texture shows, in design points from the lower left
};

/// The pictures of the program. A frame is found by its name alone, whatever atlas it came from.
class Frames {
public:
    /// Loads an atlas ("ui/CommonIcon.plist") if it is not loaded yet. False, and a log line, when it is
    /// missing; a broken one throws and names the file.
    bool load(const std::string& atlas);
    /// Loads in the background and calls back once, in a later step, on failure too.
    void loadLater(const std::string& atlas, std::function<void(bool loaded)> done);

    /// The frame of this name, or else the picture file of this name; a missing one is logged and stands as
    /// an empty picture.
    Ref<Frame> find(const std::string& name);
    bool exists(const std::string& name) const { return mAtlasOf.contains(name) || mPictures.contains(name); }
    /// Gives a frame any name, a web address too.
    void add(const std::string& name, const Ref<Frame>& frame) { mPictures[name] = {frame}; }
    /// Reads a picture file anew when it is next asked for.
    void forget(const std::string& picture) { mPictures.erase(picture); }

    /// Retained atlases survive a purge.
    void retain(const std::string& atlas);
    void release(const std::string& atlas);
    /// Forgets the atlases and pictures that nothing uses, and reads anew those whose files have changed. One
    /// that is asked for again is loaded again. An atlas file that is broken or gone changes nothing.
    void purge();

    /// Set when there is a window: large pictures are then read in other threads as soon as they are asked
    /// for.
    bool readAhead = false;
    /// Whether any is being read so.
    bool isReading() const;
    /// One that has been read so and is not drawn yet; null when there is none.
    Ref<Texture> takeRead();

private:
    struct Atlas {
        std::unordered_map<std::string, Ref<Frame>> frames;
        bool loaded = false, retained = false;
        std::string version = {}; ///< of its file
    };
    struct Single {
        Ref<Frame> frame;
        std::string version = {}; ///< of its file, if it has one
    };
    struct File;
    void build(Atlas& atlas, const std::string& name, File file);
    Ref<Frame> findFrame(const std::string& name);
    Ref<Frame> readPicture(const std::string& name);

    std::unordered_map<std::string, Atlas> mAtlases;
    /// The atlas that a name was last seen in, loaded or not.
    std::unordered_map<std::string, std::string> mAtlasOf;
    std::unordered_map<std::string, Single> mPictures;
    std::map<std::string, std::vector<std::function<void(bool)>>> mWaiting;
    std::vector<Weak<Texture>> mAhead; ///< read ahead, until they are drawn
};
