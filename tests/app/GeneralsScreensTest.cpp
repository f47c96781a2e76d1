#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(GeneralsScreensTest, ThePlayerSeesWhatHisGeneralsCouldBecome) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    player.Await([] { return ScreenPlayer::Shows("Pages/Collection/Content/Collection/Generals/3"); });
    player.TakePicture("Generals");

    // Feeding one to another shows what it would bring.
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm, New<GeneralsCenterState>(GeneralCenterCategory::Craft));
    player.Await([] { return ScreenPlayer::Shows("Pages/Craft/Content/Collection/Generals/3"); });
    player.Tap("Pages/Craft/Content/Collection/Generals/0");
    player.Await([] { return ScreenPlayer::Shows("Pages/Craft/Content/Collection/After"); });
    player.Tap("Pages/Craft/Content/Collection/Generals/1");
    player.Await([] { return ScreenPlayer::Shows("Pages/Craft/Content/Collection/After/Improve"); });
    player.TakePicture("GeneralsCraft");

    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm, New<GeneralsCenterState>(GeneralCenterCategory::Dislocation));
    player.Await([] { return ScreenPlayer::Shows("Pages/Dislocations/Content/Collection/Generals/1"); });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
