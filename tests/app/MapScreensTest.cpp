#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "screens/scene/MainSceneManager.h"
#include "viewmodel/AppViewModelOf.h"

namespace vantrel {
namespace {

TEST(MapScreensTest, PlayersChooseAPlaceToMoveTo) {
    ScreenPlayer player({R"(stv2:{"e":true})"});
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await([] { return ScreenPlayer::Shows("Tools/Sector/Move"); });
    // It takes an item.
    player.Tap("Tools/Sector/Move");
    player.Await([] { return ScreenPlayer::Shows("TeleportationUnavailablePopup/Box/Offer/Buy"); });
    player.TakePicture("TeleportOffer");
    player.Tap("TeleportationUnavailablePopup/Box/Offer/Buy");
    player.Await([] { return ScreenPlayer::Shows("PurchaseConfirmationPopup/Box/Ok"); });
    player.Tap("PurchaseConfirmationPopup/Box/Ok");
    player.Await([] { return ScreenPlayer::Shows("SectorTransfer/Tiles/8/Free"); });
    player.TakePicture("ChoosingAPlace");

    // Where he is already is no place to move to.
    player.Tap("Tools/Sector/Apply");
    EXPECT_FALSE(ScreenPlayer::Shows("TeleportActionPopup"));
    auto& map = AppViewModelOf<MainSceneManager>::Impl()->Context()->GlobalMap;
    map->CurrentPosition.Set(map->CurrentPosition.Value() + 2);
    player.Await([&] { return map->SectorTransfer->CanBuild.Value(); });
    player.Tap("Tools/Sector/Apply");
    player.Await([] { return ScreenPlayer::Shows("TeleportActionPopup/Box/Move"); });
    player.TakePicture("Teleport");
    player.Tap("TeleportActionPopup/Box/Cancel");
    player.Await([] { return !ScreenPlayer::Shows("TeleportActionPopup"); });
    player.Tap("Tools/Sector/Move");
    player.Await([] { return !ScreenPlayer::Shows("SectorTransfer/Tiles"); });
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

}
}
