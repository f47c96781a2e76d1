#include <filesystem>

#include "services/text/LocalizerWrapper.h"
#include "system/FileAccess.h"

namespace vantrel {
namespace {

TEST(TextsTest, ThereIsOneForEachKeyInTheProgram) {
    const auto texts = LocalizerWrapper::Parse(ReadFile("data/Strings/en"));
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
        if (!entry.is_regular_file()) continue;
        const std::string code = ReadFile(String(entry.path().string()));
        for (const std::string_view area : {"\"forms-", "\"model-", "\"common-", "\"notification-", "\"noification-",
                                            "\"command-", "\"controls-", "\"popups-", "\"popup-", "\"alerts-"})
            for (size_t at = code.find(area); at != code.npos; at = code.find(area, at + 1)) {
                const String key = code.substr(at + 1, code.find('"', at + 1) - at - 1);
                // The beginning of several.
                if (key.EndsWith("-") || key.EndsWith("-{0}")) continue;
                EXPECT_TRUE(texts.ContainsKey(key)) << key.View() << " in " << entry.path();
            }
    }
}

}
}
