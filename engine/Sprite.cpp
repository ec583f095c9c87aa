/*
 * Draws pictures whole, stretched in nine cells, or as a share of a bar or disc. A frame has an
 * untrimmed size and a smaller area that holds its pixels, so the nine cells and the disc are
 * worked out in points of the untrimmed picture and then turned into fractions of the trimmed
 * area. Stretched pictures and straight bars share one routine and differ in the part of the box
 * they show; the disc is built from slices around its centre.
 */
#include "engine/Sprite.h"

#include "engine/Engine.h"

Sprite::Sprite() {
    setAnchor({0.5f, 0.5f});
    setDrawing(true);
}

Sprite::Sprite(const std::string& picture) : Sprite(engine().frames.find(picture)) {}

Sprite::Sprite(const Ref<Frame>& frame) : Sprite() { setFrame(frame); }

void Sprite::setPicture(const std::string& picture) { setFrame(engine().frames.find(picture)); }

// A null frame is allowed: the size becomes zero and draw() leaves early.
void Sprite::setFrame(const Ref<Frame>& frame) {
    mFrame = frame;
    setSize(frame ? frame->size : Size{});
}

void Sprite::draw(Renderer& renderer, const Transform& world, Color color) {
    if (!mFrame) return;
    if (mBlend != Blend::Normal) renderer.setBlend(mBlend);
    renderer.frame(*mFrame, world, color, mShade);
    if (mBlend != Blend::Normal) renderer.setBlend(Blend::Normal);
}

namespace {
/// Draws a picture stretched over a box, its corners in their own size, as far as it lies within `shown`.
void drawSlices(Renderer& renderer, const Frame& frame, const NineSlice::Insets& insets, Size box,
                const Rect& shown, const Transform& world, Color color, Shade shade) {
    // In a box smaller than the picture the corners shrink with it, so that round ends stay round.
    const float fit = std::min({1.f, box.width / frame.size.width, box.height / frame.size.height});
    // The cell borders in the picture, and below them the same borders in the box. A picture 30
    // wide with insets of 10, in a box 90 wide and high enough, has 0, 10, 20, 30 go to 0, 10, 80,
    // 90: the corners keep scale 1 and the middle gets 70 / 10 = 7.
    const float fromX[] = {0, insets.left, frame.size.width - insets.right, frame.size.width};
    const float fromY[] = {0, insets.bottom, frame.size.height - insets.top, frame.size.height};
    const float toX[] = {0, insets.left * fit, box.width - insets.right * fit, box.width};
    const float toY[] = {0, insets.bottom * fit, box.height - insets.top * fit, box.height};

    const Rect& pixels = frame.trimmed;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            // Only the part of the cell that has pixels.
            const float x0 = std::max(fromX[column], pixels.x),
                        x1 = std::min(fromX[column + 1], pixels.right());
            const float y0 = std::max(fromY[row], pixels.y), y1 = std::min(fromY[row + 1], pixels.top());
            // This also skips cells without width or height in the picture, as an inset of 0 makes
            // them, before the scales divide by that extent.
            if (x0 >= x1 || y0 >= y1) continue;
            const float scaleX = (toX[column + 1] - toX[column]) / (fromX[column + 1] - fromX[column]);
            const float scaleY = (toY[row + 1] - toY[row]) / (fromY[row + 1] - fromY[row]);
            const Rect cell{toX[column] + (x0 - fromX[column]) * scaleX,
                            toY[row] + (y0 - fromY[row]) * scaleY, (x1 - x0) * scaleX, (y1 - y0) * scaleY};
            const float left = std::max(cell.x, shown.x), right = std::min(cell.right(), shown.right());
            const float low = std::max(cell.y, shown.y), high = std::min(cell.top(), shown.top());
            // A box without width or height gives scales of 0; its cells end here, before the
            // division by them.
            if (left >= right || low >= high) continue;
            // Share of the texture for one point of the box. In the example above, shown up to x =
            // 45, the middle cell has 1 / 30 / 7 = 1/210 a point: it starts at 10/30 and takes
            // 35/210, which ends at half the picture. Texture rows count from the top, so heights
            // are measured downwards.
            const float texelX = 1 / pixels.width / scaleX, texelY = 1 / pixels.height / scaleY;
            renderer.quad(*frame.texture,
                          {(x0 - pixels.x) / pixels.width + (left - cell.x) * texelX,
                           (pixels.top() - y1) / pixels.height + (cell.top() - high) * texelY,
                           (right - left) * texelX, (high - low) * texelY},
                          world, {left, low, right - left, high - low}, color, shade);
        }
}

NineSlice::Insets thirds(Size size) {
    return {size.width / 3, size.height / 3, size.width / 3, size.height / 3};
}
}

