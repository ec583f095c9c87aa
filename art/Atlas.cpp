#include "art/Atlas.h"

#include "base/Files.h"
#include "base/Json.h"

namespace {
struct Box {
    int left, top, right, bottom; ///< the last two are outside
};

/// The part of the surface that is not clear.
Box trim(const Surface& surface) {
    const uint8_t* pixels = cairo_image_surface_get_data(surface.get());
    const int pitch = cairo_image_surface_get_stride(surface.get());
    const int width = cairo_image_surface_get_width(surface.get()),
              height = cairo_image_surface_get_height(surface.get());
    Box found{width, height, 0, 0};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (pixels[y * pitch + x * 4 + 3])
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1),
                         std::max(found.bottom, y + 1)};
    return found.left < found.right ? found : Box{0, 0, 1, 1};
}
}

void writeAtlas(const std::filesystem::path& name, const std::vector<Drawing>& drawings, float density) {
    std::string pictures;
    Json frames = Json::object();
    for (const Drawing& drawing : drawings) {
        const Surface whole = draw(drawing, density);
        const Box box = trim(whole);
        // A clear point around it makes its edges smooth when it turns. It begins at a whole point, or it
        // would look soft where it is not scaled. What joins others repeats its edges there.
        const int gap = int(density), left = (box.left / gap - 1) * gap, top = (box.top / gap - 1) * gap;
        const int width = box.right + gap - left, height = box.bottom + gap - top;
        const Surface trimmed = makeSurface(width, height);
        const Pen pen = penFor(trimmed);
        cairo_set_source_surface(pen.get(), whole.get(), -left, -top);
        if (drawing.joined) cairo_pattern_set_extend(cairo_get_source(pen.get()), CAIRO_EXTEND_PAD);
        cairo_paint(pen.get());
        cairo_surface_flush(trimmed.get());
        const std::string png = encodePng(trimmed);
        frames[drawing.frame] = {pictures.size(),
                                 png.size(),
                                 width,
                                 height,
                                 left,
                                 cairo_image_surface_get_height(whole.get()) - top - height,
                                 drawing.width * density,
                                 drawing.height * density};
        pictures += png;
    }
    writeFile(name.string() + ".pngs", pictures);
    writeFile(name.string() + ".plist",
              Json{{"pictures", name.filename().string() + ".pngs"}, {"density", density}, {"frames", frames}}
                  .dump());
}
