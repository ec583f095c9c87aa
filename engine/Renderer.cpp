#include "engine/Renderer.h"

#include "base/Require.h"

#include <GLES3/gl3.h>
#include <atomic>

namespace {
constexpr size_t MOST_QUADS = 16384; ///< in a draw call; their corners count to 65536

/// What is worth a thread of its own when pictures are read.
constexpr size_t PIXELS_A_THREAD = 50'000, THREADS = 4;

/// When pages make room, the last round takes from them what is on the screen.
constexpr int LAST_ROUND = 2;

/// Parts of a pixel that places on a page are counted in.
constexpr int PARTS = 8;
/// The page that a quad is sampled from is told together with this times its shade.
constexpr int SHADE = 64;

/// What a program can do beside drawing plain pictures. Fewer are faster.
enum Feature : unsigned {
    SHADES = 1,
    NEAREST = 2,
    CUT = 4, ///< clear pixels do not count
};

constexpr const char* VERTEX_SHADER = R"(
layout(location = 0) in vec2 corner;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 color;
layout(location = 3) in vec2 kind;
uniform vec4 view;
out vec4 at;
out vec4 tint;
void main() {
    gl_Position = vec4(corner * view.xy + view.zw, 0.0, 1.0);
    at = vec4(place * PART, kind.x, kind.y * -0.1);
    tint = vec4(color.rgb * color.a, color.a);
}
)";

/// Colours are multiplied by their alpha throughout.
constexpr const char* FRAGMENT_SHADER = R"(
uniform lowp sampler2DArray pages;
in vec4 at;
in lowp vec4 tint;
out lowp vec4 pixel;
void main() {
    vec3 place = at.xyz;
#ifdef SHADES
    float shade = floor(place.z / SHADE + 0.01);
    place.z -= shade * SHADE;
#endif
#ifdef NEAREST
    // The nearest pixel; where two meet, they mix within one pixel of the screen.
    vec2 spot = place.xy * SIZE, edge = floor(spot + 0.5), width = fwidth(spot);
    if (at.w < -5.0) place.xy = (edge + clamp((spot - edge) / width, -0.5, 0.5)) / SIZE;
#endif
    lowp vec4 art = texture(pages, place, at.w);
#ifdef CUT
    if (art.a <= 0.0) discard;
#endif
#ifdef SHADES
    lowp vec3 grey = vec3(dot(art.rgb, vec3(0.3, 0.59, 0.11))) * tint.rgb;
    lowp vec3 mixed = (art.rgb * tint.a + tint.rgb * art.a) * 0.5;
    pixel = vec4(shade > 1.5 ? mixed : shade > 0.5 ? grey : art.rgb * tint.rgb, art.a * tint.a);
#else
    pixel = art * tint;
#endif
}
)";

GLuint compile(GLenum kind, unsigned features, const char* source) {
    std::string code = text("#version 300 es\nprecision highp float;\nconst float SIZE = ", Pages::SIDE,
                            ".0, PART = 1.0 / (SIZE * ", PARTS, ".0), SHADE = ", SHADE, ".0;\n");
    if (features & SHADES) code += "#define SHADES\n";
    if (features & NEAREST) code += "#define NEAREST\n";
    if (features & CUT) code += "#define CUT\n";
    code += source;
    const char* lines = code.c_str();
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &lines, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    char why[1000] = "";
    if (!good) glGetShaderInfoLog(shader, sizeof why, nullptr, why);
    require(good, "shader: ", why);
    return shader;
}
}

Texture::~Texture() {
    if (mRenderer) mRenderer->forget(*this);
}

