#include "engine/Renderer.h"

#include "base/Text.h"

#include <GLES3/gl3.h>

namespace {
/// Handles of textures that are gone; the renderer deletes them, since only it may call OpenGL.
std::vector<GLuint> forgotten;

constexpr const char* VERTEX_SHADER = R"(#version 300 es
uniform vec4 view;
layout(location = 0) in vec2 corner;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 color;
layout(location = 3) in uvec2 kind;
out vec2 at;
out vec4 tint;
flat out uvec2 what;
void main() {
    gl_Position = vec4(corner * view.xy + view.zw, 0.0, 1.0);
    at = place;
    tint = color;
    what = kind;
}
)";

/// `what` holds the slot of the texture and the shade.
std::string fragmentShader(size_t slots, bool cut) {
    std::string sample = "texture(pages[0], at)";
    for (size_t i = 1; i < slots; ++i)
        sample = text("what.x == ", i, "u ? texture(pages[", i, "], at) : ", sample);
    return text(R"(#version 300 es
precision mediump float;
precision highp int;
uniform sampler2D pages[)",
                std::max<size_t>(slots, 1), R"(];
in vec2 at;
in vec4 tint;
flat in uvec2 what;
out vec4 pixel;
void main() {
    vec4 art = )",
                slots ? sample : "vec4(1.0)", R"(;
    vec3 color = tint.rgb;
    if (what.y != 0u) {
        if (what.y == 1u) art.rgb = vec3(dot(art.rgb, vec3(0.3, 0.59, 0.11)));
        if (what.y == 2u) art.rgb = (art.rgb + color * art.a) * 0.5, color = vec3(1.0);
        if (what.y == 3u) art = vec4(1.0);
        if (what.y == 4u) art = vec4(art.r);
    }
)",
                cut ? "    if (art.a <= 0.0) discard;\n" : "", R"(
    pixel = vec4(art.rgb * color, art.a) * tint.a;
}
)");
}

GLuint compile(GLenum kind, const std::string& source) {
    const GLuint shader = glCreateShader(kind);
    const char* code = source.c_str();
    glShaderSource(shader, 1, &code, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        char why[1000] = "";
        glGetShaderInfoLog(shader, sizeof why, nullptr, why);
        throw std::runtime_error(text("shader: ", why));
    }
    return shader;
}
}

Texture::~Texture() {
    if (mHandle) forgotten.push_back(mHandle);
}

