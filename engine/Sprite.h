#pragma once
#include "engine/Frames.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

/// A picture. Its anchor is the centre; without a picture it is an empty container.
class Sprite : public Node {
public:
    Sprite();
    /// A frame by its name, or else a picture file.
    explicit Sprite(const std::string& picture);
    explicit Sprite(const Ref<Frame>& frame);

    /// Another picture; the node takes its size.
    void setPicture(const std::string& picture);
    void setFrame(const Ref<Frame>& frame);
    const Ref<Frame>& frame() const { return mFrame; }
    void setShade(Shade shade) { mShade = shade; }
    void setBlend(Blend blend) { mBlend = blend; }

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    Ref<Frame> mFrame;
    Shade mShade = Shade::Normal;
    Blend mBlend = Blend::Normal;
};

/// A picture whose corners keep their size while its middle stretches to any size.
class NineSlice : public Node {
public:
    /// Insets in points from left, top, right and bottom; a third of the picture when not given.
    struct Insets {
        float left = 0, top = 0, right = 0, bottom = 0;
    };
    explicit NineSlice(const std::string& frame, std::optional<Insets> insets = {});
    void setPicture(const std::string& frame);
    /// The size of the picture, untrimmed.
    Size originalSize() const;
    void setShade(Shade shade) { mShade = shade; }

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    Ref<Frame> mFrame;
    Insets mInsets;
    Shade mShade = Shade::Normal;
};

/// A bar or disc that shows a part of a picture. A bar may have any size; its corners keep theirs.
class ProgressTimer : public Node {
public:
    enum class Kind { FromLeft, FromRight, FromBottom, FromTop, Radial };
    ProgressTimer(const std::string& picture, Kind kind);
    /// 0 to 100.
    void setPercentage(float percentage) { mPercentage = std::clamp(percentage, 0.f, 100.f); }
    float percentage() const { return mPercentage; }
    void setPicture(const std::string& picture);

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    Ref<Frame> mFrame;
    Kind mKind;
    float mPercentage = 0;
};
