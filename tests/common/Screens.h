#pragma once
#include "base/ProgramFolder.h"
#include "engine/Layout.h"
#include "src/common/CCBResource.h"
#include "tables/Messages.h"
#include "tests/engine/Headless.h"

/// The layouts of the game in English, a finger, and eyes that read what stands on the screen.
class Screens : public Headless {
protected:
    std::vector<std::string> log;
    std::function<void(std::string_view)> console;

    void SetUp() override {
        engine().files.addSearchPath(folder);
        engine().files.addSearchPath("res");
        engine().language = messageLanguage = "EN";
        console = redirectLog([this](std::string_view line) { log.emplace_back(line); });
    }
    void TearDown() override {
        redirectLog(console);
        Headless::TearDown();
    }

    /// Figures are empty without it. Their animations keep the time of strikes, and of what waits for their
    /// end.
    static void addArt() {
        const auto data = programFolder() / "data";
        for (const char* art : {"armature", "plist"}) engine().files.addSearchPath(data / art);
    }

    static Node& scene() { return engine().director.scene(); }
    static void tap(Point at) {
        engine().touches.began(0, at);
        engine().touches.ended(0, at);
    }
    /// Presses the topmost button with this caption, for most not so soon that it is half of a double tap.
    static void press(const std::string& caption, double pause = 0.3) {
        seconds(pause);
        const auto labels = all<Label>(scene());
        for (size_t i = labels.size(); i-- > 0;)
            if (labels[i]->shown() && labels[i]->text() == caption)
                return tap(labels[i]->toWindow({labels[i]->size().width / 2, labels[i]->size().height / 2}));
        throw std::runtime_error("no button " + caption);
    }
    /// The caption of the button that closes a box, or agrees to it.
    static std::string ok() { return load(CCBResource::UI::BOX)->get<Label>("MessageYesTitle").text(); }

    /// All nodes of a kind below this one, in drawing order.
    template <class T> static std::vector<T*> all(Node& node) {
        std::vector<T*> found;
        if (T* one = dynamic_cast<T*>(&node)) found.push_back(one);
        for (const Ref<Node>& child : node.children())
            std::ranges::copy(all<T>(*child), std::back_inserter(found));
        return found;
    }
    /// The texts that can be seen.
    static std::vector<std::string> texts() {
        std::vector<std::string> found;
        for (const Label* label : all<Label>(scene()))
            if (label->shown() && !label->text().empty()) found.push_back(label->text());
        return found;
    }
    /// Lets a sound exist. The answer tells, once, how often it has been played since.
    std::function<int()> countSounds(const std::string& file) {
        std::filesystem::create_directories((folder / file).parent_path());
        writeFile(folder / file, "");
        Audio& audio = engine().audio;
        return [&audio, file, first = audio.playEffect(file)] { return audio.playEffect(file) - first - 1; };
    }
    /// How often the log speaks of this.
    long logged(const std::string& what) const {
        return std::ranges::count_if(log,
                                     [&](const std::string& line) { return line.find(what) != line.npos; });
    }
};