Renderer::Renderer(bool bare) : mBare(bare), mVertices(MOST_QUADS * 4) {
    if (bare) return;

    std::vector<uint16_t> indices;
    for (size_t i = 0; i < MOST_QUADS * 4; i += 4)
        for (const size_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(i + corner));
    glGenVertexArrays(1, &mArray);
    glBindVertexArray(mArray);
    glGenBuffers(2, mBuffers);
    glBindBuffer(GL_ARRAY_BUFFER, mBuffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mBuffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint16_t)), indices.data(),
                 GL_STATIC_DRAW);
    const auto attribute = [](GLuint index, GLint count, GLenum type, bool share, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, count, type, share, sizeof(Vertex), reinterpret_cast<void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, false, offsetof(Vertex, place));
    attribute(1, 2, GL_UNSIGNED_SHORT, false, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
    attribute(3, 2, GL_UNSIGNED_BYTE, false, offsetof(Vertex, page));

    glGenTextures(1, &mPageTexture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, mPageTexture);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, Pages::SIZES, GL_RGBA8, Pages::SIDE, Pages::SIDE, Pages::COUNT);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glGenTextures(1, &mKeptTexture);
    glBindTexture(GL_TEXTURE_2D_ARRAY, mKeptTexture);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glBindTexture(GL_TEXTURE_2D_ARRAY, mPageTexture);
    const PagePicture white({1, 1, {255, 255, 255, 255}});
    mWhite = *mPages.take(white.sizes[0].width, white.sizes[0].height);
    bring(white, mWhite, 0, 0);

    // The first copy takes many times as long as all others: better now than in the first fade.
    begin({1, 1}, 1, 1);
    keep();
}

Renderer::~Renderer() {
    for (Texture* texture : mTextures) texture->mRenderer = nullptr;
    if (mBare) return;
    for (const unsigned program : mPrograms) glDeleteProgram(program);
    glDeleteTextures(1, &mPageTexture);
    glDeleteTextures(1, &mKeptTexture);
    glDeleteBuffers(2, mBuffers);
    glDeleteVertexArrays(1, &mArray);
}

void Renderer::begin(Size points, int pixelWidth, int pixelHeight) {
    mPoints = points, mWidth = pixelWidth, mHeight = pixelHeight;
    mPixel = std::max(points.width / float(mWidth), points.height / float(mHeight));
    ++mPicture;
    // Whatever an error has left half done is forgotten.
    mDraws = 0;
    mCount = 0;
    mClips.clear();
    mDepth = mInverted = 0;
    mCutting = false;
    mBlend = Blend::Normal;
    mShown = {0, 0, points.width, points.height};
    const auto left = int(std::lround((float(mWidth) - points.width / mPixel) / 2));
    const auto low = int(std::lround((float(mHeight) - points.height / mPixel) / 2));
    mArea = {left, low, mWidth - 2 * left, mHeight - 2 * low};
    if (mBare) return;
    glViewport(0, 0, mWidth, mHeight);
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glColorMask(true, true, true, true);
    glStencilMask(0xFF);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_SCISSOR_TEST);
    glScissor(mArea.x, mArea.y, mArea.width, mArea.height);
    glEnable(GL_BLEND);
}

void Renderer::surround(const Surround& draw) {
    if (mArea.x <= 0 && mArea.y <= 0) return;
    flush();
    const Rect picture = mShown;
    mShown = {-float(mArea.x) * mPixel, -float(mArea.y) * mPixel, float(mWidth) * mPixel,
              float(mHeight) * mPixel};
    if (!mBare) glDisable(GL_SCISSOR_TEST);
    draw(*this, mShown);
    flush();
    mShown = picture;
    if (mBare) return;
    glEnable(GL_SCISSOR_TEST);
    glClear(GL_COLOR_BUFFER_BIT);
}

// --- What is drawn ---

/// Whether a quad with these corners, in window points, is in sight.
bool Renderer::isSeen(const Point (&corners)[4]) const {
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
    return left <= mShown.right() && right >= mShown.x && low <= mShown.top() && high >= mShown.y;
}

Renderer::Vertex* Renderer::add(const Point (&corners)[4], int page, Shade shade, uint8_t sharpness) {
    if (mCount == mVertices.size()) flush();
    if (shade != Shade::Normal) mFeatures |= SHADES;
    if (sharpness == Texture::NEAREST) mFeatures |= NEAREST;
    Vertex* quad = &mVertices[mCount];
    mCount += 4;
    for (int i = 0; i < 4; ++i) {
        quad[i].place = corners[i];
        quad[i].page = uint8_t(page + SHADE * int(shade));
        quad[i].sharpness = sharpness;
    }
    return quad;
}

