#pragma once
#include "engine/Geometry.h"
#include "engine/Ref.h"

/// Pixels that the graphics card knows. Without drawing it has a size and nothing else.
class Texture : public Object {
public:
    int width() const { return mWidth; }
    int height() const { return mHeight; }
    /// Sampling: smooth by default, or the nearest pixel (road tiles, so that no seam shows).
    void setSmooth(bool smooth);

private:
    friend class Frames;
    friend class Renderer;
    ~Texture() override;
    int mWidth = 0, mHeight = 0;
    unsigned mHandle = 0;
    bool mSmooth = true;
    std::vector<uint8_t> mPixels; ///< until they are handed to the graphics card
};

/// A picture in an atlas: a part of a texture, with the empty border that it was trimmed of.
struct Frame : Object {
    std::string name;
    Ref<Texture> texture;
    Size size;    ///< untrimmed, in design points
    Rect trimmed; ///< the part that has pixels, in design points from the lower left of the untrimmed box
    Rect part;    ///< the same part in shares of the texture, from its upper left
};

/// The pictures of the program. A frame is found by its name alone, whatever atlas it came from.
class Frames {
public:
    /// Loads an atlas ("ui/CommonIcon.plist") if it is not loaded yet. False, and a log line, when it is
    /// missing.
    bool load(const std::string& atlas);
    /// Loads in the background and calls back once, in a later step, on failure too.
    void loadLater(const std::string& atlas, std::function<void(bool loaded)> done);

    /// The frame of this name; a missing one is logged and stands as an empty picture.
    Ref<Frame> find(const std::string& name);
    bool exists(const std::string& name) const;

    /// A whole picture file, PNG or JPEG, as a frame under its own name. Its points are its pixels over the
    /// density of the art folder that it came from.
    Ref<Frame> picture(const std::string& file);
    /// Gives a picture any name, a web address too.
    void registerFrame(const std::string& name, const Ref<Frame>& frame);

    /// Retained atlases survive a purge.
    void retain(const std::string& atlas);
    void release(const std::string& atlas);
    /// Forgets the frames and textures that nothing uses. One that is asked for again is loaded again.
    void purge();
};
