#include "art/Atlas.h"

#include "base/Files.h"
#include "base/Json.h"

namespace {
constexpr float SIDE = 1024;
/// Pictures may be shown at a quarter of their size without a trace of their neighbours.
constexpr float GAP = 4;

struct Box {
    int left, top, right, bottom; ///< the last two are outside
};

/// The part of the surface inside the box that is not clear.
Box trim(const Surface& surface, Box box) {
    const uint8_t* pixels = cairo_image_surface_get_data(surface.get());
    const int pitch = cairo_image_surface_get_stride(surface.get());
    Box found{box.right, box.bottom, box.left, box.top};
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x)
            if (pixels[y * pitch + x * 4 + 3])
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1),
                         std::max(found.bottom, y + 1)};
    return found.left < found.right ? found : Box{box.left, box.top, box.left + 1, box.top + 1};
}
}

std::vector<Spot> arrange(const std::vector<Drawing>& drawings) {
    // Rows of pictures, the tallest first.
    std::vector<size_t> order(drawings.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = i;
    std::stable_sort(order.begin(), order.end(),
                     [&](size_t a, size_t b) { return drawings[a].height > drawings[b].height; });
    struct Row {
        int page;
        float y, height, x;
    };
    std::vector<Row> rows;
    std::vector<float> used; ///< height of each page
    std::vector<Spot> spots(drawings.size());
    for (const size_t i : order) {
        const float width = std::ceil(drawings[i].width) + GAP, height = std::ceil(drawings[i].height) + GAP;
        if (width > SIDE || height > SIDE)
            throw std::runtime_error("too large for an atlas: " + drawings[i].frame);
        auto row = std::find_if(rows.begin(), rows.end(), [&](const Row& one) {
            return one.x + width <= SIDE && height <= one.height && height > one.height * 0.7f;
        });
        if (row == rows.end()) {
            size_t page = 0;
            while (page < used.size() && used[page] + height > SIDE) ++page;
            if (page == used.size()) used.push_back(0);
            row = rows.insert(rows.end(), {int(page), used[page], height, 0});
            used[page] += height;
        }
        spots[i] = {row->page, row->x, row->y};
        row->x += width;
    }
    return spots;
}

void writePage(const std::filesystem::path& name, const std::vector<Drawing>& drawings,
               const std::vector<Spot>& spots, int page, float density) {
    float width = 0, height = 0;
    for (size_t i = 0; i < drawings.size(); ++i) {
        if (spots[i].page != page) continue;
        width = std::max(width, spots[i].x + std::ceil(drawings[i].width));
        height = std::max(height, spots[i].y + std::ceil(drawings[i].height));
    }
    const Surface sheet = makeSurface(int(width * density), int(height * density));
    const Pen pen = penFor(sheet);
    Json frames = Json::object();
    for (size_t i = 0; i < drawings.size(); ++i) {
        if (spots[i].page != page) continue;
        const Surface picture = draw(drawings[i], density);
        const int x = int(spots[i].x * density), y = int(spots[i].y * density);
        cairo_set_source_surface(pen.get(), picture.get(), x, y);
        cairo_paint(pen.get());
        cairo_surface_flush(picture.get());
        const int across = cairo_image_surface_get_width(picture.get());
        const int down = cairo_image_surface_get_height(picture.get());
        const Box box = trim(picture, {0, 0, across, down});
        frames[drawings[i].frame] = {
            x + box.left, y + box.top,       box.right - box.left,        box.bottom - box.top,
            box.left,     down - box.bottom, drawings[i].width * density, drawings[i].height * density};
    }
    cairo_surface_flush(sheet.get());
    writeFile(name.string() + ".png", encodePng(sheet));
    writeFile(name.string() + ".plist",
              Json{{"picture", name.filename().string() + ".png"}, {"density", density}, {"frames", frames}}
                  .dump());
}