void Renderer::quad(Texture& texture, const Rect& part, const Transform& world, const Rect& box, Color color,
                    Shade shade) {
    const float across = float(texture.mPieceWidth) / float(texture.mWidth),
                down = float(texture.mPieceHeight) / float(texture.mHeight);
    for (size_t piece = 0; piece < texture.mPieces.size(); ++piece) {
        const auto column = float(piece % size_t(texture.mColumns)),
                   row = float(piece / size_t(texture.mColumns));
        const float left = std::max(part.x, column * across),
                    right = std::min(part.right(), (column + 1) * across);
        const float top = std::max(part.y, row * down), low = std::min(part.top(), (row + 1) * down);
        if (left >= right || top >= low) continue;
        const auto x = [&](float share) { return box.x + (share - part.x) / part.width * box.width; };
        const auto y = [&](float share) { return box.top() - (share - part.y) / part.height * box.height; };
        quad(texture, piece, {{x(left), y(low)}, {x(right), y(low)}, {x(right), y(top)}, {x(left), y(top)}},
             {{left, low}, {right, low}, {right, top}, {left, top}}, world, color, shade);
    }
}

void Renderer::quad(Texture& texture, size_t piece, const Point (&corners)[4], const Point (&places)[4],
                    const Transform& world, Color color, Shade shade) {
    if (color.a == 0 && !mCutting) return;
    const Point seen[] = {world(corners[0]), world(corners[1]), world(corners[2]), world(corners[3])};
    if (!isSeen(seen)) return;
    if (texture.mRenderer != this && !mBare) place(texture);
    texture.mSeen = mPicture;
    const auto& [box, whole] = texture.mPieces[piece];
    Vertex* quad = add(seen, box.page, shade, texture.mSharpness);
    for (int i = 0; i < 4; ++i) {
        quad[i].u = uint16_t(whole.x + places[i].x * whole.width + 0.5f);
        quad[i].v = uint16_t(whole.y + places[i].y * whole.height + 0.5f);
        quad[i].color = color;
    }
}

/// A quad of these corners in window points, without a picture.
void Renderer::solid(const Point (&corners)[4], const std::array<Color, 4>& colors) {
    if (!isSeen(corners)) return;
    Vertex* quad = add(corners, mWhite.page, Shade::Normal, Texture::SMOOTH);
    for (size_t i = 0; i < 4; ++i) {
        quad[i].u = uint16_t((mWhite.x + mWhite.width / 2) * PARTS);
        quad[i].v = uint16_t((mWhite.y + mWhite.height / 2) * PARTS);
        quad[i].color = colors[i];
    }
}

namespace {
Color faded(Color color) { return {color.r, color.g, color.b, 0}; }

/// A vector of this length to the right of the way; nothing without a way.
Point right(Point way, float length) {
    const float all = way.length();
    return all > 0 ? Point{way.y, -way.x} * (length / all) : Point{};
}
}

/// The smooth edge of a shape: it fades to nothing over this width.
void Renderer::fade(Point from, Point to, Point width, Color first, Color last) {
    solid({from, from + width, to + width, to}, {first, faded(first), faded(last), last});
}

void Renderer::box(const Transform& world, const Rect& box, const std::array<Color, 4>& colors) {
    const bool clear = std::all_of(colors.begin(), colors.end(), [](Color color) { return color.a == 0; });
    if (clear && !mCutting) return;
    const Point corners[] = {world(Point{box.x, box.y}), world(Point{box.right(), box.y}),
                             world(Point{box.right(), box.top()}), world(Point{box.x, box.top()})};
    solid(corners, colors);
    if (world.b == 0 && world.c == 0) return;
    const float out = world.area() > 0 ? mPixel : -mPixel;
    for (size_t i = 0, next = 1; i < 4; ++i, next = (i + 1) % 4)
        fade(corners[i], corners[next], right(corners[next] - corners[i], out), colors[i], colors[next]);
}

void Renderer::polygon(const Transform& world, Point centre, std::span<const Point> corners, Color color) {
    const Point middle = world(centre);
    for (size_t i = 0; i < corners.size(); ++i) {
        const Point from = world(corners[i]), to = world(corners[(i + 1) % corners.size()]);
        solid({middle, from, to, to}, {color, color, color, color});
        const Point way = to - from, inwards = middle - from;
        const float out = way.x * inwards.y > way.y * inwards.x ? mPixel : -mPixel;
        fade(from, to, right(way, out), color, color);
    }
}

