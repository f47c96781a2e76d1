#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/heroes/GemWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(GemsScreensTest, ThePlayerUsesGems) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::GemsForm, New<GemsFormState>(GemsTab::Activation));
    player.Await("GemsForm/Pages/Activation/Content/Storage/Gems/1");
    player.TakePicture("Gems");
    player.Tap("GemsForm/Pages/Activation/Content/Slots/0");
    player.Await("BuyAndUseItemPopup/Box/Other");
    player.TakePicture("TakeGemOut");
    player.Tap("BuyAndUseItemPopup/Box/Cancel");
    player.AwaitGone("BuyAndUseItemPopup");

    player.Tap("GemsForm/Tabs/Crafting");
    player.Tap("GemsForm/Pages/Crafting/Content/Storage/Gems/0");
    player.Await("GemsForm/Pages/Crafting/Content/Chosen/Result");
    player.TakePicture("CraftGem");

    player.Tap("GemsForm/Tabs/Activation");
    player.Tap("GemsForm/Pages/Activation/Content/Storage/Gems/0");
    player.Await("ActivateGemPopup/Box/Ok");
    player.TakePicture("ActivateGem");
    player.Tap("ActivateGemPopup/Box/Ok");
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.Gem().ActiveGems().Count() == 2;
    });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
