/*
 * Loads the scenes and the typed resources below data/Resources, then looks in the fixture's list
 * of logged errors for those that name a place in a template. A second test takes the resource
 * path from the wizard popup's sound client, walks the steps of the wizards and expects a sound
 * clip for those that show the girl. The first test finds its files relative to the working
 * directory.
 */
#include <filesystem>

#include "engine/EngineFixture.h"
#include "engine/resources/BuiltIn.h"
#include "engine/scenes/Scenes.h"
#include "screens/wizard/Wizard.h"
#include "screens/wizard/WizardSound.h"

namespace vantrel {
namespace {

class TemplatesTest : public EngineFixture {};

TEST_F(TemplatesTest, AllThatComeWithTheProgramAreFreeOfMistakes) {
    const std::filesystem::path folder = "data/Resources";
    std::error_code error;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, error)) {
        const String file = entry.path().lexically_relative(folder).string();
        if (!entry.is_regular_file()) continue;
        if (file.StartsWith("Scenes/")) {
            if (file.EndsWith(".yaml")) {
                EXPECT_TRUE(Scenes::Load(String(entry.path().stem().string()))) << file.View();
            }
            continue;
        }
        // A file is loaded once for each type that the store reports for it. The store wants the
        // name without its extension, so the cut is at the last dot.
        for (const auto* type : BuiltIn::Store()->TypesOf(file))
            EXPECT_TRUE(BuiltIn::Store()->Load(file.Substring(0, file.LastIndexOf(".")), *type)) << file.View();
    }
    // Some screens log errors because they have nothing to show. Only errors with a file and a line are mistakes.
    std::erase_if(errors, [](const std::string& message) { return message.find(".yaml:") == message.npos; });
    // Comparing with an empty list, rather than asking whether it is empty, prints the messages
    // when the test fails.
    EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(TemplatesTest, TheAssistantHasARecordingForEachStepInWhichSheSpeaks) {
    const auto client = BuiltIn::Load<SceneNode>("Templates/Popups/WizardPopup")->Get<WizardSimpleSoundClient>();
    int32_t steps = 0;
    for (const auto& wizard : BuiltIn::Load<SceneNode>("Wizard/Wizards")->GetAllBelow<Wizard>(/*alsoInactive=*/true))
        for (const auto& step : wizard->Steps) {
            if (!step->State->ShowGirl) continue;
            ++steps;
            const auto path = Format("{0}{1}", client->ResourcesPath, step->State->SoundTrack);
            const auto recording = BuiltIn::Load<SceneNode>(path);
            EXPECT_TRUE(recording && recording->Get<SoundAsset>()->Clip)
                << step->State->Text.View() << " " << path.View();
        }
    // Without this, the test would pass if no wizard or no speaking step were found.
    EXPECT_GT(steps, 0);
}

}
}