void Renderer::line(const Transform& world, Point from, Point to, float width, Color color) {
    const Point a = world(from), b = world(to);
    const float half = width * std::sqrt(std::abs(world.area())) / 2;
    // Its edges fade over one pixel; a line that is thinner than that is paler instead.
    const float core = std::max(half - mPixel / 2, 0.f);
    if (core == 0) color.a = uint8_t(float(color.a) * std::min(half * 2 / mPixel, 1.f) + 0.5f);
    const Point side = right(b - a, core), edge = right(b - a, mPixel);
    if (core > 0) solid({a - side, a + side, b + side, b - side}, {color, color, color, color});
    fade(a + side, b + side, edge, color, color);
    fade(a - side, b - side, edge * -1, color, color);
}

void Renderer::setBlend(Blend blend) {
    if (blend != mBlend) flush();
    mBlend = blend;
}

// --- Clips ---

// The lower half of each stencil byte tells how many normal clips a pixel lies in. Each inverted clip has a
// bit of its own in the upper half, set where it hides.
constexpr unsigned DEPTH = 0x0F;

void Renderer::beginStencil(bool inverted) {
    flush();
    mClips.push_back({inverted, mShown});
    if (inverted) ++mInverted;
    require(mDepth < 15 && mInverted <= 4, "too many clips in each other");
    mCutting = true;
    if (mBare) return;
    glEnable(GL_STENCIL_TEST);
    glColorMask(false, false, false, false);
    const int bit = inverted ? invertedBit() : 0;
    glStencilMask(inverted ? unsigned(bit) : DEPTH);
    glStencilFunc(GL_EQUAL, mDepth | bit, 0xFF & ~unsigned(bit));
    glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_REPLACE : GL_INCR);
}

void Renderer::beginClip() {
    flush();
    mCutting = false;
    const auto& [inverted, before, low, high] = mClips.back();
    if (!inverted) {
        ++mDepth;
        const float x = std::max(mShown.x, low.x), y = std::max(mShown.y, low.y);
        mShown = {x, y, std::min(mShown.right(), high.x) - x, std::min(mShown.top(), high.y) - y};
    }
    showClipped();
}

void Renderer::endClip() {
    flush();
    const auto [inverted, before, low, high] = mClips.back();
    mClips.pop_back();
    mShown = before;
    if (!mBare) {
        glColorMask(false, false, false, false);
        glStencilMask(inverted ? unsigned(invertedBit()) : DEPTH);
        glStencilFunc(inverted ? GL_ALWAYS : GL_EQUAL, inverted ? 0 : mDepth, DEPTH);
        glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_REPLACE : GL_DECR);
    }
    if (low.x < high.x) solid({low, {high.x, low.y}, high, {low.x, high.y}}, {});
    flush();
    --(inverted ? mInverted : mDepth);
    showClipped();
}

/// From now on, what is drawn is seen where the present clips let it.
void Renderer::showClipped() {
    if (mBare) return;
    glColorMask(true, true, true, true);
    if (mClips.empty()) return glDisable(GL_STENCIL_TEST);
    glStencilMask(0);
    glStencilFunc(GL_EQUAL, mDepth, 0xFF);
}

// --- The pages of the graphics card ---

/// The pixels come there before the next thing is drawn.
void Renderer::place(Texture& texture) {
    if (texture.mRenderer) texture.mRenderer->forget(texture);
    texture.mSeen = mPicture + 1; // nothing is newer, so it does not make room for itself
    texture.mRenderer = this;
    mTextures.insert(&texture);
    if (!findRoom(texture)) { // all others are gone, but its own pieces lie in each other's way
        for (Texture::Piece& piece : texture.mPieces) piece.box = {};
        for (int page = 0; page < Pages::COUNT; ++page) clearPage(LAST_ROUND);
        require(findRoom(texture), "no page holds a picture of ", texture.mWidth, " x ", texture.mHeight);
    }
    mArriving.push_back(&texture);
    ++mUploads;
}

void Renderer::prepare(Texture& texture) {
    if (mBare || texture.mRenderer == this) return;
    place(texture);
    upload();
}

