#include "art/Sounds.h"

#include "base/Files.h"
#include "base/Text.h"

namespace {
namespace fs = std::filesystem;
constexpr const char* SOUND_FONT = "/usr/share/sounds/sf2/TimGM6mb.sf2";
constexpr int TICKS = 120;    ///< MIDI ticks in an eighth
constexpr int DRUMS = 9;      ///< MIDI channel
constexpr double MUSIC = -20; ///< LUFS, so that effects are heard over it
constexpr double PEAK = -3;   ///< dB; nothing is louder

struct Instrument {
    int number; ///< in General MIDI
    int volume; ///< 0 to 127, so that all are equally loud (measured with this sound font)
};
/// Strings are the font's second ensemble: both sides of the first cancel out in a single loudspeaker.
const std::map<std::string, Instrument> INSTRUMENTS = {
    {"piano", {0, 88}},       {"celesta", {8, 89}},    {"glockenspiel", {9, 88}}, {"musicbox", {10, 75}},
    {"vibraphone", {11, 63}}, {"marimba", {12, 99}},   {"xylophone", {13, 116}},  {"organ", {16, 68}},
    {"accordion", {21, 65}},  {"guitar", {24, 73}},    {"bass", {32, 80}},        {"fretless", {35, 69}},
    {"violin", {40, 51}},     {"pizzicato", {45, 80}}, {"harp", {46, 61}},        {"timpani", {47, 76}},
    {"strings", {49, 75}},    {"choir", {52, 65}},     {"trumpet", {56, 59}},     {"trombone", {57, 80}},
    {"tuba", {58, 79}},       {"horn", {60, 48}},      {"brass", {61, 82}},       {"clarinet", {71, 57}},
    {"flute", {73, 57}},      {"recorder", {74, 57}},  {"whistle", {78, 50}},     {"ocarina", {79, 48}},
    {"banjo", {105, 78}},     {"kalimba", {108, 78}}};
constexpr int DRUM_VOLUME = 91;
/// Drums by the letters that scores use.
const std::map<char, int> DRUM_KEYS = {{'k', 36}, {'s', 38}, {'h', 42}, {'o', 46}, {'c', 39},
                                       {'t', 45}, {'m', 70}, {'w', 76}, {'x', 49}, {'r', 37}};

std::string join(const std::vector<std::string>& words, size_t from = 0) {
    std::string all;
    for (size_t i = from; i < words.size(); ++i) all += (all.empty() ? "" : " ") + words[i];
    return all;
}

/// Keys of "c4e4g4", or of drums.
std::vector<int> keysOf(const Line& line, const std::string& word, bool drums) {
    std::vector<int> keys;
    for (size_t i = 0; i < word.size(); ++i) {
        if (drums) {
            const auto key = DRUM_KEYS.find(word[i]);
            if (key == DRUM_KEYS.end()) line.fail("no drum " + word);
            keys.push_back(key->second);
            continue;
        }
        const size_t note = std::string_view("c.d.ef.g.a.b").find(word[i]);
        int key = int(note);
        if (note == std::string_view::npos || i + 1 == word.size()) line.fail("no note " + word);
        if (word[i + 1] == '#') ++key, ++i;
        if (word[i + 1] == '!') --key, ++i;
        keys.push_back(key + 12 * (word[++i] - '0' + 1));
    }
    return keys;
}

struct Event {
    int time;
    std::string bytes;
};

std::string bigEndian(uint32_t number, int bytes) {
    std::string out;
    while (bytes--) out += char(number >> (8 * bytes) & 255);
    return out;
}

std::string variableLength(uint32_t number) {
    std::string out(1, char(number & 127));
    while (number >>= 7) out.insert(out.begin(), char(128 | (number & 127)));
    return out;
}

/// What one instrument plays, one word an eighth.
struct Voice {
    const Line* line;
    std::vector<std::string> steps;
};

/// The voices of a score, with the notes of its patterns in their place.
std::vector<Voice> voicesOf(const Line& score) {
    std::vector<Voice> voices;
    std::map<std::string, std::vector<std::string>> patterns;
    for (const Line& line : score.below) {
        const bool pattern = line.words.size() > 1 && line.words[1] == "=", more = line.words[0] == "+";
        std::vector<std::string> steps;
        for (size_t i = more ? 1 : 2; i < line.words.size(); ++i) {
            const auto known = patterns.find(line.words[i]);
            if (known != patterns.end())
                steps.insert(steps.end(), known->second.begin(), known->second.end());
            else if (line.words[i] != "|")
                steps.push_back(line.words[i]);
        }
        if (pattern)
            patterns[line.words[0]] = steps;
        else if (more && !voices.empty())
            voices.back().steps.insert(voices.back().steps.end(), steps.begin(), steps.end());
        else
            voices.push_back({&line, steps});
    }
    return voices;
}

/// Voices of this length in ticks as a MIDI file, played so many times.
std::string midi(const std::vector<Voice>& voices, int length, double beats, int times) {
    std::vector<Event> events;
    const auto add = [&](int time, std::initializer_list<int> bytes) {
        events.push_back({time, std::string(bytes.begin(), bytes.end())});
    };
    int channel = -1;
    for (const auto& [line, steps] : voices) {
        const bool drums = line->words[0] == "drums";
        if (!drums && ++channel == DRUMS) ++channel;
        const int own = drums ? DRUMS : channel, loud = int(line->number(1));
        const auto instrument = INSTRUMENTS.find(line->words[0]);
        if (!drums && instrument == INSTRUMENTS.end()) line->fail("no instrument " + line->words[0]);
        if (!drums) add(0, {0xC0 | own, instrument->second.number});
        add(0, {0xB0 | own, 7, drums ? DRUM_VOLUME : instrument->second.volume});
        for (int pass = 0; pass < times; ++pass)
            for (size_t i = 0; i < steps.size(); ++i) {
                if (steps[i] == "." || steps[i] == "-") continue;
                size_t end = i + 1;
                while (end < steps.size() && steps[end] == "-") ++end;
                const int from = pass * length + int(i) * TICKS, to = pass * length + int(end) * TICKS - 5;
                // A little stress on the beats.
                const int force = std::clamp(loud + (i % 8 == 0 ? 8 : i % 2 ? -8 : 0), 1, 127);
                for (const int key : keysOf(*line, steps[i], drums)) {
                    add(from, {0x90 | own, key, force});
                    add(to, {0x80 | own, key, 0});
                }
            }
    }
    std::stable_sort(events.begin(), events.end(),
                     [](const Event& a, const Event& b) { return a.time < b.time; });

    std::string track = std::string("\0\xFF\x51\x03", 4) + bigEndian(uint32_t(60e6 / beats), 3);
    int time = 0;
    for (const Event& event : events)
        track += variableLength(uint32_t(event.time - std::exchange(time, event.time))) + event.bytes;
    track += std::string("\0\xFF\x2F\0", 4);
    return "MThd" + bigEndian(6, 4) + bigEndian(0, 2) + bigEndian(1, 2) + bigEndian(TICKS * 2, 2) + "MTrk"
           + bigEndian(uint32_t(track.size()), 4) + track;
}

/// Each line of an effect is a layer; they sound together.
void mixLayers(const Line& effect, const Scratch& out) {
    std::vector<std::unique_ptr<Scratch>> layers;
    std::string mixed;
    for (const Line& line : effect.below) {
        layers.push_back(std::make_unique<Scratch>(out.path, text("-", layers.size(), ".wav")));
        run("sox -R -n -r 44100 -c 1 -b 16 " + layers.back()->quoted() + " " + join(line.words));
        mixed += layers.back()->quoted() + " ";
    }
    run(text("sox -R ", layers.size() > 1 ? "-m " : "", mixed, out.quoted(), " gain -n -4"));
}

void playScore(const Line& score, const Scratch& out) {
    const bool loop = score.words[1] == "loop";
    const double beats = score.number(2);
    const std::vector<Voice> voices = voicesOf(score);
    size_t eighths = 0;
    for (const Voice& voice : voices) eighths = std::max(eighths, voice.steps.size());
    const Scratch song(out.path, ".mid"), played(out.path, "-played.wav");
    writeFile(song.path, midi(voices, int(eighths) * TICKS, beats, loop ? 2 : 1));
    run(text("fluidsynth -ni -q -g 0.7 -r 44100 -F ", played.quoted(), " ", SOUND_FONT, " ", song.quoted()));
    if (!loop)
        return run(text("sox -R ", played.quoted(), " ", out.quoted(),
                        " reverse silence 1 0.05 0.1% fade t 0.3 reverse"));

    // The second pass of a loop begins with the echo of the first. Its last moment passes into what sounded
    // before the first one, so that the loop joins.
    constexpr double JOIN = 0.01;
    const double seconds = double(eighths) * 30 / beats;
    const Scratch cut(out.path, "-cut.wav"), lead(out.path, "-lead.wav");
    run(text("sox -R ", played.quoted(), " ", cut.quoted(), " trim ", seconds, " ", seconds, " fade t 0 ",
             seconds, " ", JOIN));
    run(text("sox -R ", played.quoted(), " ", lead.quoted(), " trim ", seconds - JOIN, " ", JOIN, " fade t ",
             JOIN, " pad ", seconds - JOIN));
    run(text("sox -R -m -v 1 ", cut.quoted(), " -v 1 ", lead.quoted(), " ", out.quoted()));
}
}

std::string Sound::content() const {
    std::string all = join(score.words);
    for (const Line& line : score.below) all += "\n" + join(line.words);
    return all;
}

double Sound::excess(const Wave& heard) const {
    return isMusic() ? heard.loudness(heard.seconds()) - MUSIC : heard.loudness(0.1) - score.number(1);
}

void Sound::write(const fs::path& mp3) const {
    const Scratch made(mp3, "-made.wav"), wave(mp3, ".wav");
    isMusic() ? playScore(score, made) : mixLayers(score, made);
    const Wave heard(made.path, isMusic() ? 2 : 1);
    const double gain = std::min(-excess(heard), PEAK - heard.peak());
    run(text("sox -R ", made.quoted(), " ", wave.quoted(), " gain ", gain));
    run(text("lame --quiet -V 5 ", wave.quoted(), " '", mp3.string(), "'"));
}

std::vector<Sound> readSounds(const fs::path& folder) {
    std::vector<Sound> sounds;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == ".txt")
            for (const Line& line : readDescription(entry.path())) sounds.push_back({line.word(0), line});
    return sounds;
}
