#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {
namespace {

TEST(BuildingScreensTest, ThePlayerSeesWhatLevelsBring) {
    ScreenPlayer player({"show_building_level_details", "local_storage:0.5;10"});
    player.Enter();
    UserRef<SceneObject> mine;
    {
        const auto user = AppModel::ReadUser();
        mine.Set(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdTitaniumShaft, 1));
    }
    AppViewModel::Forms()->Open(FormType::BuildingInfoForm, New<BuildingInfoState>(mine));
    player.Await("BuildingInfoForm/Window/Content/Info/Levels");
    player.Await("BuildingInfoForm/Window/Content/Info/Storage/Collect");
    player.TakePicture("MineInfo");
    player.Tap("BuildingInfoForm/Window/Content/Info/Levels");
    player.Await("BuildingLevelsInfoForm/Window/Content/0/Bonuses/0");
    player.TakePicture("BuildingLevels");
    AppViewModel::Forms()->Open(FormType::PlayerLevelsInfoForm);
    player.Await("PlayerLevelsInfoForm/Window/Content/0/Items/0");
    player.TakePicture("PlayerLevels");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(BuildingScreensTest, ThePlayerMakesBiochips) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BioreactorForm);
    player.Await("BioreactorForm/Window/Content/Immediate/Get");
    player.TakePicture("Bioreactor");
    const double before = AppModel::ReadUser().Resources().Raw()->Biochips;
    player.Tap("BioreactorForm/Window/Content/Immediate/Get");
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    player.Await([&] { return AppModel::ReadUser().Resources().Raw()->Biochips > before; });
    player.TakePicture("BioreactorAfter");
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
