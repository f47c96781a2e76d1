/*
 * Checks that sound settings chosen on this device win over those in refreshed player data.
 * GetIfDirty hands out the settings to be sent once after a change, and then nothing until the
 * next change.
 */
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserGameSettings.h"
#include "support/PlayerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

class GameSettingsTest : public PlayerFixture {
protected:
    const TestFolder folder;  // the device's preferences
};

TEST_F(GameSettingsTest, AChoiceOnTheDeviceOutlivesARefresh) {
    SignIn(R"({"UserGameSettings":{"SoundsEnabled":true,"MusicEnabled":false}})");
    auto user = AppModel::EditUser();
    auto& settings = user.GameSettings();
    settings.SaveOptionToLocal();
    EXPECT_EQ(AppModel::Settings().MusicEnabledLocal(), SettingState::Disabled);
    EXPECT_FALSE(settings.GetIfDirty());

    Watch("changed", settings.OnChanged);
    settings.SetSoundsEnabled(false);
    settings.SetSoundsEnabled(false);
    // The second call sets the same value, so the event is raised once.
    EXPECT_THAT(Raised(), ElementsAre("changed"));
    const auto sent = settings.GetIfDirty();
    ASSERT_TRUE(sent);
    EXPECT_FALSE(sent->SoundsEnabled);
    EXPECT_FALSE(settings.GetIfDirty());

    // Stands for a refresh with an outdated value. ApplySettings then restores the device's choice
    // and marks it to be sent again.
    user.RawGameData()->Get<UserGameSettings>()->SoundsEnabled = true;
    GameSettingsWrapper::ApplySettings();
    EXPECT_FALSE(settings.SoundsEnabled());
    EXPECT_TRUE(settings.GetIfDirty());
}

}
}
