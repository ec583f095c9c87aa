#include "engine/Layout.h"
#include "tests/engine/Headless.h"

/// Nobody should need to open a screen to find a slip in its file.
TEST_F(Headless, EveryLayoutLoadsInBothLanguages) {
    engine().files.addSearchPath("res");
    int loaded = 0;
    for (const char* root : {"ccbUI", "ccbEffect", "UI"})
        for (const auto& file :
             std::filesystem::recursive_directory_iterator(std::filesystem::path("res") / root)) {
            const std::string ending = file.path().extension();
            if (ending != ".ccbi" && ending != ".ExportJson") continue;
            ++loaded;
            for (const char* language : {"CN", "EN"}) {
                engine().language = language;
                EXPECT_NO_THROW(load(file.path().lexically_relative("res")));
            }
        }
    EXPECT_GT(loaded, 0);
}
