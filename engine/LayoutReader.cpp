/*
 * Turns layout files into trees of nodes with members, button callbacks and timelines. The Layout
 * constructor gets a parsed file from open and hands it to Reader, which goes down the elements:
 * readChildren, readElement, makeNode, and again for what stands inside. A nested layout comes
 * from load, which runs the same path for its own file. Element notes each attribute that is asked
 * for, and finish refuses the rest, so everything must be read before finish. Parsed files and the
 * pointer to the kit are shared by all layouts.
 */
#include "base/Text.h"
#include "engine/EditBox.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/ListView.h"

#include <pugixml.hpp>

namespace {
// --- Files ---

struct File {
    // The bytes are kept after parsing because fail counts lines in them.
    std::string path, bytes;
    std::filesystem::file_time_type written;
    pugi::xml_document xml;

    // pugixml answers -1 for a place it does not know; that counts as the start of the file.
    [[noreturn]] void fail(ptrdiff_t place, const std::string& message) const {
        throw BrokenFile(
            path, text(path, ":", lineAt(bytes, size_t(std::max(place, ptrdiff_t(0)))), ": ", message));
    }
};

/// What the game and other layouts ask a layout for: members, callbacks, timelines and looks.
std::set<std::string> offersOf(const pugi::xml_node& element) {
    std::set<std::string> offers;
    // An element with name="Title" offers "name Title". The kind of element is left out, so a
    // member may move or become another kind of node.
    for (const char* kind : {"name", "tag", "file", "click", "call"})
        if (const auto attribute = element.attribute(kind)) offers.insert(text(kind, ' ', attribute.value()));
    if (element.attribute("is")) offers.insert(text("look ", element.name()));
    for (const pugi::xml_node child : element.children()) offers.merge(offersOf(child));
    return offers;
}

/// An update may change a layout and add to it, but whatever the packaged one has is asked for.
void checkOffers(const File& file) {
    pugi::xml_document packaged;
    const std::string behind = engine().files.behind(file.path);
    if (behind.empty() || !packaged.load_file(behind.c_str())) return;
    const auto offers = offersOf(file.xml);
    for (const std::string& offer : offersOf(packaged))
        if (!offers.contains(offer)) file.fail(0, "lacks the " + offer);
}

/// A file is parsed once, and again when it has changed. Null when there is none.
const File* open(const std::string& name) {
    static std::unordered_map<std::string, std::vector<std::unique_ptr<File>>> files;
    // "ccbUI/message" is tried as .ccbi, then as .ExportJson; a name with a dot, like
    // "ccbUI/kit.xml", is taken as it stands.
    const bool whole = name.find('.') != name.npos;
    std::string path = engine().files.find(whole ? name : name + ".ccbi");
    if (path.empty() && !whole) path = engine().files.find(name + ".ExportJson");
    if (path.empty()) return nullptr;

    // A File lies behind a pointer, so it stays in place when the list grows; Element and `kit`
    // refer to it.
    auto& versions = files[path]; // older ones stay: a layout may just be read from them
    const auto written = std::filesystem::last_write_time(path);
    if (!versions.empty() && versions.back()->written == written) return versions.back().get();
    auto file = std::make_unique<File>();
    file->path = path;
    file->bytes = readFile(path).value_or("");
    file->written = written;
    const auto result = file->xml.load_buffer(file->bytes.data(), file->bytes.size());
    if (!result) file->fail(result.offset, result.description());
    checkOffers(*file);
    // Kept only when parsing and the check went well, so a broken file is read and reported anew
    // at the next try.
    versions.push_back(std::move(file));
    return versions.back().get();
}

/// The looks and inks that all layouts share; null when there are none.
const File* kit = nullptr;

/// The look, or the ink of this name.
pugi::xml_node findLook(const char* tag) {
    // An empty pugixml node answers empty attributes and children, so callers need not ask whether
    // there is a kit.
    return kit ? kit->xml.document_element().child(tag) : pugi::xml_node();
}
pugi::xml_node findInk(const std::string& name) {
    return kit ? kit->xml.document_element().find_child_by_attribute("ink", "name", name.c_str())
               : pugi::xml_node();
}

// --- What attributes say ---

std::optional<bool> toTruth(const std::string& text) {
    return text == "yes" ? std::optional(true) : text == "no" ? std::optional(false) : std::nullopt;
}

/// A length like "20", "50%" or "100%-40", the latter two of a whole.
std::optional<float> toLength(std::string_view text, float whole) {
    const size_t percent = text.find('%');
    const std::string_view rest = percent == text.npos ? text : text.substr(percent + 1);
    // "100%-40" of 300 gives 100 / 100 * 300 - 40 = 260. Without a percent sign the share is 0 and
    // the number stands alone.
    const auto share = percent == text.npos ? 0 : toNumber(text.substr(0, percent));
    const auto more = rest.empty() ? 0 : toNumber(rest);
    if (!share || !more) return {};
    return float(*share / 100 * whole + *more);
}

std::optional<Point> toPoint(const std::string& text, Size whole) {
    const auto parts = splitAll(text, ' ');
    if (parts.size() != 2) return {};
    const auto x = toLength(parts[0], whole.width), y = toLength(parts[1], whole.height);
    if (!x || !y) return {};
    return Point{*x, *y};
}

/// One number for both directions, or one for each.
std::optional<Point> toScale(const std::string& text) {
    if (const auto both = toNumber(text)) return Point{float(*both), float(*both)};
    return toPoint(text, {});
}

constexpr Point MIDDLE{0.5, 0.5};

/// The side or corner that a place belongs to: "left", "top right".
std::optional<Point> toAnchor(const std::string& text) {
    Point anchor = MIDDLE;
    for (const std::string& side : splitAll(text, ' ')) {
        if (side == "left" || side == "right")
            anchor.x = side == "right";
        else if (side == "top" || side == "bottom")
            anchor.y = side == "top";
        else
            return {};
    }
    return anchor;
}

/// "#rrggbb", "#rrggbbaa" or the name of an ink.
std::optional<Color> toColor(const std::string& text) {
    if (!text.starts_with('#')) {
        // An ink may name another ink as its colour, as its text is read by the same function.
        const pugi::xml_node ink = findInk(text);
        return ink ? toColor(ink.attribute("color").value()) : std::nullopt;
    }
    const auto number = toNumber("0x" + text.substr(1));
    if (!number || (text.size() != 7 && text.size() != 9)) return {};
    // Six digits get full opacity: "#ff8000" moves up one byte to ff8000ff.
    const auto code = uint32_t(text.size() == 9 ? *number : *number * 256 + 255);
    return Color{uint8_t(code >> 24), uint8_t(code >> 16), uint8_t(code >> 8), uint8_t(code)};
}

/// The sum of the control events in a list like "1 32 64".
std::optional<int> toEvents(const std::string& text) {
    int events = 0;
    for (const std::string& one : splitAll(text, ' ')) {
        const int event = int(toNumber(one).value_or(0));
        if (event != TOUCH_DOWN && event != RELEASE_INSIDE && event != RELEASE_OUTSIDE
            && event != TOUCH_CANCEL)
            return {};
        events |= event;
    }
    return events;
}

/// A reader of one of these words.
template <class T> auto oneOf(const std::map<std::string, T>& words) {
    // The table is held by reference and must outlive the reader; FROM and EASES live as long as
    // the program.
    return [&words](const std::string& text) {
        const auto found = words.find(text);
        return found == words.end() ? std::nullopt : std::optional(found->second);
    };
}
const std::map<std::string, ProgressTimer::Kind> FROM = {
    {"left", ProgressTimer::Kind::FromLeft},     {"right", ProgressTimer::Kind::FromRight},
    {"bottom", ProgressTimer::Kind::FromBottom}, {"top", ProgressTimer::Kind::FromTop},
    {"centre", ProgressTimer::Kind::Radial},
};
const std::map<std::string, Ease> EASES = {
    {"in", Ease::In},
    {"out", Ease::Out},
    {"in-out", Ease::InOut},
    {"back", Ease::Back},
};

// --- Elements ---

/// What stands for marks like "{n}" in attributes.
using Numbers = std::map<std::string, int>;

/// An element of a layout file. Its tag names a kind of node, or a look of the kit, which stands for a kind
/// and some of its attributes.
class Element {
public:
    // A tag that the kit knows as a look takes its kind from there, one step only: a look must
    // name a plain kind, not another look.
    Element(const File& from, pugi::xml_node node, const Numbers& marks = {})
        : file(from), own(node), look(findLook(node.name())), numbers(marks),
          kind(look ? look.attribute("is").value() : node.name()) {}