/// Page after page makes room for it, but only as many as it takes.
bool Renderer::findRoom(Texture& texture) {
    const auto framed = [](int length, int piece, int from) {
        const int all = (length + Pages::BORDER - 1) & -Pages::BORDER;
        return std::min(piece, all - from) + 2 * Pages::BORDER;
    };
    int cleared = 0;
    for (size_t i = 0; i < texture.mPieces.size(); ++i) {
        const int x = int(i) % texture.mColumns * texture.mPieceWidth,
                  y = int(i) / texture.mColumns * texture.mPieceHeight;
        std::optional<Pages::Box> box;
        while (!(box = mPages.take(framed(texture.mWidth, texture.mPieceWidth, x),
                                   framed(texture.mHeight, texture.mPieceHeight, y)))) {
            const int round = cleared++ / Pages::COUNT;
            if (round > LAST_ROUND) return false;
            clearPage(round);
        }
        texture.mPieces[i] = {*box,
                              {float((box->x + Pages::BORDER - x) * PARTS),
                               float((box->y + Pages::BORDER - y) * PARTS), float(texture.mWidth * PARTS),
                               float(texture.mHeight * PARTS)}};
    }
    return true;
}

/// The next page loses what was not seen for longest: in the first round the older half of all pictures, in
/// the second one all that neither this picture nor the last one shows, then everything.
void Renderer::clearPage(int round) {
    if (round == LAST_ROUND) flush(); // what it shows goes too
    uint64_t since = round == LAST_ROUND ? mPicture + 1 : mPicture - 1;
    if (round == 0) {
        std::vector<uint64_t> seen;
        for (const Texture* texture : mTextures) seen.push_back(texture->mSeen);
        const auto middle = seen.begin() + ptrdiff_t(seen.size() / 2);
        std::ranges::nth_element(seen, middle);
        since = std::min(since, *middle);
    }

    mCleared = (mCleared + 1) % Pages::COUNT;
    std::vector<Texture*> old;
    std::vector<Pages::Box> taken;
    if (mWhite.page == mCleared) taken.push_back(mWhite);
    for (Texture* texture : mTextures)
        for (const Texture::Piece& piece : texture->mPieces) {
            if (piece.box.width == 0 || piece.box.page != mCleared) continue;
            if (texture->mSeen < since) {
                old.push_back(texture);
                break;
            }
            taken.push_back(piece.box);
        }
    for (Texture* texture : old) forget(*texture);
    mPages.tidy(mCleared, taken);
}

void Renderer::forget(Texture& texture) {
    for (Texture::Piece& piece : texture.mPieces)
        if (piece.box.width > 0) mPages.giveBack(std::exchange(piece.box, {}));
    std::erase(mArriving, &texture);
    mTextures.erase(&texture);
    texture.mRenderer = nullptr;
}

/// Reads what is not there yet in as many threads as it is worth.
void Renderer::upload() {
    std::vector<std::packaged_task<PagePicture()>> tasks;
    size_t pixels = 0;
    for (Texture* texture : mArriving) {
        if (texture->mPixels.valid()) continue;
        tasks.emplace_back([texture] { return PagePicture(texture->mSource()); });
        texture->mPixels = tasks.back().get_future();
        pixels += size_t(texture->mWidth * texture->mHeight);
    }
    std::atomic<size_t> next = 0;
    const auto read = [&] {
        for (size_t i; (i = next++) < tasks.size();) tasks[i]();
    };
    const size_t others = tasks.empty() ? 0 : tasks.size() - 1; // this thread reads too
    std::vector<std::jthread> threads(std::min({others, pixels / PIXELS_A_THREAD, THREADS}));
    for (std::jthread& thread : threads) thread = std::jthread(read);
    read();

    for (Texture* texture : mArriving) {
        const PagePicture picture = texture->mPixels.get();
        for (size_t i = 0; i < texture->mPieces.size(); ++i)
            bring(picture, texture->mPieces[i].box, int(i) % texture->mColumns * texture->mPieceWidth,
                  int(i) / texture->mColumns * texture->mPieceHeight);
    }
    mArriving.clear();
}

