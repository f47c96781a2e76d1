#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/forms/RewardStates.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {
namespace {

TEST(RewardScreensTest, ThePlayerSeesWhatHeGets) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::ModalPopups()->Open(PopupType::LevelUpPopup, New<LevelUpState>(1, 9));
    player.Await([] { return ScreenPlayer::Shows("LevelUpPopup/Box/Rewards/0"); });
    player.TakePicture("LevelUp");
    player.Tap("LevelUpPopup/Box/Ok");
    player.Await([] { return !ScreenPlayer::Shows("LevelUpPopup"); });

    AppViewModel::Popups()->Open(PopupType::ChestRewardPopup, New<ChestRewardState>(0));
    player.Await([] { return ScreenPlayer::Shows("ChestRewardPopup/Box/Rewards/9"); });
    player.TakePicture("ChestReward");
    player.Tap("ChestRewardPopup/Box/Rewards/0");
    player.Await([] { return ScreenPlayer::Shows("AlertPopup"); });
    player.TakePicture("RewardDescription");
    player.Tap("AlertPopup/Box/First");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
