#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

class ProfileScreensTest : public testing::Test {
protected:
    ~ProfileScreensTest() override { EXPECT_EQ(player.errors, std::vector<std::string>()); }

    void Look(const char* name) {
        for (int i = 0; i < 10; ++i) Engine::Frame();
        player.TakePicture(name);
    }
    ScreenPlayer player;
};

TEST_F(ProfileScreensTest, ThePlayerChangesHisNameAndPortrait) {
    player.Enter();
    Look("ProfileBadge");
    player.Tap("Navigation/Hero/Portrait");
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Window/Content/Rating/Ratings/0"); });
    Look("Profile");
    player.Tap("CurrentUserInfoForm/Window/Content/Buttons/Rename");
    player.Await([&] { return player.Shows("ChangeNamePopup/Box/Name"); });
    player.Tap("ChangeNamePopup/Box/Name");
    Input::TellText("Fort Delta");
    Look("ProfileName");
    player.Tap("ChangeNamePopup/Box/Usage/Use");
    player.Await([&] { return player.Shows("CurrentUserInfoForm/Window/Content/Player/Name", "Fort Delta"); });
    player.Tap("CurrentUserInfoForm/Window/Content/Buttons/Avatar");
    player.Await([&] { return player.Shows("SelectAvatarPopup/Box/Avatars/1"); });
    player.Tap("SelectAvatarPopup/Box/Avatars/1");
    Look("ProfileAvatar");
    player.Tap("SelectAvatarPopup/Box/Usage/Use");
    player.Tap("CurrentUserInfoForm/Window/Content/Rating/Period/Chosen");
    Look("ProfileChanged");
    AppViewModel::Forms()->Open(FormType::AnotherUserInfoForm, New<AnotherUserInfoState>(1002));
    player.Await([&] { return player.Shows("AnotherUserInfoForm/Window/Content/Rating/Ratings/0"); });
    Look("ProfileAnother");
}

}
}