/// Fills a box with the part of the picture that begins there.
void Renderer::bring(const PagePicture& picture, const Pages::Box& box, int x, int y) {
    for (int i = 0; i < Pages::SIZES; ++i) {
        const auto& [width, height, pixels] = picture.sizes[size_t(i)];
        glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, box.x >> i, box.y >> i, box.page, box.width >> i,
                        box.height >> i, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                        &pixels[size_t((y >> i) * width + (x >> i)) * 4]);
    }
}

// --- Handing over ---

void Renderer::useProgram(unsigned features) {
    GLuint& program = mPrograms[features];
    if (!program) {
        program = glCreateProgram();
        for (const GLuint shader : {compile(GL_VERTEX_SHADER, features, VERTEX_SHADER),
                                    compile(GL_FRAGMENT_SHADER, features, FRAGMENT_SHADER)}) {
            glAttachShader(program, shader);
            glDeleteShader(shader);
        }
        glLinkProgram(program);
    }
    glUseProgram(program);
    const float x = 2 / (mPixel * float(mWidth)), y = 2 / (mPixel * float(mHeight));
    glUniform4f(glGetUniformLocation(program, "view"), x, y, -mPoints.width * x / 2, -mPoints.height * y / 2);
}

void Renderer::flush() {
    if (mCount == 0) return;
    ++mDraws;
    if (mCutting) {
        Clip& clip = mClips.back();
        for (size_t i = 0; i < mCount; ++i) {
            const Point place = mVertices[i].place;
            clip.low = {std::min(clip.low.x, place.x), std::min(clip.low.y, place.y)};
            clip.high = {std::max(clip.high.x, place.x), std::max(clip.high.y, place.y)};
        }
    }
    if (!mBare) {
        if (!mArriving.empty()) upload();
        useProgram(mCutting ? mFeatures | CUT : mFeatures);
        if (mBlend == Blend::Multiply)
            glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
        else if (mBlend == Blend::Nothing)
            glBlendFunc(GL_ZERO, GL_ONE);
        else
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mCount * sizeof(Vertex)), mVertices.data(), GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, GLsizei(mCount / 4 * 6), GL_UNSIGNED_SHORT, nullptr);
    }
    mCount = 0;
    mFeatures = 0;
}

Picture Renderer::read() {
    const size_t row = size_t(mWidth) * 4, rows = size_t(mHeight);
    Picture picture{mWidth, mHeight, std::vector<uint8_t>(row * rows)};
    if (mBare) return picture;
    flush();
    glReadPixels(0, 0, mWidth, mHeight, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    for (size_t low = 0, high = rows - 1; low < high; ++low, --high)
        std::swap_ranges(&picture.pixels[low * row], &picture.pixels[low * row] + row,
                         &picture.pixels[high * row]);
    for (size_t i = 3; i < picture.pixels.size(); i += 4) picture.pixels[i] = 255;
    return picture;
}

// The graphics card copies it: to read it back would stop the game for longer than a picture lasts.
void Renderer::keep() {
    flush();
    if (mBare) return;
    glBindTexture(GL_TEXTURE_2D_ARRAY, mKeptTexture);
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGB8, mArea.width, mArea.height, 1, 0, GL_RGB, GL_UNSIGNED_BYTE,
                 nullptr);
    glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, 0, mArea.x, mArea.y, mArea.width, mArea.height);
    glBindTexture(GL_TEXTURE_2D_ARRAY, mPageTexture);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::drawKept(uint8_t alpha) {
    flush();
    const Point corners[] = {
        {0, 0}, {mPoints.width, 0}, {mPoints.width, mPoints.height}, {0, mPoints.height}};
    Vertex* const quad = add(corners, 0, Shade::Normal, Texture::SMOOTH);
    constexpr uint16_t END = Pages::SIDE * PARTS;
    for (int i = 0; i < 4; ++i) {
        quad[i].u = i == 1 || i == 2 ? END : 0;
        quad[i].v = i < 2 ? 0 : END;
        quad[i].color = {255, 255, 255, alpha};
    }
    if (!mBare) glBindTexture(GL_TEXTURE_2D_ARRAY, mKeptTexture);
    flush();
    if (!mBare) glBindTexture(GL_TEXTURE_2D_ARRAY, mPageTexture);
}
