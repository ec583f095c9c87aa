#include "src/common/Module.h"

#include "engine/Engine.h"
#include "src/common/Config.h"
#include "tables/Messages.h"
#include "tables/References.h"
#include "tables/Tables.h"

namespace {
constexpr const char* FAILED = "RunFailed"; ///< in the store, until the game has left the screen well

struct Doubt {
    bool isThere = false;
};

/// As the settings say; one that has no texts gives way to that of the system.
std::string language() {
    const TextTable& texts = tables().LangHintCsv;
    const std::string& wanted = config().LanguageID;
    const bool spoken = texts.size() == 0 || texts.find(texts.keys().front(), wanted);
    return spoken ? wanted : systemLanguage();
}
}

void Module::start(const std::filesystem::path& root) {
    Device& device = engine().device;
    Files& files = engine().files;
    if (engine().store.getText("AppVersion") != device.AppVersion()) {
        device.deleteDownloadDir("tmpdir");
        engine().store.set("AppVersion", device.AppVersion());
    }
    const std::filesystem::path update = device.createDownloadDir("tmpdir");
    files.addSearchPath(update);
    const std::array data{update / "res", root / "build/data", root / "res"};
    for (const auto& folder : data) files.addSearchPath(folder);
    const std::string density = device.rtGetScaleFactor() > 1.5 ? "" : "-sd";
    const std::filesystem::path worlds = device.createDownloadDir("download");
    for (const auto& folder : {data[0], data[1], data[2], worlds})
        for (const char* art : {"armature", "plist"}) files.addSearchPath(folder / (art + density));
    const bool failed = engine().store.getInteger(FAILED);
    enter();
    readData(!failed);
    engine().frames.retain("ui/CommonButton.plist"); // the looks of all layouts
}

void Module::enter() {
    std::error_code missing;
    if (std::filesystem::is_empty(engine().files.writable("tmpdir"), missing)) return; // no update
    engine().store.set(FAILED, 1);
    engine().store.flush();
}

void Module::leave() { engine().store.set(FAILED, engine().halted() || engine().own<Doubt>().isThere); }

void Module::doubtUpdate() { engine().own<Doubt>().isThere = true; }

void Module::readData(bool withUpdate) {
    // An update counts as a whole: its maps and settings are made for its tables.
    Files& files = engine().files;
    for (const std::filesystem::path& leftOut : {std::filesystem::path(), files.writable("tmpdir")}) {
        if (leftOut.empty() && !withUpdate) continue;
        files.leaveOut(leftOut);
        loadConfig(files);
        loadTables(files);
        const std::vector<std::string> missing = missingRows(tables());
        if (missing.empty()) break;
        logLine(text("the tables do not fit together, ", missing.size(), " rows are missing"), missing[0]);
    }
    engine().language = messageLanguage = language();
    engine().armatures.purge();
    engine().frames.purge();
}
