#include "art/Figures.h"

#include "art/Gear.h"
#include "art/Timing.h"
#include "base/Digest.h"
#include "base/Json.h"

#include <set>

namespace {
/// A part of a figure, as its lines say. Parts are drawn in their order.
struct Part {
    std::string name, picture, on, tint;
    double x = 0, y = 0, turn = 0, alpha = 1;
    double size = 0, wide = 1, tall = 1; ///< of the picture: its width in points, and factors
    bool outlined = false;               ///< if the picture is a glyph
};

struct Family {
    std::string name; ///< "" for a figure's own lines
    std::vector<Line> lines;
};

/// A figure with all that its families say.
struct Model {
    std::vector<Family> families; ///< from the oldest on
    std::vector<Part> parts;
    std::map<std::string, std::vector<std::string>> motions; ///< by animation; "*" for all others

    const Part& part(const std::string& name) const {
        for (const Part& part : parts)
            if (part.name == name) return part;
        throw std::runtime_error("no part " + name);
    }
    bool has(const std::string& name) const {
        return std::any_of(parts.begin(), parts.end(), [&](const Part& part) { return part.name == name; });
    }
    std::vector<std::string> names() const {
        std::vector<std::string> all;
        for (const Family& family : families)
            if (!family.name.empty()) all.push_back(family.name);
        return all;
    }
};

struct Key {
    double time, value;
    int ease;
};
struct Track {
    std::string bone, channel;
    std::vector<Key> keys;
};
/// How bones move during an animation. Times are shares of its length.
struct Motion {
    double hit = 0;   ///< the moment that belongs to an event of the animation; 0: none
    size_t event = 0; ///< which event, from 1 on; 0: every one
    std::vector<Track> tracks;
};

/// "60:-12<": at 60 % of the time the value is -12, reached ever faster.
Key readKey(const Line& line, std::string word) {
    constexpr std::string_view EASES = "/~<>!|";
    Key key{0, 0, 1};
    if (const size_t ease = EASES.find(word.back()); ease != EASES.npos)
        key.ease = int(ease), word.pop_back();
    const size_t colon = word.find(':');
    const auto time = toNumber(word.substr(0, colon)), value = toNumber(word.substr(colon + 1));
    if (colon == word.npos || !time || !value) line.fail("no time:value: " + word);
    key.time = *time / 100, key.value = *value;
    return key;
}

Motion readMotion(const Line& line) {
    constexpr std::string_view CHANNELS[] = {"x", "y", "turn", "ahead", "scaleX", "scaleY", "alpha"};
    Motion motion;
    if (line.words.size() > 2) motion.hit = line.number(3) / 100; // "motion slash hit 60"
    if (line.words.size() > 4) motion.event = size_t(line.number(4));
    for (const Line& bone : line.below)
        for (size_t i = 1; i < bone.words.size(); ++i) {
            const std::string& word = bone.words[i];
            if (std::find(std::begin(CHANNELS), std::end(CHANNELS), word) != std::end(CHANNELS))
                motion.tracks.push_back({bone.words[0], word, {}});
            else if (i == 1)
                bone.fail("nothing moves so: " + word);
            else
                motion.tracks.back().keys.push_back(readKey(bone, word));
        }
    return motion;
}

void readPart(std::vector<Part>& parts, const Line& line) {
    static const std::map<std::string, double Part::*> NUMBERS{{"size", &Part::size},
                                                               {"turn", &Part::turn},
                                                               {"alpha", &Part::alpha},
                                                               {"wide", &Part::wide},
                                                               {"tall", &Part::tall}};
    auto found =
        std::find_if(parts.begin(), parts.end(), [&](const Part& p) { return p.name == line.words[0]; });
    Part part = found == parts.end() ? Part() : *found;
    part.name = line.words[0];
    std::string beside;
    int after = 0;
    for (size_t i = 1; i < line.words.size(); ++i) {
        const std::string& word = line.words[i];
        if (word == "at")
            part.x = line.number(++i), part.y = line.number(++i);
        else if (const auto number = NUMBERS.find(word); number != NUMBERS.end())
            part.*number->second = line.number(++i);
        else if (word == "on")
            part.on = line.word(++i);
        else if (word == "above" || word == "below")
            after = word == "above", beside = line.word(++i);
        else if (word == "outlined")
            part.outlined = true;
        else if (word.starts_with('#'))
            part.tint = word;
        else if (i == 1)
            part.picture = word == "-" ? "" : word;
        else
            line.fail("unknown: " + word);
    }
    if (beside.empty() && found != parts.end()) {
        *found = part;
        return;
    }
    if (found != parts.end()) parts.erase(found);
    auto place = parts.end();
    if (!beside.empty()) {
        place = std::find_if(parts.begin(), parts.end(), [&](const Part& p) { return p.name == beside; });
        if (place == parts.end()) line.fail("no part " + beside);
        place += after;
    }
    parts.insert(place, part);
}

/// An animation's name without the ending that says where the figure aims, and how many degrees upwards.
/// Those of weapon effects end in the tower's level: "BasicAttack_LT_1".
std::pair<std::string, double> aimOf(const std::string& animation) {
    if (const size_t level = animation.size() - 2;
        animation.size() > 2 && animation[level] == '_' && std::isdigit(animation.back())) {
        const auto [stem, angle] = aimOf(animation.substr(0, level));
        return {stem + animation.substr(level), angle};
    }
    for (const auto& [ending, angle] :
         {std::pair<std::string, double>{"_LT", 38}, {"_LB", -38}, {"_T", 80}, {"_B", -80}})
        if (animation.ends_with(ending))
            return {animation.substr(0, animation.size() - ending.size()), angle};
    return {animation, 0};
}

/// Puts figures together from their descriptions.
class Maker {
public:
    explicit Maker(const std::filesystem::path& root) : mTimings(root) {
        std::vector<std::filesystem::path> files;
        for (const auto& entry : std::filesystem::directory_iterator(root / "art/figures"))
            files.push_back(entry);
        std::sort(files.begin(), files.end());
        std::vector<Line> lines;
        for (const auto& file : files) {
            if (file.extension() == ".svg" && file.stem() != "gear") // its pieces come below, in all looks
                for (Drawing& drawing : readDrawings(file)) {
                    const std::string name = drawing.frame;
                    drawing.frame.insert(0, "figure_"); // or it would hide a picture of the interface
                    if (!mShapes.emplace(name, drawing).second)
                        throw std::runtime_error(text(file.string(), ": two pictures ", drawing.id));
                }
            if (file.extension() == ".txt")
                for (Line& line : readDescription(file)) lines.push_back(std::move(line));
        }
        for (const auto& [atlas, pieces] : readGear(root))
            for (const Drawing& piece : pieces) mShapes[piece.frame] = piece;
        for (const Line& line : lines)
            if (line.word(0) == "motion" && !mMotions.emplace(line.word(1), readMotion(line)).second)
                line.fail("stands there twice");
        for (const Line& line : lines)
            if (line.word(0) != "motion") readModel(line);
    }

