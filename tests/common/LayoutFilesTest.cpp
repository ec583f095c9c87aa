#include "engine/Layout.h"
#include "tests/engine/Headless.h"

namespace {
/// Below this nobody reads a text at arm's length.
constexpr float LEAST_FONT = 20;

void expectReadable(const Node& node, const std::string& file) {
    if (const auto* label = dynamic_cast<const Label*>(&node)) {
        EXPECT_GE(label->fontSize(), LEAST_FONT) << file << " " << label->text();
        EXPECT_TRUE(engine().fonts.covers(engine().fonts.font(Label::FONT), decodeUtf8(label->text())))
            << file << " " << label->text();
    }
    for (const Ref<Node>& child : node.children()) expectReadable(*child, file);
}
}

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
                const std::string name = file.path().lexically_relative("res");
                EXPECT_NO_THROW(expectReadable(*load(name), name));
            }
        }
    EXPECT_GT(loaded, 0);
}
