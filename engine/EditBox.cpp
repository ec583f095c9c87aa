#include "engine/EditBox.h"

#include "base/Text.h"
#include "engine/Engine.h"

EditBox::EditBox(Size size, const std::string& background, float fontSize)
    : mLabel(make<Label>("", fontSize)), mPlaceholder(make<Label>("", fontSize)),
      mCursor(make<ColorLayer>(WHITE, Size{2, fontSize * 1.2f})),
      mSelection(make<ColorLayer>(Color{90, 160, 255, 120}, Size{0, fontSize * 1.2f})),
      mWindow(make<ClipNode>(make<ColorLayer>(WHITE, size))) {
    if (!background.empty()) mBackground = make<NineSlice>(background);
    for (const Ref<Node>& part :
         {Ref<Node>(mSelection), Ref<Node>(mPlaceholder), Ref<Node>(mLabel), Ref<Node>(mCursor)}) {
        part->setAnchor({0, 0.5});
        mWindow->add(part);
    }
    mPlaceholder->setOpacity(120);
    mSelection->setVisible(false);
    setAnchor({0.5, 0.5});
    setDrawing(true); // its opacity is not handed on to children
    setSize(size);

    setTouch(
        {.began =
             [this](const Touch& touch) { return containsWindow(touch.at) ? Claim::Take : Claim::Ignore; },
         .ended =
             [this](const Touch& touch) {
                 if (containsWindow(touch.at)) begin();
             }});
    onExit([this] { end(); });
    mInput = {.typed = [this](const std::string& text) { type(text); },
              .composed = [this](const std::string& text) { mComposed = text, show(); },
              .erased = [this] { eraseLast(); },
              .done = [this] { finish(); },
              .selected = [this] { select(true); },
              .place =
                  [this] {
                      const Size whole = this->size();
                      const Point low = toWindow({0, 0}), high = toWindow({whole.width, whole.height});
                      return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
                  }};
}

void EditBox::setSize(Size size) {
    Node::setSize(size);
    mWindow->setSize(size);
    mWindow->stencil()->setSize(size);
    if (mBackground) mBackground->setSize(size), mBackground->setPosition(size.width / 2, size.height / 2);
    show();
}

void EditBox::setText(const std::string& text) {
    mText = text;
    mComposed.clear();
    select(false);
}

void EditBox::setPlaceholder(const std::string& text) {
    mPlaceholder->setText(text);
    show();
}

void EditBox::begin() {
    if (editing()) return;
    if (engine().textInput()) engine().textInput()->done(); // another box
    mOutside = makeLayer();
    mOutside->setTouch({.began = [this](const Touch& touch) {
        if (!containsWindow(touch.at)) finish();
        return Claim::Ignore;
    }});
    engine().director.scene().add(mOutside, INFINITY);
    engine().setTextInput(&mInput);
    show();
    raise(Event::Begin);
}

void EditBox::end() {
    if (!editing()) return;
    engine().setTextInput(nullptr);
    std::exchange(mOutside, nullptr)->remove();
    mComposed.clear();
    select(false);
}

void EditBox::finish() {
    end();
    raise(Event::End);
}

void EditBox::type(const std::string& text) {
    mComposed.clear();
    if (mSelection->visible()) mText.clear();
    mSelection->setVisible(false);
    size_t fits = 0;
    for (int count = int(decodeUtf8(mText).size()); fits < text.size(); ++count) {
        if (mMaxLength && count >= mMaxLength) break;
        fits += characterLength(text, fits);
    }
    mText.append(text, 0, fits);
    show();
    if (fits) raise(Event::Change);
}

void EditBox::eraseLast() {
    if (mText.empty()) return;
    const bool all = mSelection->visible();
    mSelection->setVisible(false);
    char last;
    do {
        last = mText.back();
        mText.pop_back();
    } while (!mText.empty() && (all || (last & 0xC0) == 0x80)); // the later bytes of a character
    show();
    raise(Event::Change);
}

void EditBox::select(bool all) {
    mSelection->setVisible(all && !mText.empty());
    show();
}

void EditBox::raise(Event event) {
    const auto handler = mOnEvent; // it may put another in its place
    if (handler) handler(*this, event);
}

void EditBox::show() {
    const float edge = 10, middle = size().height / 2;
    mPlaceholder->setVisible(mText.empty() && mComposed.empty());
    mPlaceholder->setPosition(edge, middle);
    mLabel->setText(mText + mComposed);
    const float width = mLabel->size().width, room = size().width - 2 * edge;
    const float from = editing() ? std::min(edge, edge + room - width) : edge; // the end is in view
    mLabel->setPosition(from, middle);
    mCursor->setPosition(from + width + 1, middle);
    mSelection->setPosition(from, middle);
    mSelection->setSize({width, mSelection->size().height});
}

void EditBox::draw(Renderer& renderer, const Transform& world, Color color) {
    const float opacity = float(color.a) / 255;
    mPlaceholder->setColor(mLabel->color());
    mCursor->setColor(mLabel->color());
    mCursor->setVisible(editing() && engine().scheduler.steps() / 30 % 2 == 0);
    if (mBackground) mBackground->visit(renderer, world, opacity);
    mWindow->visit(renderer, world, opacity);
}