    Figures finish() {
        Figures figures;
        // They are spread evenly, so that a part that changes is soon baked.
        const auto atlasOf = [](const Drawing& drawing) { return text("Parts_", md5(drawing.frame)[0]); };
        for (auto& [file, figure] : mFigures) {
            std::set<std::string> atlases;
            for (const size_t drawing : figure.drawings)
                atlases.insert(atlasOf(mDrawings[drawing]) + ".plist");
            figure.json["atlases"] = atlases;
            figures.files[file] = figure.json.dump();
        }
        for (const Drawing& drawing : mDrawings) figures.atlases[atlasOf(drawing)].push_back(drawing);
        return figures;
    }

private:
    struct Made {
        Json json;
        std::vector<size_t> drawings;
    };

    /// "family hero", "family wizard : hero", "swordsman : hero", "imp : walker green in Monster/imp": what
    /// stands later changes what came before.
    void readModel(const Line& line) {
        const bool family = line.words[0] == "family";
        const std::string& name = line.word(family);
        Model model;
        std::string folder;
        for (size_t i = 1 + family; i < line.words.size(); ++i) {
            if (line.words[i] == "in") {
                folder = line.word(++i);
            } else if (line.words[i] != ":") {
                const auto parent = mFamilies.find(line.words[i]);
                if (parent == mFamilies.end()) line.fail("no family " + line.words[i]);
                add(model, parent->second);
            }
        }
        const Family own{family ? name : "", line.below};
        add(model, {own});
        if (family) {
            if (!mFamilies.emplace(name, model.families).second) line.fail("stands there twice");
            return;
        }
        const std::string file = folder.empty() ? mTimings.file(name) : folder + "/" + name;
        if (file.empty()) line.fail("where does it belong? Say: in FOLDER");
        try {
            mFigures[file] = make(model, mTimings.of(model.names(), name));
        } catch (const std::runtime_error& problem) { line.fail(problem.what()); }
    }