Renderer::Renderer(bool bare) : mBare(bare) {
    mVertices.reserve(MOST_QUADS * 4);
    if (bare) return;

    std::vector<uint32_t> indices;
    for (uint32_t i = 0; i < MOST_QUADS * 4; i += 4)
        indices.insert(indices.end(), {i, i + 1, i + 2, i, i + 2, i + 3});
    glGenVertexArrays(1, &mArray);
    glBindVertexArray(mArray);
    glGenBuffers(2, mBuffers);
    glBindBuffer(GL_ARRAY_BUFFER, mBuffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mBuffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(),
                 GL_STATIC_DRAW);
    const auto attribute = [](GLuint index, GLint count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, count, type, type != GL_FLOAT, sizeof(Vertex),
                              reinterpret_cast<void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(Vertex, place));
    attribute(1, 2, GL_UNSIGNED_SHORT, offsetof(Vertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
    glEnableVertexAttribArray(3);
    glVertexAttribIPointer(3, 2, GL_UNSIGNED_BYTE, sizeof(Vertex),
                           reinterpret_cast<void*>(offsetof(Vertex, slot)));
}

Renderer::~Renderer() {
    if (mBare) return;
    for (const auto& [kind, program] : mPrograms) glDeleteProgram(program);
    glDeleteBuffers(2, mBuffers);
    glDeleteVertexArrays(1, &mArray);
}

void Renderer::begin(Size points, int pixelWidth, int pixelHeight) {
    mPoints = points, mWidth = pixelWidth, mHeight = pixelHeight;
    mDraws = 0;
    if (mBare) return;
    glDeleteTextures(GLsizei(forgotten.size()), forgotten.data());
    forgotten.clear();
    glViewport(0, 0, mWidth, mHeight);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    const float scale = std::min(float(mWidth) / points.width, float(mHeight) / points.height);
    const auto left = int((float(mWidth) - points.width * scale) / 2);
    const auto low = int((float(mHeight) - points.height * scale) / 2);
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, low, mWidth - 2 * left, mHeight - 2 * low);
    glEnable(GL_BLEND);
    setBlend(Blend::Normal);
}

void Renderer::end() { flush(); }

int Renderer::slotOf(Texture& texture) {
    if (texture.mBatch == mBatch) return texture.mSlot;
    if (mSlots.size() == MOST_SLOTS) flush();
    texture.mBatch = mBatch;
    texture.mSlot = int(mSlots.size());
    mSlots.push_back(&texture);
    return texture.mSlot;
}

void Renderer::put(const Transform& world, Point corner, Point place, Color color, int slot, Shade shade) {
    mVertices.push_back({world(corner),
                         uint16_t(place.x * 65535 + 0.5f),
                         uint16_t(place.y * 65535 + 0.5f),
                         color,
                         uint8_t(slot),
                         uint8_t(shade),
                         {}});
}

void Renderer::quad(Texture* texture, const Point (&corners)[4], const Point (&places)[4],
                    const Transform& world, Color color, Shade shade) {
    if (color.a == 0 && !mCutting) return;
    if (mVertices.size() == MOST_QUADS * 4) flush();
    const int slot = texture ? slotOf(*texture) : 0;
    for (int i = 0; i < 4; ++i) put(world, corners[i], places[i], color, slot, shade);
}

void Renderer::box(const Transform& world, const Rect& box, const std::array<Color, 4>& colors) {
    if (mVertices.size() == MOST_QUADS * 4) flush();
    const Point corners[] = {
        {box.x, box.y}, {box.right(), box.y}, {box.right(), box.top()}, {box.x, box.top()}};
    for (size_t i = 0; i < 4; ++i) put(world, corners[i], {}, colors[i], 0, Shade::Solid);
}

void Renderer::fan(const Transform& world, std::span<const Point> points, Color color) {
    // Two triangles of the fan make one quad.
    for (size_t i = 1; i + 1 < points.size(); i += 2)
        quad(nullptr, {points[0], points[i], points[i + 1], points[std::min(i + 2, points.size() - 1)]}, {},
             world, color, Shade::Solid);
}

void Renderer::line(const Transform& world, Point from, Point to, float width, Color color) {
    const Point way = to - from;
    const float length = way.length();
    if (length == 0) return;
    const Point side = Point{-way.y, way.x} * (width / 2 / length);
    quad(nullptr, {from - side, to - side, to + side, from + side}, {}, world, color, Shade::Solid);
}

void Renderer::setBlend(Blend blend) {
    if (blend != mBlend) flush();
    mBlend = blend;
}

void Renderer::beginStencil(bool inverted) {
    flush();
    mCutting = true;
    if (mBare) return;
    glEnable(GL_STENCIL_TEST);
    glColorMask(false, false, false, false);
    if (inverted) fillStencil(mClips, GL_EQUAL, GL_INCR);
    glStencilFunc(GL_EQUAL, inverted ? mClips + 1 : mClips, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, inverted ? GL_DECR : GL_INCR);
}

void Renderer::beginClip() {
    flush();
    mCutting = false;
    ++mClips;
    if (mBare) return;
    glColorMask(true, true, true, true);
    glStencilFunc(GL_EQUAL, mClips, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

void Renderer::endClip() {
    flush();
    --mClips;
    if (mBare) return;
    glColorMask(false, false, false, false);
    fillStencil(mClips, GL_LESS, GL_REPLACE);
    glColorMask(true, true, true, true);
    glStencilFunc(GL_EQUAL, mClips, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    if (mClips == 0) glDisable(GL_STENCIL_TEST);
}

void Renderer::fillStencil(int reference, unsigned comparison, unsigned operation) {
    glStencilFunc(comparison, reference, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, operation);
    box({}, {0, 0, mPoints.width, mPoints.height}, {});
    flush();
}

void Renderer::upload(Texture& texture) {
    const bool isNew = !texture.mHandle, isPage = !texture.mMask.empty();
    if (isNew) {
        ++mTexturesMade;
        glGenTextures(1, &texture.mHandle);
    }
    glBindTexture(GL_TEXTURE_2D, texture.mHandle);
    if (isNew) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        // Art is often shown much smaller than it is; the gaps between atlas pictures allow two halvings.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, isPage ? 0 : 2);
        texture.mSmoothNow = !texture.mSmooth;
    }
    if (isPage) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        if (isNew)
            glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, texture.mWidth, texture.mHeight, 0, GL_RED,
                         GL_UNSIGNED_BYTE, texture.mMask.data());
        else if (texture.mNewTo > texture.mNewFrom)
            glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture.mNewFrom, texture.mWidth,
                            texture.mNewTo - texture.mNewFrom, GL_RED, GL_UNSIGNED_BYTE,
                            &texture.mMask[size_t(texture.mNewFrom) * size_t(texture.mWidth)]);
        texture.mNewFrom = texture.mNewTo = 0;
    } else if (isNew) {
        texture.readPixels();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture.mWidth, texture.mHeight, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, texture.mPicture.pixels.data());
        glGenerateMipmap(GL_TEXTURE_2D);
        texture.mPicture = {};
    }
    if (texture.mSmoothNow != texture.mSmooth) {
        texture.mSmoothNow = texture.mSmooth;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, texture.mSmooth ? GL_LINEAR : GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                        !texture.mSmooth ? GL_NEAREST
                        : isPage         ? GL_LINEAR
                                         : GL_LINEAR_MIPMAP_NEAREST);
    }
}