    const File& file;
    const pugi::xml_node own, look;
    const Numbers numbers;
    const std::string kind;

    [[noreturn]] void fail(const std::string& message) const { file.fail(own.offset_debug(), message); }

    /// The attribute's text; the element's own goes before the look's.
    std::optional<std::string> find(const std::string& name) {
        mAsked.push_back(name);
        const pugi::xml_attribute mine = own.attribute(name.c_str());
        const pugi::xml_attribute found = mine ? mine : look.attribute(name.c_str());
        if (!found) return {};
        std::string value = found.value();
        // With "{n}" at 3, "Drop{n}" becomes "Drop3". The loop ends because a number never holds a
        // mark, which has braces.
        for (const auto& [mark, number] : numbers)
            for (size_t at; (at = value.find(mark)) != value.npos;)
                value.replace(at, mark.size(), std::to_string(number));
        return value;
    }
    std::string get(const std::string& name) { return find(name).value_or(""); }

    /// The attribute as `parse` understands it, if it is there.
    template <class Parse> auto read(const std::string& name, Parse parse) {
        const auto value = find(name);
        const auto result = value ? parse(*value) : std::nullopt;
        // An absent attribute leaves the choice to the caller's fallback; one that is there but
        // unreadable is an error.
        if (value && !result) fail(text("cannot read ", name, "=\"", *value, '"'));
        return result;
    }
    float number(const std::string& name, float fallback) {
        return float(read(name, toNumber).value_or(fallback));
    }
    bool yes(const std::string& name, bool fallback) { return read(name, toTruth).value_or(fallback); }
    std::optional<Point> place(const std::string& name, Size whole) {
        return read(name, [&](const std::string& value) { return toPoint(value, whole); });
    }
    std::optional<Size> size(const std::string& name, Size whole) {
        const auto corner = place(name, whole);
        return corner ? std::optional(Size{corner->x, corner->y}) : std::nullopt;
    }

