/*
 * Plays through the city of the future, a second sector beside the base: entering it, building and
 * training there, raiding with its troops, and its quest tour. The tests tap elements by their
 * paths and wait until the expected element appears, because the screens and the server answer
 * some frames later. What a test needs beforehand is given through the server or written into the
 * player's data before Enter. After longer stretches of play the client's state is compared with
 * the server's, where an empty list of differences means that both agree. The steps within a test
 * depend on each other, so their order matters.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "app/BaseCamera.h"
#include "app/Differences.h"
#include "app/Marches.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/SpecialAbilityBattleInfo.h"
#include "model/economy/UserFutureCityData.h"
#include "model/map/RaidWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestIds.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/UserQuestData.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/SectorSettings.h"
#include "screens/features/FutureCityContexts.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/QuestStates.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/sector/SectorBuildingContext.h"
#include "screens/scene/sector/SectorBuildingInfoContext.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(FutureCityScreensTest, ThePlayerBuildsThereAndComesHome) {
    // The prepared player already meets both requirements, level 5 and raid level 2, so he can
    // enter during this test. Higher values here would stop him at the requirements popup.
    ScreenPlayer player({SignInParameter<FutureCitySettings>(
        "fcs",
        R"({"Enabled":1,"RequiredUserLevel":5,"RequiredRaidLocationMaxWonLevel":2,
            "FutureLocationRefreshItemEnabled":1})")});
    player.server.Post("give", R"({"GoldMoney": 1000})");
    player.Enter();
    player.TakePicture("FutureWay");
    // The research screen opens the page of a building that can't be built yet.
    const auto barracks = StaticData::GetObjectType(812);
    AppViewModel::Forms()->Open(
        New<BuildingInfoState>(barracks, AppModel::ReadUser().Sector().GetTargetSlot(barracks->Id)));
    // The button leads to the requirements instead of starting the construction. The test cancels
    // and closes the page, because the next tap needs the view of the base.
    player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Instant");
    player.Tap("FutureCityRequirementsPopup/Box/Answers/Cancel");
    player.Tap("BuildingInfoForm/Header/Close");
    // The player meets all requirements, so the button is beside the base.
    player.TapCaption("mainScene-futureCity");
    player.Await("FutureCityRequirementsPopup/Box/Requirements/1");
    player.Tap("FutureCityRequirementsPopup/Box/Answers/Ok");
    player.Await("FutureCityWelcomePopup/Box/Rewards/0");
    player.TakePicture("FutureWelcome");
    player.Tap("FutureCityWelcomePopup/Box/Ok");

    // Its upgrade is recommended, although more than three buildings of the base can be upgraded too.
    player.Await("Slot1/b_811/Details/Upgrade");
    player.Await("BehindCentre/b_814");
    EXPECT_FALSE(player.Shows("Slot12"));
    // The harbour tells the two sectors apart: it must be missing here, and the test waits for it
    // later as the sign that the player is home again.
    EXPECT_FALSE(player.Shows("Harbour"));
    player.TakePicture("FutureSector");
    // The camera moves close before the check, since a count that is missing from afar would prove
    // nothing about the defenders.
    LookClosely(player);
    EXPECT_FALSE(player.Shows("BehindCentre/b_814/Details/Near/Count")) << "no troops of the future defend the gate";

    player.Tap("Slot203/Marker");
    player.Await("BuildingShopForm/Window/Content/Buildings/0");
    player.TakePicture("FutureShop");
    // All builders are busy. The player hires two more, and trains one of them for the city of the future.
    const std::string shop = "BuildingShopForm/Window/Content/", builders = shop + "Workers/";
    // Both hires confirm in a popup with the same path. Without waiting until it is gone, the
    // second round could tap the popup of the first.
    for (const auto* place : {"2/", "3/"}) {
        player.Tap(shop + "Hiring/" + place + "Hire");
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
        player.AwaitGone("PurchaseConfirmationPopup");
    }
    player.Tap(builders + "3/Upgrade");
    player.TakePicture("FutureBuilder");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // The button disappears once the builder is trained. The construction below needs him, because
    // the other builders are busy or not trained for this city.
    player.AwaitGone(builders + "3/Upgrade");
    player.Tap("BuildingShopForm/Window/Content/Buildings/0");
    player.Await("BuildingInfoForm");
    player.TakePicture("FutureBuilding");
    player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Action");
    // The mine must stand in the slot whose marker opened the shop, and its level must already be
    // 1.
    player.Await("Slot203/b_810/Details/Level/Value", "1");
    player.TakePicture("FutureMine");
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::FutureBoosts));
    player.Await([] { return ScreenPlayer::Tells("BlackMarketForm", "Future City speed-up (1 hour)"); });
    player.TakePicture("FutureTime");
    player.Tap("BlackMarketForm/Header/Close");

    // The time is told first, then the states are compared. The hires, the training and the new
    // mine must have reached the server just as the client shows them.
    player.TellTime();
    EXPECT_EQ(DifferencesFrom(player.server, 5), std::vector<std::string>());

    // A quest for the base leads back to the base.
    const auto transfer = New<VantrelQuestTransferContext>();
    {
        // The inner block ends the read access before ClickTransfer, so the change of sector
        // doesn't run while the test still holds the player's data.
        const auto user = AppModel::ReadUser();
        transfer->Set(user, UserRef(user, user.Quests().GetStateByPrototype(1002)));
    }
    transfer->ClickTransfer();
    player.Await("Harbour");
    player.TakePicture("FutureHome");
    player.TapCaption("mainScene-futureCity");
    player.Await("Slot203/b_810");
    // The screen only proves that the mine is there. Whether it still counts as new is a flag in
    // the context of its slot, which the scene's sector finds by the slot number 203.
    const auto mine = (*MainSceneManager::Scene()->Sector->Sector)[203]->Context->Value();
    EXPECT_FALSE(mine->JustBuilt) << "the player has already seen the new building";
    // The way over the map ends at the base, although the player left from the city of the future.
    // Pressing back below must lead to the base too.
    player.Tap("Buttons/Map");
    player.Tap("Buttons/Home");
    player.Await("Slot3/b_113");
    player.TapCaption("mainScene-futureCity");
    player.Await("Slot203/b_810");
    ScreenPlayer::PressBack();
    player.Await("Slot3/b_113");

    // The city opens at its centre, even if a page covers the base meanwhile.
    ScreenPlayer::Swipe(ScreenPlayer::Scaled({270, 700}), ScreenPlayer::Scaled({270, 300}));
    // The swipe before this has moved the camera away from the centre. Without it, the check of
    // the position at the end could pass even if nothing centred the view.
    player.Tap("Buttons/More");
    player.Await("FeaturesAgregatorForm/Window/Content/Features/0");
    player.TapCaption("mainScene-futureCity");
    player.Await("Slot203/b_810");
    const auto position = MainSceneView::Modules.Sector()->SectorCamera->RotationPoint->Position();
    // This is the horizontal distance from the origin, and the height is left out. A point at x =
    // 0.006 and z = 0.006 is about 0.0085 away and passes, while 0.008 and 0.008 give about 0.0113
    // and fail.
    EXPECT_LT(std::hypot(position.x, position.z), 0.01f);
}

TEST(FutureCityScreensTest, WhoLacksTheLevelIsLedToBattles) {
    // Only the required level differs from the other tests: 50 is more than the player has, while
    // the raid requirement stays at 2.
    ScreenPlayer player({SignInParameter<FutureCitySettings>(
        "fcs",
        R"({"Enabled":1,"RequiredUserLevel":50,"RequiredRaidLocationMaxWonLevel":2,
            "FutureLocationRefreshItemEnabled":1})")});
    player.Enter();
    AppViewModel::ModalPopups()->Open(PopupType::FutureCityRequirementsPopup);
    // The first row offers a way to meet its requirement, and that way must end at the raid
    // locations.
    player.Tap("FutureCityRequirementsPopup/Box/Requirements/0/Go");
    player.Await("RaidLocationsForm");
}

TEST(FutureCityScreensTest, ItsTroopsHaveAQueueOfTheirOwn) {
    ScreenPlayer player({SignInParameter<FutureCitySettings>(
        "fcs",
        R"({"Enabled":1,"RequiredUserLevel":5,"RequiredRaidLocationMaxWonLevel":2,
            "FutureLocationRefreshItemEnabled":1})")});
    // The plasma is given before Enter, so that the player can already pay with it when he reaches
    // the city.
    player.server.Post("give", R"({"FuturePlasma": 900})");
    player.Enter();
    player.Tap("Buttons/More");
    player.TapCaption("mainScene-futureCity");
    player.Tap("FutureCityRequirementsPopup/Box/Answers/Ok");
    player.Tap("FutureCityWelcomePopup/Box/Ok");
    player.Tap("Slot10/Marker");
    player.Tap("BuildingShopForm/Window/Content/Buildings/1");
    player.TakePicture("FutureBarracks");
    // The instant construction skips the waiting time, so the barracks have level 1 without moving
    // the clock.
    player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Instant");
    player.Await("Slot10/b_812/Details/Level/Value", "1");
    // The building leads to its troops, although they have no tab of their own.
    player.Tap("Slot10/b_812");
    player.Tap("BuildingInfoForm/Window/Content/Info/Train");
    // Row 4 is the fifth card of the infantry. The test checks its name here and after opening the
    // shop from the command center, so both ways must lead to the same list.
    player.Await("Infantry/Content/Troops/4/Card/Head/Name", "Phase Trooper");
    player.TakePicture("FutureBarracksOpensShop");
    player.Tap("UnitShopForm/Header/Close");
    player.Tap("Buttons/Troops");
    player.Tap("CommandCenter/Pages/Home/Footer/Train");
    player.Await("Infantry/Content/Troops/4/Card/Head/Name", "Phase Trooper");
    player.Tap("Infantry/Content/Troops/4/Card/Info");
    // The list has a row for each special ability. These troops have two, so wait for the second row.
    player.Await("UnitInfoForm/Window/Content/Abilities/Values/1");
    player.Tap("UnitInfoForm/Header/Back");
    player.Tap("Infantry/Content/Troops/4/Card/Head/Name");
    player.TakePicture("FutureTraining");
    player.Tap("UnitShopForm/Buying/Offer/Most");
    player.Tap("UnitShopForm/Buying/Training/Buttons/Train");
    // This condition also acts: an alert may come up before the training starts, and it is
    // confirmed whenever a check finds it. The wait ends when the first queue shows its progress
    // bar.
    player.Await([&] {
        if (player.Shows("AlertPopup/Box/Answers/First")) player.Tap("AlertPopup/Box/Answers/First");
        return player.Shows("Pages/Queue/Content/Queues/0/First/Bar");
    });
    player.TakePicture("FutureQueue");
    // The whole text is compared, so the queue must have its own title and contain just this
    // order, with none of its ten troops finished.
    EXPECT_TRUE(player.Tells("Pages/Queue/Content/Queues/0", "Future City troops\nPhase Trooper (0/10)\n"));
    player.Tap("UnitShopForm/Header/Close");
    LookClosely(player);
    player.Await("Slot10/b_812/Clicker/Unit");
    player.TakePicture("FutureBarracksTrain");
    // The sign above the barracks leads straight to the queue, without the page of the building.
    player.Tap("Slot10/b_812/Clicker");
    player.Await("Pages/Queue/Content/Queues/0/First/Bar");
    player.TellTime();
    EXPECT_EQ(DifferencesFrom(player.server, 5), std::vector<std::string>());
    // Only these troops can attack infestations.
    player.server.Post("clock", R"({"Advance": "30m"})");
    player.Await([] {
        // The data can't be read at every moment, so the guard is tested before it is used. A type
        // without troops counts as zero, which keeps the wait going until 40 are there.
        const auto user = AppModel::TryReadUser();
        return user && user.Troops().Get()->CountByType.GetValueOrDefault(10001) >= 40;
    });
    player.Tap("UnitShopForm/Header/Close");
    // The finished training also completes a periodic quest. Its popup must be closed before the
    // radar can be reached.
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");
    player.TapCaption("forms-radar-tab-future");
    player.Await("RadarForm/Pages/Future/Content/Raids/List/2");
    player.TakePicture("FutureRaids");
    // The description opens inside the row, so that the other rows stay where they are.
    const auto nextRow = ScreenPlayer::PlaceOf("RadarForm/Pages/Future/Content/Raids/List/1");
    player.Tap("RadarForm/Pages/Future/Content/Raids/List/0/Place/Texts/Name");
    // The place of the next row is measured again only after the description is there. Earlier,
    // both places would be equal just because nothing had opened yet.
    player.Await("RadarForm/Pages/Future/Content/Raids/List/0/Place/Texts/Description");
    player.TakePicture("RaidDescription");
    EXPECT_EQ(ScreenPlayer::PlaceOf("RadarForm/Pages/Future/Content/Raids/List/1"), nextRow);
    player.Tap("RadarForm/Pages/Future/Content/Raids/List/0/Place/Buttons/Attack");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.TakePicture("FutureAttack");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    // As with the training, an alert is confirmed if it appears. The wait ends only when a unit is
    // really on its way, not when the form closes.
    player.Await([&] {
        if (player.Shows("AlertPopup/Box/Answers/First")) player.Tap("AlertPopup/Box/Answers/First");
        return AppModel::ReadUser().Units().Get().Any(UnitIs::MovingForward);
    });
    player.Tap("CommandCenter/Header/Close");  // the report only opens if no screen is open
    // The marches themselves don't matter to this condition. It asks the player's data whether the
    // first level of these raids has been won.
    AwaitUnits(player, [](const auto&) { return AppModel::ReadUser().Raids().FutureMaxWonLevel() == 1; });
    player.Await("BattleResultForm/Window/Content/Battle");
    player.TellTime();
    // The comparison is repeated until it succeeds, unlike the earlier ones, because the server
    // learns about the read report with a delay.
    player.Await([&] { return DifferencesFrom(player.server, 5).empty(); });  // it hears that the report was read
    // An item replaces the raid locations by new ones.
    AppViewModel::Forms()->Close();  // the question about a rating waits until no screen is open
    player.Tap("AppRatePopup/Box/Close");
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Tap("RadarForm/Tabs/Future");
    player.Tap("RadarForm/Pages/Future/Content/Raids/Marches/More");
    player.Tap("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // Rows count from zero, so the new list must have at least five raid locations.
    player.Await("RadarForm/Pages/Future/Content/Raids/List/4");
}

TEST(FutureCityScreensTest, AMarchTellsWhereItsAbilitiesServe) {
    ScreenPlayer player;
    const auto ability = New<SpecialAbilityBattleInfo>();
    ability->SpecialAbilityTypeId = SpecialAbilityTypeId::InfantryOffSuddenAttack;
    ability->AbilityActive = true;
    const auto unit = New<Unit>();
    unit->UnitId = 900;
    unit->OwnerUserId = 1001;
    unit->TargetUserId = 1;
    unit->TargetTypeId = MapObjectTypeId::RaidLocation;
    unit->SpecialAbilities = {ability};
    unit->SetPayload(New<TroopsPayload>());
    Prepare(player, [&](UserGameData& data) {
        // The march starts at the time of the prepared data and lasts five hours, so it is still
        // under way when the popup opens.
        unit->MoveForward(data.NormalizationTime, TimeSpan::FromHours(5));
        data.WorldData->Units.Add(unit);
    });
    player.Enter();

    FutureCityAbilityState::Open(*unit);
    player.Await("FutureCityAbilityPopup/Box/Target");
    // The test sets the kind of target but neither its name nor its coordinates, so the popup has
    // to find both by itself.
    EXPECT_TRUE(player.Tells("FutureCityAbilityPopup/Box/Target", "Raider Camp  121 : 82"));
}

TEST(FutureCityScreensTest, ItsTourShowsWhatItsTroopsCanDo) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    Prepare(player, [](UserGameData& data) {
        // The city is made available directly in the data, so this test needs neither the
        // requirements nor the welcome.
        data.FutureCityData = New<UserFutureCityData>();
        data.FutureCityData->FutureCityAvailable = true;
        const auto step = New<QuestState>();
        step->QuestId = 64;
        step->PrototypeId = FluentQuestId::DestroyMissionFutureInfestation;
        // The first quest is already completed, so its page offers the reward at once and no raid
        // has to be won.
        step->StateId = QuestStateId::Completed;
        data.QuestData->OpenedStates.Add(step);
    });
    player.Enter();

    const auto open = [&](int32_t prototypeId) {
        // A later quest only exists after the reward of the previous one has been claimed, and
        // until then the lookup gives null. The state is looked up again below, because the access
        // used for waiting has ended.
        player.Await([&] { return AppModel::ReadUser().Quests().GetStateByPrototype(prototypeId) != nullptr; });
        const auto user = AppModel::ReadUser();
        const auto quest = user.Quests().GetStateByPrototype(prototypeId);
        AppViewModel::Forms()->Open(New<QuestInfoState>(UserRef(user, quest)));
    };
    open(FluentQuestId::DestroyMissionFutureInfestation);
    player.Tap("QuestInfoForm/Window/Footer/Claim");
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");  // nothing stores plasma yet
    player.AwaitGone("QuestInfoForm");
    open(FluentQuestId::OpenReportWithSpecialAbilities);
    player.TakePicture("FutureLesson");
    player.Tap("QuestInfoForm/Window/Footer/Go");
    // The second row of the own abilities is awaited, so the picture shows the list and not a
    // report that is still loading.
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/Abilities/1");
    player.TakePicture("FutureReport");
    // Opening the report is what completes this quest. Its state is read afresh at each check, so
    // a late change is noticed.
    player.Await([] {
        return AppModel::ReadUser()
                   .Quests()
                   .GetStateByPrototype(FluentQuestId::OpenReportWithSpecialAbilities)
                   ->StateId == QuestStateId::Completed;
    });
}

}
}
