#include "tools/gallery/Sheet.h"

#include "base/Files.h"
#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Shapes.h"

Sheet::Sheet(Window& window, std::filesystem::path file, Size cell)
    : mWindow(window), mFile(std::move(file)), mCell(cell) {
    begin();
}

Sheet::~Sheet() {
    if (mCount) save();
}

void Sheet::add(const std::string& caption, const Ref<Node>& node, float low) {
    const Size window = engine().window();
    const int columns = int(window.width / mCell.width), rows = int(window.height / mCell.height);
    const Point place{float(mCount % columns) * mCell.width,
                      window.height - float(mCount / columns + 1) * mCell.height};
    ++mCount;
    node->setPosition(place + Point{mCell.width / 2, low});
    mScene->add(node);
    const auto label = make<Label>(caption, 9);
    label->setColor({74, 42, 12});
    label->setPosition(place + Point{mCell.width / 2, 13});
    mScene->add(label);
    if (mCount == columns * rows) save(), begin();
}

void Sheet::begin() {
    mScene = makeLayer();
    mScene->add(make<ColorLayer>(Color{190, 222, 150}));
    engine().director.replace(mScene);
    engine().tick();
    mCount = 0;
}

void Sheet::save() {
    const std::string number = ++mPage == 1 ? "" : text("_", mPage);
    writeFile(text(mFile.string(), number, ".png"), encodePng(mWindow.picture()));
}

Ref<Sprite> photograph(Window& window) {
    const auto frame = make<Frame>();
    frame->texture = make<Texture>(window.picture());
    frame->size = engine().window();
    frame->trimmed = {0, 0, frame->size.width, frame->size.height};
    return make<Sprite>(frame);
}