    /// The text in the player's language.
    std::string caption() {
        const std::string mine = "text-" + engine().language;
        bool translated = false;
        for (const pugi::xml_attribute attribute : own.attributes())
            if (std::string_view(attribute.name()).starts_with("text-")) {
                // Other languages are marked as asked for, or finish would refuse them.
                mAsked.push_back(attribute.name());
                translated = true;
            }
        // Once an element has a translation it needs the player's: "text-en" alone fails when the
        // language is "de", rather than show the wrong one.
        if (translated && !own.attribute(mine.c_str())) fail("no " + mine);
        return get(translated ? mine : "text");
    }

    /// Throws when there is an attribute that nobody has asked for.
    void finish() const {
        for (const pugi::xml_node node : {own, look})
            for (const pugi::xml_attribute attribute : node.attributes())
                if (std::ranges::find(mAsked, attribute.name()) == mAsked.end())
                    fail(text('<', own.name(), "> has no ", attribute.name()));
    }

private:
    // The constructor reads "is" without find, so it counts as asked for from the start.
    std::vector<std::string> mAsked{"is"};
};

/// How text looks. An element hands it on to all below.
struct TextStyle {
    Color color = WHITE;
    std::optional<Color> edge;
    float font = 24;

    void read(Element& element) {
        font = element.number("font", font);
        const auto ink = element.read("ink", toColor);
        if (!ink) return;
        color = *ink;
        // A new ink brings its own edge or none. The edge of an element further up is not kept,
        // nor when `ink` is a colour like "#ffffff".
        edge = toColor(findInk(element.get("ink")).attribute("edge").value());
    }
    void apply(Label& label) const {
        label.setFont(Label::FONT, font);
        label.setColor(color);
        if (edge) label.setOutline(*edge, font / 10);
    }
};
}