NineSlice::NineSlice(const std::string& frame, std::optional<Insets> insets) {
    setAnchor({0.5f, 0.5f});
    setDrawing(true);
    setPicture(frame);
    setSize(originalSize());
    // Must follow setPicture(), which sets the insets to thirds.
    if (insets) mInsets = *insets;
}

// Drops insets given earlier, but keeps the node's size.
void NineSlice::setPicture(const std::string& frame) {
    mFrame = engine().frames.find(frame);
    mInsets = thirds(originalSize());
}

Size NineSlice::originalSize() const { return mFrame->size; }

void NineSlice::draw(Renderer& renderer, const Transform& world, Color color) {
    if (!mFrame->texture) return;
    drawSlices(renderer, *mFrame, mInsets, size(), {0, 0, size().width, size().height}, world, color, mShade);
}

ProgressTimer::ProgressTimer(const std::string& picture, Kind kind) : mKind(kind) {
    setAnchor({0.5f, 0.5f});
    setDrawing(true);
    setPicture(picture);
}

void ProgressTimer::setPicture(const std::string& picture) {
    mFrame = engine().frames.find(picture);
    setSize(mFrame->size);
}

void ProgressTimer::draw(Renderer& renderer, const Transform& world, Color color) {
    if (!mFrame->texture || mPercentage <= 0) return;
    const float share = mPercentage / 100;
    if (mKind != Kind::Radial) {
        Rect shown{0, 0, size().width, size().height};
        // The start is worked out before the extent shrinks: at 25 percent of 200 points, x = 150
        // and then the width becomes 50.
        if (mKind == Kind::FromRight) shown.x = shown.width * (1 - share);
        if (mKind == Kind::FromTop) shown.y = shown.height * (1 - share);
        (mKind == Kind::FromLeft || mKind == Kind::FromRight ? shown.width : shown.height) *= share;
        // The slices are laid out for the full size and merely cut off, so the picture does not
        // squeeze as the share changes.
        return drawSlices(renderer, *mFrame, thirds(mFrame->size), size(), shown, world, color,
                          Shade::Normal);
    }

    // From here on points are those of the untrimmed picture; this transform stretches them to the
    // node's size.
    const Size full = mFrame->size;
    const Transform stretched =
        world * Transform{size().width / full.width, 0, 0, size().height / full.height};
    const Rect& pixels = mFrame->trimmed;
    const auto place = [&](Point p) {
        return Point{(p.x - pixels.x) / pixels.width, (pixels.top() - p.y) / pixels.height};
    };

    // Around the centre, clockwise from the top, in slices that end at the picture's corners.
    const Point centre{std::clamp(full.width / 2, pixels.x, pixels.right()),
                       std::clamp(full.height / 2, pixels.y, pixels.top())};
    // Where a ray from the centre leaves the pixel area: the nearer of the two sides it heads for.
    // A ray parallel to a pair of sides gets INFINITY for them, so the other pair decides.
    const auto edge = [&](float angle) {
        const Point way{std::sin(angle), std::cos(angle)};
        const float x = way.x > 0   ? (pixels.right() - centre.x) / way.x
                        : way.x < 0 ? (pixels.x - centre.x) / way.x
                                    : INFINITY;
        const float y = way.y > 0   ? (pixels.top() - centre.y) / way.y
                        : way.y < 0 ? (pixels.y - centre.y) / way.y
                                    : INFINITY;
        return centre + way * std::min(x, y);
    };
    std::vector<float> angles{0};
    for (const Point corner : {Point{pixels.right(), pixels.top()},
                               {pixels.right(), pixels.y},
                               {pixels.x, pixels.y},
                               {pixels.x, pixels.top()}}) {
        // With x before y the angle runs clockwise from the top, as in edge(). Left of the centre
        // atan2 is negative, and a full turn is added: the lower left corner of a square gets 225
        // degrees instead of -135.
        const float angle = std::atan2(corner.x - centre.x, corner.y - centre.y);
        angles.push_back(angle < 0 ? angle + float(2 * M_PI) : angle);
    }
    const float end = share * float(2 * M_PI);
    // Corners beyond the end go, and the end itself closes the last slice. At 40 percent of a
    // square the end is 144 degrees, so 0, 45, 135 and 144 remain and make three slices.
    std::erase_if(angles, [&](float angle) { return angle >= end; });
    angles.push_back(end);
    for (size_t i = 0; i + 1 < angles.size(); ++i) {
        // A triangle given as a quad, with the centre as its first and last corner.
        const Point corners[] = {centre, edge(angles[i + 1]), edge(angles[i]), centre};
        renderer.quad(*mFrame->texture, corners,
                      {place(corners[0]), place(corners[1]), place(corners[2]), place(corners[3])}, stretched,
                      color);
    }
}