    static void add(Model& model, const std::vector<Family>& families) {
        for (const Family& family : families) {
            model.families.push_back(family);
            for (const Line& one : family.lines)
                if (one.words.size() > 1 && one.words[1] == "=")
                    for (const std::string& name : unfold(one.words[0]))
                        model.motions[name] = {one.words.begin() + 2, one.words.end()};
                else
                    readPart(model.parts, one);
        }
    }

    size_t findDrawing(const Part& part) {
        const std::string& picture = part.picture;
        Drawing drawing;
        if (const auto glyph = glyphDrawing(picture)) {
            drawing = *glyph;
            if (part.outlined) drawing.outlineGlyph(float(part.size));
        } else {
            const auto shape = mShapes.find(picture + ".png");
            if (shape == mShapes.end()) throw std::runtime_error("no picture " + picture);
            drawing = shape->second;
        }
        const auto [found, isNew] = mKnown.try_emplace(drawing.frame, mDrawings.size());
        if (isNew) mDrawings.push_back(drawing);
        return found->second;
    }

    /// Where a part is at rest, from the origin; the timing table has the last word.
    static Place placeOf(const Model& model, const Timing& timing, const std::string& name) {
        if (name.empty()) return {};
        if (const auto fixed = timing.places.find(name); fixed != timing.places.end()) return fixed->second;
        const Part& part = model.part(name);
        const Place carrier = placeOf(model, timing, part.on);
        return {carrier.x + part.x, carrier.y + part.y};
    }

    Made make(const Model& model, const Timing& timing) {
        if (timing.animations.empty()) throw std::runtime_error("no animation in art/timing.txt");
        for (const Part& part : model.parts) {
            size_t above = 0;
            for (std::string up = part.on; !up.empty(); up = model.part(up).on)
                if (++above == model.parts.size()) throw std::runtime_error(part.name + " hangs on itself");
        }
        Made made;
        double left = 1e9, low = 1e9, right = -1e9, top = -1e9; // of all pictures at rest
        for (const Part& part : model.parts) {
            const Place place = placeOf(model, timing, part.name), carrier = placeOf(model, timing, part.on);
            Json bone{{"name", part.name},
                      {"rest", {place.x - carrier.x, place.y - carrier.y, part.turn, 1, 1, part.alpha}}};
            if (!part.on.empty()) bone["parent"] = part.on;
            if (!part.tint.empty()) {
                const int color = std::stoi(part.tint.substr(1), nullptr, 16);
                bone["color"] = {color >> 16, color >> 8 & 255, color & 255};
            }
            // What the game hangs on an empty part is as large as a glyph.
            Drawing drawing = *glyphDrawing("⭐");
            if (!part.picture.empty()) {
                made.drawings.push_back(findDrawing(part));
                drawing = mDrawings[made.drawings.back()];
                bone["picture"] = drawing.frame;
            }
            const double scale = part.size ? part.size / (drawing.width - 2 * drawing.line) : 1;
            const double wide = scale * part.wide, tall = scale * part.tall;
            if (wide != 1 || tall != 1) bone["zoom"] = {wide, tall};
            if (!part.picture.empty()) {
                const double x = std::abs(wide) * drawing.width / 2, y = std::abs(tall) * drawing.height / 2;
                left = std::min(left, place.x - x), right = std::max(right, place.x + x);
                low = std::min(low, place.y - y), top = std::max(top, place.y + y);
            }
            made.json["bones"].push_back(bone);
        }
        for (const Animation& animation : timing.animations)
            made.json["animations"].push_back(animate(model, animation));

        if (timing.width > 0)
            made.json["box"] = {-timing.width / 2, timing.centred ? -timing.height / 2 : 0, timing.width,
                                timing.height};
        else if (left < right)
            made.json["box"] = {left, low, right - left, top - low};
        else
            made.json["box"] = {0, 0, 0, 0};
        return made;
    }