/// Fills a layout from its file.
struct Layout::Reader {
    Layout& layout;
    std::unordered_map<std::string, Ref<Node>> nested = {}; ///< members of nested files
    std::string first = {};                                 ///< timeline that starts by itself

    void readFile(const File& file) {
        Element root(file, file.xml.document_element());
        if (root.kind != "layout") root.fail("a layout file begins with <layout>");
        for (const std::string& atlas : splitAll(root.get("atlas"), ' '))
            if (!atlas.empty()) engine().frames.load(atlas);
        // Percentages are of the window. Without a size the layout is empty, so a child sized "50%
        // 50%" comes to nothing and fails.
        layout.setSize(root.size("size", engine().window()).value_or(Size{}));
        layout.setAnchor(root.read("anchor", toAnchor).value_or(MIDDLE));
        TextStyle style;
        style.read(root);
        root.finish();

        readChildren(file, root.own, layout, style, {});
        // merge leaves names that are already there, which puts the layout's own members first. It
        // must come before the timelines, whose keys may name members of nested files.
        layout.mMembers.merge(nested);
        for (const pugi::xml_node timeline : root.own.children("timeline"))
            readTimeline(Element(file, timeline));
        if (layout.mTimelines.empty()) return;
        layout.setAnimated();
        // Started after the last timeline is stored, as mRunning points into mTimelines. Callbacks
        // are bound later, in load; no call is lost, since playAnimation runs none itself.
        if (!first.empty()) layout.playAnimation(first);
    }

    void readChildren(const File& file, pugi::xml_node of, Node& parent, const TextStyle& style,
                      const Numbers& numbers) {
        for (const pugi::xml_node child : of.children())
            if (child.type() == pugi::node_element && std::string_view(child.name()) != "timeline")
                readElement(Element(file, child, numbers), parent, style);
    }

    // Element and style are copies: what is read into the style reaches the children, not the
    // elements beside it.
    void readElement(Element element, Node& parent, TextStyle style) {
        style.read(element);
        const Size whole = parent.size();
        const auto place = element.place("at", whole);
        const auto size = element.size("size", whole);
        if (size && element.kind != "label" && (size->width <= 0 || size->height <= 0))
            element.fail("nothing is left of its size; has the parent one?");
        // A container without "size" covers its parent, unless "at" puts it somewhere; then it has
        // no size of its own.
        const Ref<Node> node = makeNode(element, style, size, size.value_or(place ? Size{} : whole));

        const auto anchor = element.read("anchor", toAnchor);
        // Nested layouts and armatures keep the anchor they came with unless one is written down.
        if (anchor || (element.kind != "layout" && element.kind != "armature"))
            node->setAnchor(anchor.value_or(MIDDLE));
        node->setPosition(place.value_or(Point{whole.width / 2, whole.height / 2}));
        const Point scale = element.read("scale", toScale).value_or(Point{1, 1});
        // Multiplied, because makePicture may have scaled a sprite to its size: a scale of 0.5
        // from there and "2" here make 1.
        node->setScale(node->scaleX() * scale.x, node->scaleY() * scale.y);
        node->setRotation(element.number("rotation", 0));
        if (const auto opacity = element.read("opacity", toNumber)) node->setOpacity(int(*opacity));
        node->setVisible(element.yes("visible", true));
        parent.add(node, element.number("z", 0), int(element.number("tag", 0)));
        // In a grid the name needs a mark like "{n}", or the second cell fails here.
        if (const auto name = element.find("name"); name && !layout.mMembers.emplace(*name, node).second)
            element.fail(text("there are two ", *name));

        if (element.kind == "grid") return readCells(element, *node, style);
        element.finish();
        // Parts of the look come before the element's own children. They get no numbers: the marks
        // of a grid around the element do not reach into the kit.
        if (element.look) readChildren(*kit, element.look, *node, style, {});
        auto* scroll = dynamic_cast<ScrollView*>(node.get());
        // Children of a scroll view go into its content, and their percentages are of the
        // content's size.
        readChildren(element.file, element.own, scroll ? scroll->content() : *node, style, element.numbers);
        if (element.kind == "clip") {
            if (node->children().empty()) element.fail("the first child of a clip is its shape");
            // The Ref keeps the shape alive between leaving the tree and becoming the stencil.
            // With a look that has parts, the shape is the first of those.
            const Ref<Node> shape = node->children().front();
            shape->remove();
            static_cast<ClipNode&>(*node).setStencil(shape);
        }
    }

