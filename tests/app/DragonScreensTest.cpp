#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/player/UserReadGuard.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

const UserDragonData& Dragon() { return AppModel::ReadUser().Dragon().Data(); }

TEST(DragonScreensTest, TheDragonFightsLearnsAndWorksForThePlayer) {
    ScreenPlayer player;
    player.Enter();
    const auto look = [&](const char* name) {
        ScreenPlayer::PlayFrames(30);
        player.TakePicture(name);
    };

    // The second hit misses, and the fifth hit kills the monster.
    DragonHelpers::OpenDragon(DragonTab::Battle);
    const char* monster = "DragonInfoForm/Pages/Battle/Content/Battle/Monster";
    player.Await(monster);
    const double points = Dragon().DragonPoints;
    player.Tap(monster);
    player.Await("Battle/Monster/Hit");
    player.TakePicture("DragonBattle");
    for (int hit = 0; hit < 4; ++hit) player.Tap(monster);
    player.Await("Battle/Monster/Over/Killed/Take");
    EXPECT_EQ(Dragon().DragonPoints, points + 32);
    look("DragonBattleWon");
    player.Tap("Battle/Monster/Over/Killed/Take");
    player.Await([] { return Dragon().MonsterId == 2; });
    EXPECT_EQ(Dragon().DragonPoints, points + 32 + 75);

    // The dragon fights until it has no hits left. Then it must rest, or the player pays for new hits.
    while (Dragon().HitsCount > 0) {
        player.Tap(monster);
        ScreenPlayer::PlayFrames(5);
        if (!player.Shows("Battle/Monster/Over/Killed/Take")) continue;
        player.Tap("Battle/Monster/Over/Killed/Take");
        player.AwaitGone("Battle/Monster/Over");
    }
    const auto time = player.clock->Elapsed();
    player.Await("Battle/Monster/Over");
    EXPECT_LT((player.clock->Elapsed() - time).TotalSeconds(), 5);
    look("DragonTired");

    // An ability may need another ability.
    player.Tap("DragonInfoForm/Tabs/Abilities");
    player.Await("DragonInfoForm/Pages/Abilities/Content/Rows");
    look("DragonAbilities");
    AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(5, true));
    player.Await("DragonAbilityInfoForm/Window/Content/Requirements/List/1");
    look("DragonAbilityLocked");
    player.Tap("DragonAbilityInfoForm/Window/Content/Requirements/List/0");
    player.Await("DragonAbilityInfoForm/Window/Footer/Research/Buttons/Buy");
    look("DragonAbility");
    const double held = Dragon().DragonPoints;
    player.Tap("DragonAbilityInfoForm/Window/Footer/Research/Buttons/Buy");
    player.Await("DragonAbilityInfoForm/Window/Footer/Progress/Buttons/Cancel");
    look("DragonAbilityResearch");
    player.Tap("DragonAbilityInfoForm/Window/Footer/Progress/Buttons/Cancel");
    player.Await("DragonAbilityInfoForm/Window/Footer/Research/Buttons/Buy");
    player.Await([&] { return Dragon().DragonPoints == held; });  // The server's answer returns the points.
    // For gold, the dragon learns the ability at once and keeps its points.
    player.Tap("DragonAbilityInfoForm/Window/Footer/Instant/Buttons/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.AwaitGone("DragonAbilityInfoForm/Window/Footer/Research");
    EXPECT_EQ(Dragon().DragonPoints, held);

    // The player selects abilities and activates them for some time.
    DragonHelpers::OpenDragon(DragonTab::Info);
    player.Tap("DragonInfoForm/Pages/Info/Content/Abilities/1/Free");
    player.Tap("DragonAbilitiesSelectForm/Window/Content/SimpleList/Abilities/1");
    look("DragonChoice");
    player.Tap("DragonAbilitiesSelectForm/Window/Footer/Save");
    player.AwaitGone("DragonAbilitiesSelectForm");
    EXPECT_EQ(Dragon().SelectedAbilitiesLevelById.Count(), 2);
    DragonHelpers::OpenDragon(DragonTab::Info);
    player.Await("DragonInfoForm/Pages/Info/Footer/Activation/Buttons/Activate");
    look("Dragon");
    // The game asks first, because the new ability has opened one more place.
    player.Tap("DragonInfoForm/Pages/Info/Footer/Activation/Buttons/Activate");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.Tap("DragonInfoForm/Pages/Info/Footer/Activation/Buttons/Activate");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await([] { return AppModel::ReadUser().Dragon().IsActive(); });
    player.Await("TopNotificationPopup/Banner/Line/Text", "Reward received");  // The ability "Hoard" brings titanite.
    look("DragonActive");
    // A new name costs gold. The old name costs nothing.
    const char* rename = "DragonInfoForm/Pages/Info/Content/Called/Rename";
    player.Tap(rename);
    player.Tap("ChangeDragonNamePopup/Box/Answers/Ok");
    player.AwaitGone("ChangeDragonNamePopup");
    EXPECT_FALSE(player.Shows("PurchaseConfirmationPopup"));
    player.Tap(rename);
    player.Type("ChangeDragonNamePopup/Box/Name", "Embery");
    player.Tap("ChangeDragonNamePopup/Box/Answers/Ok");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
    player.Tap("ChangeDragonNamePopup/Box/Answers/Ok");  // The popup has kept the new name.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.AwaitGone("ChangeDragonNamePopup");
    EXPECT_EQ(Dragon().DragonName, "Embery");
    player.Tap("DragonInfoForm/Pages/Info/Content/Abilities/3/Locked");
    player.Await("DragonInfoForm/Pages/Abilities/Content/Rows");  // the abilities that unlock this slot
}

}
}