    Json animate(const Model& model, const Animation& animation) {
        Json json{{"name", animation.name}, {"seconds", animation.seconds}, {"loop", animation.loop}};
        for (const auto& [name, share] : animation.events)
            json["events"].push_back({{"name", name}, {"seconds", share * animation.seconds}});

        const auto [stem, aim] = aimOf(animation.name);
        const std::vector<std::string>* motions = nullptr;
        for (const std::string& name : {animation.name, stem, animation.kind, std::string("*")})
            if (const auto found = model.motions.find(name); !motions && found != model.motions.end())
                motions = &found->second;
        Json tracks = Json::array();
        if (motions)
            for (const std::string& name : *motions) addMotion(tracks, model, animation, name, aim);
        if (aim != 0)
            addTrack(tracks, model, animation, {},
                     {"aim", "turn", {{0, 0, 1}, {0.15, aim, 1}, {0.85, aim, 1}, {1, 0, 1}}}, 1);
        if (!tracks.empty()) json["tracks"] = tracks;
        return json;
    }

    /// "slash" or "slash*0.5", half as strong.
    void addMotion(Json& tracks, const Model& model, const Animation& animation, const std::string& use,
                   double aim) {
        const size_t star = use.find('*');
        const double strength = star == std::string::npos ? 1 : toNumber(use.substr(star + 1)).value_or(1);
        const auto motion = mMotions.find(use.substr(0, star));
        if (motion == mMotions.end()) throw std::runtime_error("no motion " + use);
        for (Track track : motion->second.tracks) {
            if (track.channel != "ahead") {
                addTrack(tracks, model, animation, motion->second, track, strength);
                continue;
            }
            // Towards where the figure aims.
            const double angle = aim * M_PI / 180;
            track.channel = "x";
            addTrack(tracks, model, animation, motion->second, track, -std::cos(angle) * strength);
            track.channel = "y";
            if (aim != 0)
                addTrack(tracks, model, animation, motion->second, track, std::sin(angle) * strength);
        }
    }

    /// Adds the track once for each event that it belongs to, its hit falling on the event.
    void addTrack(Json& tracks, const Model& model, const Animation& animation, const Motion& motion,
                  const Track& track, double strength) {
        if (!model.has(track.bone)) return;
        const bool factor = track.channel.starts_with("scale") || track.channel == "alpha";
        const size_t passes = motion.hit > 0 ? std::max<size_t>(1, animation.events.size()) : 1;
        const auto event = [&](size_t i) {
            return motion.hit > 0 && i < animation.events.size() ? animation.events[i].second : motion.hit;
        };
        Json keys = Json::array();
        double from = 0;
        for (size_t pass = 0; pass < passes; ++pass) {
            const double to = pass + 1 == passes ? 1 : (event(pass) + event(pass + 1)) / 2, hit = event(pass);
            if (motion.event && motion.event != pass + 1) {
                from = to;
                continue;
            }
            for (const Key& key : track.keys) {
                double time = from + key.time * (to - from);
                if (motion.hit > 0)
                    time = key.time <= motion.hit
                               ? from + key.time / motion.hit * (hit - from)
                               : hit + (key.time - motion.hit) / (1 - motion.hit) * (to - hit);
                const double value = track.channel == "alpha" ? key.value
                                     : factor                 ? 1 + (key.value - 1) * strength
                                                              : key.value * strength;
                keys.insert(keys.end(), {std::round(time * animation.seconds * 1e4) / 1e4,
                                         std::round(value * 1e3) / 1e3, key.ease});
            }
            from = to;
        }
        if (keys.empty()) return;
        tracks.push_back({{"bone", track.bone}, {"channel", track.channel}, {"keys", keys}});
    }

    Timings mTimings;
    std::map<std::string, Drawing> mShapes;
    std::map<std::string, Motion> mMotions;
    std::map<std::string, std::vector<Family>> mFamilies;
    std::map<std::string, Made> mFigures;
    std::vector<Drawing> mDrawings;
    std::map<std::string, size_t> mKnown; ///< drawings by their frame
};
}

Figures readFigures(const std::filesystem::path& root) { return Maker(root).finish(); }