    /// The same children in each of many cells, row by row from the top.
    void readCells(Element& element, Node& grid, const TextStyle& style) {
        const int count = int(element.number("count", 0)), columns = int(element.number("columns", count));
        const Size cell = element.size("cell", grid.size()).value_or(Size{});
        // Grids inside one another need different marks by "as", or the inner number replaces the
        // outer.
        const std::string mark = "{" + element.find("as").value_or("n") + "}";
        element.finish();
        if (count < 1 || columns < 1) element.fail("a grid needs a count");
        // Rounded up: 7 cells in 3 columns make (7 + 2) / 3 = 3 rows. Both numbers are known to be
        // at least 1 here.
        const int rows = (count + columns - 1) / columns;
        grid.setSize({cell.width * columns, cell.height * rows});
        Numbers numbers = element.numbers;
        for (int i = 0; i < count; ++i) {
            auto place = make<Node>();
            place->setSize(cell);
            // Height counts from the bottom: with 3 rows of 3, `i` = 4 stands in column 1, and 3 -
            // 1 - 1 = 1 cell height up.
            place->setPosition(cell.width * (i % columns), cell.height * (rows - 1 - i / columns));
            grid.add(place);
            numbers[mark] = i + 1;
            readChildren(element.file, element.own, *place, style, numbers);
        }
    }

    /// `size` is the one written down, `cover` the one that a container takes.
    Ref<Node> makeNode(Element& element, const TextStyle& style, std::optional<Size> size, Size cover) {
        const std::string& kind = element.kind;
        if (kind == "node" || kind == "grid") {
            auto node = make<Node>();
            node->setSize(cover);
            return node;
        }
        if (kind == "label") return makeLabel(element, style, size.value_or(Size{}));
        if (kind == "button") return makeButton(element, style, size.value_or(Size{}));
        if (kind == "layout") {
            // Loaded without callbacks; mNested lets the outer layout bind its own to these
            // buttons and keyframes later.
            const Ref<Layout> inner = load(element.get("file"));
            for (const auto& [name, member] : inner->mMembers) nested.insert_or_assign(name, member);
            layout.mNested.push_back(inner);
            return inner;
        }
        if (kind == "armature") {
            const std::string file = element.get("file");
            engine().armatures.load(file + ".ExportJson");
            // "a/b/hero" gives "hero". Without a slash rfind answers npos, and npos + 1 is 0, so
            // the whole name is used.
            auto armature = make<Armature>(file.substr(file.rfind('/') + 1));
            armature->play(element.get("play"));
            return armature;
        }
        if (kind == "fill") {
            const auto colors = splitAll(element.find("color").value_or("#000000"), ' ');
            const auto top = toColor(colors.front()), bottom = toColor(colors.back());
            if (!top || !bottom) element.fail("a fill has one colour, or two from top to bottom");
            auto fill = make<ColorLayer>(*top, cover);
            if (colors.size() > 1) fill->setGradient(*top, *bottom);
            return fill;
        }
        if (kind == "clip") {
            auto clip = make<ClipNode>(nullptr, element.yes("inverted", false));
            clip->setSize(cover);
            return clip;
        }
        if (kind == "scroll") {
            auto scroll = make<ScrollView>(cover, element.yes("horizontal", false));
            scroll->setContentSize(element.size("content", cover).value_or(cover));
            return scroll;
        }
        if (kind == "list") return make<ListView>(cover);
        if (kind == "edit") {
            auto edit = make<EditBox>(cover, element.get("picture"), style.font);
            style.apply(edit->label());
            edit->setPlaceholder(element.caption());
            edit->setText(element.get("value"));
            edit->setMaxLength(int(element.number("length", 0)));
            return edit;
        }
        return makePicture(element, size);
    }