void Renderer::useProgram(size_t slots, bool cut) {
    while (slots & (slots - 1)) ++slots; // a few sizes are enough
    GLuint& program = mPrograms[{slots, cut}];
    if (!program) {
        program = glCreateProgram();
        for (const auto& [kind, source] : {std::pair<GLenum, std::string>{GL_VERTEX_SHADER, VERTEX_SHADER},
                                           {GL_FRAGMENT_SHADER, fragmentShader(slots, cut)}}) {
            const GLuint shader = compile(kind, source);
            glAttachShader(program, shader);
            glDeleteShader(shader);
        }
        glLinkProgram(program);
        glUseProgram(program);
        for (size_t i = 0; i < slots; ++i)
            glUniform1i(glGetUniformLocation(program, text("pages[", i, "]").c_str()), int(i));
    }
    glUseProgram(program);
    const float scale = std::min(float(mWidth) / mPoints.width, float(mHeight) / mPoints.height);
    const float x = 2 * scale / float(mWidth), y = 2 * scale / float(mHeight);
    glUniform4f(glGetUniformLocation(program, "view"), x, y, -mPoints.width * x / 2, -mPoints.height * y / 2);
}

void Renderer::flush() {
    if (mVertices.empty()) return;
    ++mDraws;
    if (!mBare) {
        for (size_t i = 0; i < mSlots.size(); ++i) {
            glActiveTexture(GLenum(GL_TEXTURE0 + i));
            upload(*mSlots[i]);
        }
        useProgram(mSlots.size(), mCutting);
        if (mBlend == Blend::Multiply)
            glBlendFunc(GL_DST_COLOR, GL_ONE_MINUS_SRC_ALPHA);
        else if (mBlend == Blend::Nothing)
            glBlendFunc(GL_ZERO, GL_ONE);
        else
            glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mVertices.size() * sizeof(Vertex)), mVertices.data(),
                     GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, GLsizei(mVertices.size() / 4 * 6), GL_UNSIGNED_INT, nullptr);
    }
    mVertices.clear();
    mSlots.clear();
    ++mBatch;
}

Picture Renderer::read() {
    Picture picture{mWidth, mHeight, std::vector<uint8_t>(size_t(mWidth) * size_t(mHeight) * 4)};
    if (mBare) return picture;
    glReadPixels(0, 0, mWidth, mHeight, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    const size_t row = size_t(mWidth) * 4;
    for (size_t low = 0, high = size_t(mHeight) - 1; low < high; ++low, --high)
        std::swap_ranges(&picture.pixels[low * row], &picture.pixels[low * row] + row,
                         &picture.pixels[high * row]);
    for (size_t i = 3; i < picture.pixels.size(); i += 4) picture.pixels[i] = 255;
    return picture;
}
