#include "src/common/DiskTrouble.h"

#include "base/Files.h"
#include "base/Log.h"
#include "tables/Messages.h"

std::string inWords(const char* english, const char* chinese) {
    return messageLanguage == "CN" ? chinese : english;
}

std::string diskTrouble(const std::filesystem::path& folder) {
    std::error_code refused;
    std::filesystem::create_directories(folder, refused);
    try {
        if (refused) throw std::system_error(refused);
        const auto trial = folder / "trial";
        writeFile(trial, std::string(1 << 16, ' ')); // as much as a database begins with
        std::filesystem::remove(trial);
        return "";
    } catch (const std::system_error& error) {
        logLine("nothing can be saved", folder.string(), error.what());
        if (error.code() == std::errc::no_space_on_device || error.code().value() == EDQUOT)
            return inWords(
                "Your disk is full, and your progress cannot be saved. Make some room and try again!",
                "磁盘满了，进度存不下来。腾出一点空间，再试一次！");
        return text(
            inWords("The game may not save your progress here. Allow it to write to this folder and try "
                    "again:",
                    "游戏没有权限保存进度。请允许它写入这个文件夹，再试一次："),
            '\n', folder.string());
    }
}