    Ref<Node> makePicture(Element& element, std::optional<Size> size) {
        Ref<Node> node;
        const std::string &kind = element.kind, picture = element.get("picture");
        if (kind == "sprite") {
            node = make<Sprite>(picture);
            const Size own = node->size();
            // A sprite keeps its proportions: 200 x 100 in a size of 100 x 100 is scaled by
            // min(0.5, 1) = 0.5. A picture without width keeps its scale, as it cannot be divided
            // by.
            if (size && own.width > 0)
                node->setScale(std::min(size->width / own.width, size->height / own.height));
        } else if (kind == "slice") {
            const auto slice = make<NineSlice>(picture);
            slice->setSize(size.value_or(slice->originalSize()));
            node = slice;
        } else if (kind == "bar") {
            const auto from = element.read("from", oneOf(FROM)).value_or(ProgressTimer::Kind::FromLeft);
            const auto bar = make<ProgressTimer>(picture, from);
            bar->setPercentage(element.number("percentage", 100));
            if (size) bar->setSize(*size);
            node = bar;
        } else {
            element.fail(text("there is no kind or look ", element.own.name()));
        }
        if (const auto color = element.read("color", toColor)) node->setColor(*color);
        return node;
    }

    Ref<Node> makeLabel(Element& element, const TextStyle& style, Size box) {
        auto label = make<Label>(element.caption(), style.font);
        style.apply(*label);
        const Point anchor = element.read("anchor", toAnchor).value_or(MIDDLE);
        // The anchor also aligns the text. "top left" is (0, 1): 0 is Start across, and 2 - 2 = 0
        // is Start from the top.
        label->setAlign(Align(int(anchor.x * 2)), Align(2 - int(anchor.y * 2)));
        // Lines break at the box's width, so that layOut can tell from broken words whether the
        // box is too narrow.
        label->setMaxWidth(box.width);
        label->setBox(box);
        return label;
    }

    Ref<Node> makeButton(Element& element, const TextStyle& style, Size size) {
        auto button = make<Button>(element.get("picture"), size, element.caption());
        button->leadsBack = element.yes("back", false);
        style.apply(button->caption());
        button->setEnabled(element.yes("enabled", true));
        const int events = element.read("events", toEvents).value_or(RELEASE_INSIDE);
        // Noted here and bound by bindButtons; a button without "click" is not in mControls and
        // gets no callback.
        if (const auto callback = element.find("click"))
            layout.mControls.push_back({button, *callback, events});
        return button;
    }

    void readTimeline(Element element) {
        Timeline timeline;
        timeline.name = element.find("name").value_or("Default Timeline");
        timeline.loops = element.yes("loop", false);
        const bool starts = element.yes("auto", false);
        element.finish();
        for (const pugi::xml_node key : element.own.children())
            if (key.type() == pugi::node_element) readKey(Element(element.file, key), timeline);
        // animate stops at the first call that is not due, so calls must be in order of time. The
        // stable sort keeps those of one moment as written.
        std::ranges::stable_sort(timeline.calls, {}, &Timeline::Call::time);
        // animate takes off one length a step; with a shorter loop mPassed would grow further
        // ahead at each.
        if (timeline.loops && timeline.length < STEP) element.fail("a loop takes time");
        if (starts) first = timeline.name;
        layout.mTimelines.push_back(std::move(timeline));
    }

