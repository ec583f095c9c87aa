#pragma once
#include "engine/Geometry.h"
#include "engine/Picture.h"
#include "engine/Ref.h"

/// Pixels that can be drawn. A file is read when it is first drawn, unless it has been read in the background
/// before; without drawing it never is.
class Texture : public Object {
public:
    /// A PNG file of this size.
    Texture(std::string file, int width, int height)
        : mWidth(width), mHeight(height), mFile(std::move(file)) {}
    explicit Texture(Picture picture)
        : mWidth(picture.width), mHeight(picture.height), mPicture(std::move(picture)) {}
    /// A page with one byte a pixel that is filled bit by bit.
    Texture(int width, int height) : mWidth(width), mHeight(height), mMask(size_t(width) * size_t(height)) {}
    void write(int x, int y, int width, int height, const uint8_t* bytes, int pitch);

    int width() const { return mWidth; }
    int height() const { return mHeight; }
    /// Sampling: smooth, or the nearest pixel (road tiles, so that no seam shows).
    void setSmooth(bool smooth) { mSmooth = smooth; }

private:
    friend class Frames;
    friend class Renderer;
    ~Texture() override;
    void readPixels();

    int mWidth, mHeight;
    std::string mFile;
    Picture mPicture;             ///< until it is handed to the graphics card
    std::vector<uint8_t> mMask;   ///< of a page
    int mNewFrom = 0, mNewTo = 0; ///< rows of the page that have changed since
    unsigned mHandle = 0;
    bool mSmooth = true, mSmoothNow = false;
    uint64_t mBatch = 0; ///< that it has a slot in
    int mSlot = 0;
};

/// A picture in an atlas: a part of a texture, with the empty border that it was trimmed of.
struct Frame : Object {
    std::string name;
    Ref<Texture> texture; ///< null for an empty picture
    Size size;            ///< untrimmed, in design points
    Rect trimmed; ///< the part that has pixels, in design points from the lower left of the untrimmed box
    Rect part;    ///< the same part in shares of the texture, from its upper left
};

/// The pictures of the program. A frame is found by its name alone, whatever atlas it came from.
class Frames {
public:
    /// Loads an atlas ("ui/CommonIcon.plist") if it is not loaded yet. False, and a log line, when it is
    /// missing; a broken one throws and names the file.
    bool load(const std::string& atlas);
    /// Loads an atlas, or a picture file, in the background and calls back once, in a later step, on failure
    /// too.
    void loadLater(const std::string& name, std::function<void(bool loaded)> done);

    /// The frame of this name, or else the picture file of this name; a missing one is logged and stands as
    /// an empty picture.
    Ref<Frame> find(const std::string& name);
    bool exists(const std::string& name) const { return mAtlasOf.contains(name) || mPictures.contains(name); }
    /// Gives a frame any name, a web address too.
    void add(const std::string& name, const Ref<Frame>& frame) { mPictures[name] = frame; }
    /// Reads a picture file anew when it is next asked for.
    void forget(const std::string& picture) { mPictures.erase(picture); }

    /// Retained atlases survive a purge.
    void retain(const std::string& atlas);
    void release(const std::string& atlas);
    /// Forgets the atlases and pictures that nothing uses. One that is asked for again is loaded again.
    void purge();

    /// Set when there is a window: pixels are then read in the background too, not at the first drawing.
    bool readAhead = false;

private:
    struct Atlas {
        std::unordered_map<std::string, Ref<Frame>> frames;
        bool loaded = false, retained = false;
    };
    struct File;
    void build(Atlas& atlas, const std::string& name, File file);
    Ref<Frame> readPicture(const std::string& name);
    void loadPictureLater(const std::string& name, const std::string& path,
                          std::function<void(bool loaded)> done);

    std::unordered_map<std::string, Atlas> mAtlases;
    /// The atlas that a name was last seen in, loaded or not.
    std::unordered_map<std::string, std::string> mAtlasOf;
    std::unordered_map<std::string, Ref<Frame>> mPictures;
    std::map<std::string, std::vector<std::function<void(bool)>>> mWaiting;
};
