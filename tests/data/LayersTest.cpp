/*
 * Checks the source tree against the layer table of the build script. One test turns the table
 * into sets of permitted layers and compares the quoted includes under src with them, and the
 * other looks up hooks at run time. The paths are relative, so the tests must run in the directory
 * that holds CMakeLists.txt and src.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>
#include <string>

#include "core/IUserThread.h"
#include "engine/widgets/Button.h"
#include "model/player/UserThread.h"
#include "services/errors/ErrorHandler.h"
#include "services/game/EventAnalytics.h"

namespace vantrel {
namespace {

using Layers = std::map<std::string, std::set<std::string>>;

/// Reads the table in CMakeLists.txt. Returns each layer with all layers that it may use, including itself.
Layers ReadLayers() {
    Layers layers;
    std::ifstream file("CMakeLists.txt");
    for (std::string line; std::getline(file, line);) {
        const auto start = line.find("    layer(");
        if (start != 0) continue;
        std::istringstream words(line.substr(line.find('(') + 1, line.find(')') - line.find('(') - 1));
        std::string name, word;
        words >> name >> word;
        layers[name] = {name};
        // Copying the finished sets makes the result transitive: with layer(a), layer(b ON a) and
        // layer(c ON b), c gets {a, b, c}. A layer must therefore come after those it names,
        // otherwise at() throws. Names after CALLS grant no includes.
        if (word != "ON") continue;
        while (words >> word && word != "CALLS") layers[name].insert(layers.at(word).begin(), layers.at(word).end());
    }
    return layers;
}

TEST(Layers, IncludeOnlyWhatTheyBuildOn) {
    const auto layers = ReadLayers();
    // Without this check, an unreadable table would give an empty map, and the loop would pass
    // without checking anything.
    ASSERT_TRUE(layers.contains("app"));
    for (const auto& [name, below] : layers) {
        // The directory iterator throws if the directory doesn't exist.
        if (!std::filesystem::exists("src/" + name)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator("src/" + name)) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path());
            constexpr std::string_view IncludeStart = "#include \"";
            for (std::string line; std::getline(file, line);) {
                if (!line.starts_with(IncludeStart)) continue;
                // Takes the first directory, for example "core" from "core/IUserThread.h". Without
                // a slash, the rest of the line remains, including the closing quote, which
                // matches no layer.
                const auto included = line.substr(IncludeStart.size(), line.find('/') - IncludeStart.size());
                EXPECT_TRUE(!layers.contains(included) || below.contains(included)) << entry.path() << ": " << line;
            }
        }
    }
}

/// Lower layers call these functions of higher ones. The linker doesn't notice if one is missing.
TEST(Layers, DefineWhatLowerLayersCall) {
    // Expectations instead of assertions let one run report every missing hook.
    EXPECT_TRUE(FindHook<AbortGameCommands>());
    EXPECT_TRUE(FindHook<AreButtonsAnimated>());
    EXPECT_TRUE(FindHook<CompleteErrorMessage>());
    EXPECT_TRUE(FindHook<EventAnalytics>());
    EXPECT_TRUE(FindHook<MakeAutoRefreshCmd>());
    EXPECT_TRUE(FindHook<MakeUserThread>());
}

}
}