    void readKey(Element element, Timeline& timeline) {
        if (element.kind != "key") element.fail("a timeline is made of keys");
        const Units time = toUnits(element.number("time", 0));
        // Calls count too, so a late call makes the timeline longer.
        timeline.length = std::max(timeline.length, time);
        if (const auto call = element.find("call")) {
            if (call->find(':') == call->npos) element.fail("a call is written channel:name");
            timeline.calls.push_back({time, *call, nullptr});
            return element.finish();
        }
        const Ref<Node> node = layout.find(element.get("node"));
        if (!node) element.fail(text("there is no ", element.get("node")));
        const auto ease = element.read("ease", oneOf(EASES)).value_or(Ease::None);
        const auto add = [&](Timeline::Property property, Timeline::Value value) {
            auto track = std::ranges::find_if(timeline.tracks, [&](const Timeline::Track& one) {
                return one.node == node && one.property == property;
            });
            if (track == timeline.tracks.end()) track = timeline.tracks.insert(track, {node, property, {}});
            // Equal times fail too. Tracks are therefore in order without sorting.
            if (!track->keys.empty() && track->keys.back().time >= time)
                element.fail("the keys of a node stand in order of time");
            track->keys.push_back({time, value, ease});
        };
        using enum Timeline::Property;
        if (const auto at = element.place("at", node->parent() ? node->parent()->size() : Size{}))
            add(Place, {at->x, at->y});
        // Relative to the scale that the node has from its element: with 0.5 there, a key of "2"
        // shows 1.
        if (const auto scale = element.read("scale", toScale))
            add(Scale, {scale->x * node->scaleX(), scale->y * node->scaleY()});
        if (const auto rotation = element.read("rotation", toNumber)) add(Rotation, {float(*rotation)});
        if (const auto opacity = element.read("opacity", toNumber)) add(Opacity, {float(*opacity)});
        if (const auto visible = element.read("visible", toTruth)) add(Visible, {float(*visible)});
        if (const auto color = element.read("color", toColor))
            add(Timeline::Property::Color, {float(color->r), float(color->g), float(color->b)});
        element.finish();
    }
};

// `file` refers to the caller's string, which must outlive this object. The chain of outer ones
// finds a layout that holds itself: a file A with B inside, and A inside B, would otherwise load
// without end.
Layout::Loading::Loading(const std::string& name) : file(name), outer(current) {
    for (const Loading* loading = outer; loading; loading = loading->outer)
        if (loading->file == file) throw std::runtime_error(file + " holds itself");
    current = this;
}

// Goes back to the outer file also when the layout's constructor throws, since load keeps Loading
// on the stack.
Layout::Loading::~Loading() { current = outer; }

// The file name comes through Loading::current, so that a screen's struct needs no constructor.
// The tree must be complete when this one ends, as references made by member() are set right after
// it.
Layout::Layout() {
    if (!Loading::current) throw std::logic_error("layouts are made by load()");
    const File* file = open(Loading::current->file);
    if (!file) throw std::runtime_error("there is no layout " + Loading::current->file);
    mFile = file->path;
    // Asked for at each layout, so a changed kit is taken up. It must come before Reader, whose
    // elements look up their tags in it.
    kit = open("ccbUI/kit.xml");
    try {
        Reader{*this}.readFile(*file);
    } catch (const BrokenFile&) { throw; } catch (const std::exception& error) {
        // A BrokenFile passes unchanged, so with nested files the message names the innermost one.
        // Other exceptions get this layout's file in front.
        throw BrokenFile(mFile, text(mFile, ": ", error.what()));
    }
}
