/*
 * Plays through the screens on which buildings, robots and walls are bought, upgraded, replaced
 * and used. Where a test needs special data, it changes them before the player enters. It then
 * opens a form with a state that holds either a type and a slot, for something new, or a reference
 * to an existing building. Taps go to node paths, and the model is read afterwards to confirm what
 * the screen did. Read guards are kept short, and results that need time are awaited instead of
 * checked at once.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "base/Clone.h"
#include "engine/Engine.h"
#include "engine/input/Input.h"
#include "engine/input/TapGuard.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/Selectable.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/purchase/MiniBankHelper.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(BuildingScreensTest, ThePlayerSeesWhatLevelsBring) {
    ScreenPlayer player({"show_building_level_details", "local_storage:0.5;10"});
    player.Enter();
    UserRef<SceneObject> mine, warehouse;
    {
        // The block ends the read guard before the forms open. The two references stay usable and
        // are resolved again later.
        const auto user = AppModel::ReadUser();
        mine.Set(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdTitaniteShaft, 1));
        warehouse.Set(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdWarehouse, 1));
    }
    AppViewModel::Forms()->Open(New<BuildingInfoState>(warehouse));
    player.Await("BuildingInfoForm/Window/Content/Info/Stage");
    // The page doesn't jump after it has opened.
    const auto heightOfStage = [] {
        // The node is looked up on each call, so the height is still right if the page has
        // replaced its content. The node must exist, which the wait above ensures.
        return RectTransform::Of(SceneNode::Find("BuildingInfoForm/Window/Content/Info/Stage").Get())->Height();
    };
    const float firstHeight = heightOfStage();
    ScreenPlayer::PlayFrames(9);
    // A difference of up to 1 doesn't count as a jump. The 9 frames give late content time to push
    // the layout.
    EXPECT_NEAR(heightOfStage(), firstHeight, 1);
    // Rows that differ only in their resource name it.
    player.Await("Values/Bonuses/0/Name", "Uranium");
    player.Await("Values/Bonuses/1/Name", "Titanite");
    AppViewModel::Forms()->Open(New<BuildingInfoState>(mine));
    player.Await("BuildingInfoForm/Window/Content/Info/Values/Levels");
    player.Await("BuildingInfoForm/Window/Content/Info/Storage/Collect");
    player.TakePicture("MineInfo");
    // The player has just collected everything.
    const auto collect = SceneNode::Find("BuildingInfoForm/Window/Content/Info/Storage/Collect")->Get<Selectable>();
    EXPECT_FALSE(collect->CanBeUsed());
    player.Tap("BuildingInfoForm/Window/Content/Info/Values/Levels");
    player.Await("BuildingLevelsInfoForm/Window/Content/0/Bonuses/0");
    player.TakePicture("BuildingLevels");
    AppViewModel::Forms()->Open(FormType::PlayerLevelsInfoForm);
    // Both conditions are polled together, because the form can be visible before its rows are
    // filled.
    player.Await(
        [&] { return player.Shows("PlayerLevelsInfoForm") && player.Tells("PlayerLevelsInfoForm", "Level 13"); });
    player.TakePicture("PlayerLevels");
}

TEST(BuildingScreensTest, ThePlayerSeesAtOnceWhatHeStillLacks) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // 199 packs are more than the 150 that the popup proposes later, so its caption can show
        // two different numbers.
        data.BlackMarketData->BoxesItems.Set(static_cast<int32_t>(BlackMarketItemId::ResourceM1000),
                                             FromNames<BmiBox>(R"({"Count":199})"));
        // With nothing in stock, the uranium and titanite prices both start in the colour for a
        // lack. The test can then compare colours without knowing their values.
        data.Account->Resources->Money = data.Account->Resources->Titanite = data.Account->Resources->Uranium = 0;
        data.Account->Level = 10;
        for (const auto& building : data.Sector->SectorScene->SceneObjects) {
            building->ConstructionInfo->Finish();  // so that all builders are free
            if (building->TypeId == BuildingTypeId::BuildingIdCommandCenter) building->ConstructionInfo->Level = 8;
        }
    });
    player.Enter();
    UserRef<SceneObject> quarters, commandCentre;
    {
        const auto user = AppModel::ReadUser();
        quarters.Set(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdQuarters, 1));
        commandCentre.Set(user, user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdCommandCenter, 1));
    }
    AppViewModel::Forms()->Open(New<BuildingInfoState>(quarters));
    const std::string price = "BuildingInfoForm/Window/Footer/Construction/Buttons/Action/Cost/Price/";
    player.Await(price + "Uranium/Value", "820");
    const auto colorOf = [&](const char* resource) {
        return SceneNode::Find(price + resource + "/Value")->Get<Text>()->Color();
    };
    // This sample is taken while the player has neither resource, so it serves as the reference.
    // The wait for the price must come first, since colorOf needs the nodes to exist.
    const auto lacking = colorOf("Uranium");
    EXPECT_EQ(colorOf("Titanite"), lacking);
    // 50000 covers the price of 820, so uranium must change its colour on the open page. Titanite
    // is still at zero and must keep the colour.
    player.server.Post("give", R"({"Uranium": 50000})");
    player.Await([&] { return colorOf("Uranium") != lacking; });
    EXPECT_EQ(colorOf("Titanite"), lacking);
    player.TakePicture("BuildingLacking");
    // If the storage is too small for the price, waiting doesn't help. So a popup names the buildings to upgrade.
    AppViewModel::Forms()->Open(New<BuildingInfoState>(commandCentre));
    player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Action");
    player.Await(
        "MissingResourcesAdvancedPopup/Box/Text",
        "This costs more than your storage can hold. Upgrade it (Bank, Warehouse) or use resource packs. You still need:");
    player.Await("MissingResourcesAdvancedPopup/Box/Packs/2/Use/Caption", "Use 150 of 199");
    player.TakePicture("StorageTooSmall");
    // Using the packs of this row settles one of the two shortages, so the next text names only
    // the Warehouse and no longer the Bank.
    player.Tap("MissingResourcesAdvancedPopup/Box/Packs/2/Use");
    player.Await(
        "MissingResourcesAdvancedPopup/Box/Text",
        "This costs more than your storage can hold. Upgrade it (Warehouse) or use resource packs. You still need:");
}

TEST(BuildingScreensTest, MinesAreBuiltAndUpgradedOnTheirScreens) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        auto& buildings = data.Sector->SectorScene->SceneObjects;
        // Without the existing uranium mines, the one on the free slot is the only one, and it
        // goes through the levels 1 to 4 below.
        buildings.RemoveAll([](const auto& each) { return each->TypeId == BuildingTypeId::BuildingIdUraniumMine; });
        for (const auto& building : buildings) building->ConstructionInfo->Finish();  // so that all builders are free
    });
    player.Enter();
    constexpr int32_t FreeSlot = 10;
    // The mine is looked up by its slot, because there is no building to refer to before the first
    // round.
    const auto getMine = [] { return AppModel::ReadUser().Sector().GetBuildingOnSlot(FreeSlot); };
    const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdUraniumMine);
    const std::string buttons = "BuildingInfoForm/Window/Footer/Construction/Buttons/";
    // In the first round nothing stands on the slot, so the state holds the type and the slot.
    // From the second round on, it refers to the mine that the round before has built or upgraded.
    auto state = New<BuildingInfoState>(type, FreeSlot);
    for (const int32_t level : {1, 2, 3, 4}) {
        AppViewModel::Forms()->Open(state);
        player.Tap(buttons + "Action");
        player.Await(buttons + "Boost");
        // The position has to be taken before the tap, since the button disappears together with
        // its form.
        const auto place = ScreenPlayer::PlaceOf(buttons + "Boost");
        player.Tap(buttons + "Boost");
        player.AwaitGone("BuildingInfoForm");
        EXPECT_EQ(getMine()->Level(), level);
        // Even 60 frames after the form has closed, the spot must still be blocked, or a late tap
        // would hit whatever lies beneath it.
        ScreenPlayer::PlayFrames(60);
        EXPECT_TRUE(TapGuard::Ignores(place)) << "A tap could still be meant for the button of the closed screen";
        state = New<BuildingInfoState>(UserRef(AppModel::ReadUser(), getMine()));
    }
}

TEST(BuildingScreensTest, WhoTapsOnInAHurryBuysOneLevel) {
    // The player gets 9000 gold, which is below this limit of 10000. Any price he can afford is
    // therefore paid without a question, and a single tap is enough to buy.
    ScreenPlayer player({"no_confirmation_goldmoney_price:10000"});
    Prepare(player, [](UserGameData& data) {
        data.Account->Resources->GoldMoney = 9000;
        for (const auto& building : data.Sector->SectorScene->SceneObjects)
            if (building->TypeId == BuildingTypeId::BuildingIdIndustrialRadar) building->ConstructionInfo->Level = 1;
    });
    player.Enter();
    const auto level = [] {
        return AppModel::ReadUser().Sector().GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar, 1)->Level();
    };
    const auto countMines = [] { return AppModel::LocationNotes().GetAvailableMines().Count(); };
    AppViewModel::Forms()->Open(FormType::RadarForm);
    // The mines aren't necessarily known as soon as the form opens. Without this wait, the count
    // could start at 0, and the comparison after the upgrades would prove nothing.
    player.Await([&] { return countMines() > 0; });
    const int32_t minesBefore = countMines();
    player.Tap("RadarForm/Tabs/Info");
    const char* const button = "RadarForm/Pages/Info/Footer/Construction/Buttons/Instant";
    player.Tap(button);
    const auto place = ScreenPlayer::PlaceOf(button);
    // Each of the 20 taps takes 10 frames and hits the spot where the button was. The level must
    // still be 2 afterwards: 1 from the setup and one more from the first tap.
    for (int taps = 0; taps < 20; ++taps) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::ReportTouch(0, phase, place);
            ScreenPlayer::PlayFrames(5);
        }
    }
    EXPECT_EQ(level(), 2);
    // A deliberate tap must work again, so it wouldn't be enough to disable the button for good
    // after the first purchase.
    player.Tap(button);
    player.Await([&] { return level() == 3; });
    player.Await([&] { return countMines() > minesBefore; });  // the radar finds more with each level
    player.Await("RadarForm/Pages/Info/Content/Building/Stage/Finish");  // the screen celebrates the new level
}

/// If the server has contacts, the radar uses the general screen for buildings.
TEST(BuildingScreensTest, TheRadarClosesAfterAnUpgradeLikeOtherBuildings) {
    ScreenPlayer player({"no_confirmation_goldmoney_price:10000"});
    Prepare(player, [](UserGameData& data) { data.Account->Resources->GoldMoney = 9000; });
    player.Enter();
    FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(BuildingTypeId::BuildingIdIndustrialRadar));
    player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Instant");
    player.AwaitGone("BuildingInfoForm");
    // A form that is gone for a moment could open again, so its absence is checked once more after
    // 10 frames.
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows("BuildingInfoForm"));
}

/// A quest for a robot removes the question before the player pays the usual price. The player must still confirm the
/// higher price for a building without waiting.
TEST(BuildingScreensTest, AQuestForARobotSparesOnlyOneQuestion) {
    constexpr int32_t Place = 45;
    // The robot below costs 30, which is above this limit of 5, so buying it would normally lead
    // to a question.
    ScreenPlayer player({"no_confirmation_goldmoney_price:5"});
    Prepare(player, [](UserGameData& data) {
        const auto lesson = New<QuestState>();
        lesson->QuestId = 999;
        lesson->PrototypeId = FluentQuestId::BuyImmortals;
        lesson->StateId = QuestStateId::InProgress;
        data.QuestData->OpenedStates.Add(lesson);
    });
    player.Enter();
    // The local server builds robots at once. On other servers, the player has to wait, or pays more.
    const auto robot = Clone(StaticData::GetObjectType(BuildingTypeId::BuildingIdRobot1));
    const auto sale = Clone(robot->SaleableInfo);
    sale->LevelInfos = FromNames<List<Ref<const SaleableLevelInfo>>>(
        R"([{"Price":{"GoldMoney":30},"ConstructionSeconds":60}])");
    robot->SaleableInfo = sale;
    // The page gets the changed robot through its state, but a purchase also involves the buying
    // object, so both must use the same copy.
    AppModel::ReadUser().Buying().GetBuyingObject(robot)->SetType(robot);
    AppViewModel::Forms()->Open(New<BuildingInfoState>(robot, Place));
    player.Tap("Construction/Buttons/Instant");
    // The question must appear for the instant purchase in spite of the quest. Cancelling it
    // leaves the slot empty for the second half of the test.
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
    player.AwaitGone("PurchaseConfirmationPopup");
    // No popup is answered after this tap. If the game asked here too, the robot wouldn't appear
    // and the wait below would fail.
    player.Tap("Construction/Buttons/Action");
    player.Await([] {
        // This variant can come back without a user, so the result is tested before the slot is
        // read.
        const auto user = AppModel::TryReadUser();
        return user && user.Sector().GetBuildingOnSlot(Place);
    });
}

TEST(BuildingScreensTest, ABetterRobotTakesThePlaceOfAnother) {
    constexpr int32_t Place = 45;
    ScreenPlayer player;
    player.Enter();
    const auto standsThere = [](int32_t typeId, int32_t level) {
        const auto user = AppModel::TryReadUser();
        // A missing user and an empty slot both count as "not there yet", so the wait simply goes
        // on while the purchase is under way.
        const auto robot = user ? user.Sector().GetBuildingOnSlot(Place) : nullptr;
        return robot && robot->TypeId == typeId && robot->Level() == level;
    };
    const auto shop = New<BuildingShopState>();
    shop->SlotId = Place;
    AppViewModel::Forms()->Open(shop);
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Tap("Construction/Buttons/Action");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return standsThere(BuildingTypeId::BuildingIdRobot1, 1); });
    UserRef<SceneObject> robot;
    {
        const auto user = AppModel::ReadUser();
        robot.Set(user, user.Sector().GetBuildingOnSlot(Place));
    }
    AppViewModel::Forms()->Open(New<BuildingInfoState>(robot));
    player.Await("Improve/Buttons/Open");
    player.TakePicture("Robot");
    // The shop that opens from the robot's own page keeps its slot, so the next purchase replaces
    // the robot instead of adding a second one.
    player.Tap("Improve/Buttons/Open");
    player.Await("BuildingShopForm/Window/Content/Buildings/0");
    player.TakePicture("RobotShop");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Await("Construction/Buttons/Action");
    player.TakePicture("RobotReplacement");
    // The gold is read after the first purchase, so only the exchange counts. The better robot
    // costs 80 and the old one is credited with its 30, which leaves 50 to pay.
    const double before = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    player.Tap("Construction/Buttons/Action");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return standsThere(BuildingTypeId::BuildingIdRobot2, 1); });
    player.TakePicture("RobotReplaced");
    EXPECT_EQ(before - AppModel::ReadUser().Resources().Raw()->GoldMoney, 80 - 30);
}

TEST(BuildingScreensTest, ThePlayerFortifiesTheBase) {
    constexpr int32_t WallSlot = 51, GateSlot = 59;
    ScreenPlayer player;
    player.Enter();
    // Wall and gate go through the same steps on their own slots. In both cases the first row of
    // the shop must offer the kind that fits the slot.
    for (const auto& [slot, name, typeId] : {std::tuple(WallSlot, "Wall", BuildingTypeId::BuildingIdWallLevel1),
                                             std::tuple(GateSlot, "Gate", BuildingTypeId::BuildingIdWallLevel1Gate)}) {
        const auto shop = New<BuildingShopState>();
        shop->SlotId = slot;
        AppViewModel::Forms()->Open(shop);
        player.Await("BuildingShopForm/Window/Content/Buildings/0");
        EXPECT_TRUE(player.Tells("BuildingShopForm/Window/Content/Buildings/0", name));
        EXPECT_TRUE(player.Shows("OtherSlots", "Other buildings need a different spot."));
        player.TakePicture(std::string("Shop") + name);
        player.Tap("BuildingShopForm/Window/Content/Buildings/0");
        player.Tap("Construction/Buttons/Action");
        player.Await([&] {
            const auto user = AppModel::TryReadUser();
            const auto building = user ? user.Sector().GetBuildingOnSlot(slot) : nullptr;
            return building && building->TypeId == typeId && building->Level() == 1;
        });
    }
}

TEST(BuildingScreensTest, TurretsOfAllKindsShareTheirPlaces) {
    ScreenPlayer player;
    player.Enter();
    const auto shop = New<BuildingShopState>();
    shop->SlotId = 40;
    AppViewModel::Forms()->Open(shop);
    // The counts are searched in the text of the whole list, so the order of the rows doesn't
    // matter.
    for (const char* count : {"3 / 8", "0 / 5"})
        player.Await([&] { return player.Tells("BuildingShopForm/Window/Content/Buildings", count); });
}

TEST(BuildingScreensTest, ThePlayerMakesBiochips) {
    ScreenPlayer player;
    player.server.Post("give", R"({"Titanite": 10000000})");  // Too much titanite doesn't prevent the conversion.
    Prepare(player, [](UserGameData& data) { Build(data, BuildingTypeId::BuildingIdBioreactor, 12); });
    player.Enter();
    // The popup about missing biochips leads to the bioreactor.
    const auto price = Resources::FromType(ResourceTypeId::Biochips, 1'000'000);
    EXPECT_TRUE(MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::VariaResourcesInfo));
    player.Tap("MissingResourcesAdvancedPopup/Box/Answers/Ok");
    player.Await("BioreactorForm/Window/Footer/Immediate/Buttons/Get");
    player.TakePicture("Bioreactor");
    // The test checks only that the stock grows, so it doesn't depend on the rate of the
    // conversion.
    const double before = AppModel::ReadUser().Resources().Raw()->Biochips;
    player.Tap("BioreactorForm/Window/Footer/Immediate/Buttons/Get");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return AppModel::ReadUser().Resources().Raw()->Biochips > before; });
    player.TakePicture("BioreactorAfter");
    player.Tap("BioreactorForm/Window/Content/Items/0/Start");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("BioreactorForm/Window/Content/Items/0/Running");
    // The screen offers no conversion if the storage is full.
    player.server.Post("give", R"({"Biochips": 1000000})");
    player.Await("BioreactorForm/Window/Content/Message", "Your biochip storage is full.");
    // This check looks just once. It must follow the wait for the message, when the page already
    // knows about the full storage.
    EXPECT_FALSE(player.Shows("BioreactorForm/Window/Footer/Immediate"));
}

TEST(BuildingScreensTest, WhoseStoresAreFullIsToldWhyNothingComes) {
    ScreenPlayer player;
    // Both stocks are filled before the player enters, so the form has to show the hindrance from
    // the start and not only after a change.
    player.server.Post("give", R"({"Titanite": 10000000, "Biochips": 1000000})");
    player.Enter();
    AppViewModel::Forms()->Open(FormType::BioreactorForm);
    player.Await("BioreactorForm/Window/Content/Items/0/Hindrance",
                 "Your biochip storage is too small for this amount.");
    EXPECT_FALSE(player.Shows("BioreactorForm/Window/Content/Items/0/Start"));
    EXPECT_FALSE(player.Shows("BioreactorForm/Window/Footer/Immediate"));
    player.TakePicture("BioreactorOver");

    // The lambda is called at once. It keeps the read guard from staying open while the screens
    // are played.
    const auto shaft = [] {
        const auto user = AppModel::ReadUser();
        return UserRef(user, user.Sector().GetBuildingOnSlot(24));
    }();
    AppViewModel::Forms()->Open(New<BuildingInfoState>(shaft));
    // The button can be tapped although the store has no room. The player learns the reason from a
    // popup instead of finding a dead button.
    player.Tap("Storage/Collect");
    player.Await("AlertPopup");
    player.TakePicture("CollectFull");
}

TEST(BuildingScreensTest, AnInstantUpgradeAlsoNamesItsKits) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.Account->Level = 15;
        Build(data, BuildingTypeId::BuildingIdTradeGate, 12);
        // This relies on Build adding the new building at the end of the list. Otherwise another
        // building would be set to level 4.
        data.Sector->SectorScene->SceneObjects.Last()->ConstructionInfo->Level = 4;
    });
    player.Enter();
    FormManagerExtensions::OpenObjectInfo(StaticData::GetObjectType(BuildingTypeId::BuildingIdTradeGate));
    player.Await("Construction/Buttons/Instant/Price/Plans/Value", "10");
}

TEST(BuildingScreensTest, ARefusedConstructionCanBeStartedAgain) {
    constexpr int32_t FreeSlot = 12;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& building : data.Sector->SectorScene->SceneObjects) building->ConstructionInfo->Finish();
    });
    player.Enter();
    const auto hospital = StaticData::GetObjectType(BuildingTypeId::BuildingIdHospital);  // The base can have only one.
    AppViewModel::Forms()->Open(New<BuildingInfoState>(hospital, FreeSlot));
    player.SetLatency(TimeSpan::FromSeconds(1));  // The page shows the new building before the answer arrives.
    // The list holds a single fault for a purchase, so the first tap is refused and the second one
    // goes through. It is posted just before the tap that it is meant for.
    player.server.Post("faults", R"([{"Method": "Buy", "Code": 1, "Message": "Not now"}])");
    const std::string build = "BuildingInfoForm/Window/Footer/Construction/Buttons/Action";
    player.Tap(build);
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    player.Tap(build);
    // A building on the slot is no proof yet, as the page shows it before the answer. So the test
    // also waits for an Id above 0.
    player.Await([&] {
        const auto building = AppModel::ReadUser().Sector().GetBuildingOnSlot(FreeSlot);
        return building && building->Id > 0;
    });
}

}
}
