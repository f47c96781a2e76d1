/*
 * Takes a player through the life of his gems on one form: he buys and opens chests, combines
 * gems, activates one and takes one out again. Most steps go through the screen, but the chests
 * are bought by a command and the level of the lab is written into the data. Each part leaves the
 * gems that the next one works with, so the parts can't be reordered freely.
 */
#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/config/BuildingTypeId.h"
#include "model/heroes/GemWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(GemsScreensTest, ThePlayerUsesGems) {
    ScreenPlayer player({"all_gems_craft_pair_count:1"});
    player.Enter();
    // Sets the level in the player's data at once, without an upgrade or its waiting time.
    const auto setLab = [](int32_t level) {
        const auto lab = AppModel::EditUser().Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, 1);
        lab->ConstructionInfo->Level = level;
    };
    AppViewModel::Forms()->Open(New<GemsFormState>(GemsTab::Activation));
    player.Await("GemsForm/Pages/Activation/Content/Storage/Gems/1");
    // The command runs while the form is open, so the chests must appear without opening the form
    // again.
    New<BuyBlackMarketItemCmd>(401, false, 2)->Execute();
    player.Await("GemsForm/Pages/Activation/Content/Storage/Chests/0/All");
    player.TakePicture("Gems");
    setLab(2);  // The player's level is too low for the next level of the lab.
    player.Tap("GemsForm/Pages/Activation/Content/Storage/Chests/0/Open");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("OpenGemChestPopup/Box/Gems/0");
    // The higher level was only needed for the alert. Crafting below runs with level 1 again.
    setLab(1);
    player.TakePicture("GemChestOpened");
    player.Tap("OpenGemChestPopup/Box/Answers/Close");
    player.AwaitGone("OpenGemChestPopup");
    player.Tap("GemsForm/Pages/Activation/Content/Slots/0");
    player.Await("BuyAndUseItemPopup/Box/Answers/Other");
    player.TakePicture("TakeGemOut");
    // The gem stays in its slot for now, because the activation below has to add to it.
    player.Tap("BuyAndUseItemPopup/Box/Answers/Cancel");
    player.AwaitGone("BuyAndUseItemPopup");

    player.Tap("GemsForm/Tabs/Crafting");
    player.Tap("GemsForm/Pages/Crafting/Content/Storage/Gems/0");
    player.Await("GemsForm/Pages/Crafting/Content/Chosen/Result");
    player.TakePicture("CraftGem");
    player.Tap("GemsForm/Pages/Crafting/Footer/All");
    player.AwaitGone("GemsForm/Pages/Crafting/Footer/All");  // The lab can't combine more gems.

    player.Tap("GemsForm/Tabs/Activation");
    player.Tap("GemsForm/Pages/Activation/Content/Storage/Gems/0");
    player.Await("ActivateGemPopup/Box/Answers/Ok");
    player.TakePicture("ActivateGem");
    player.Tap("ActivateGemPopup/Box/Answers/Ok");
    // The activated gem makes two active ones. Taking out the gem in slot 0 afterwards must bring
    // the count down to one.
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.Gem().ActiveGems().Count() == 2;
    });

    player.Tap("GemsForm/Pages/Activation/Content/Slots/0");
    player.Tap("BuyAndUseItemPopup/Box/Answers/Other");  // Takes the gem out without an item, which destroys the gem.
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await([] {
        const auto user = AppModel::TryReadUser();
        return user && user.Gem().ActiveGems().Count() == 1;
    });
}

}
}
