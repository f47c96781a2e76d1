#include <filesystem>
#include <fstream>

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

TEST(TextsTest, KeysAreInAlphabeticalOrderAndUnique) {
    for (const std::string language : {"en", "de"}) {
        std::ifstream file("data/Strings/" + language);
        std::string previous;
        int number = 0;
        for (std::string line; std::getline(file, line); ++number) {
            const String key = line.substr(0, line.find('='));
            const std::string current(key.ToLower().View());
            EXPECT_LT(previous, current) << "data/Strings/" << language << ":" << number + 1 << ": " << key.View();
            previous = current;
        }
        EXPECT_GT(number, 0) << language;
    }
}

}
}
