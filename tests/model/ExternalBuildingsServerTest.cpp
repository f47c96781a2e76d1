/*
 * Runs the commands for a player's external buildings against a test server and compares the
 * client's state with the server's answer or its stored state. The fixture writes the player's
 * buildings into the server's state, signs in and only then replaces the client's static
 * configuration, so that client and server can disagree on prices and times. Some tests call the
 * wrapper directly, for rules that need a prepared state. Others run commands and check that
 * client and server end up with the same result, or that a refused command leaves no trace.
 */
#include "base/Clone.h"
#include "json/JsonMain.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingCommands.h"
#include "model/economy/ExternalBuildingNotifications.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/MapPos.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/SectorSettings.h"
#include "net/ErrorCode.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

// These numbers are building ids and also positions in the Buildings list, so the buildings in the
// fixture's JSON must stay in this order.
constexpr int32_t ScrewsMine = 0;
constexpr int32_t Stables = 1;

/// The player has three normal slots and one from an item. There is a mine with 7 screws to collect. The stables are in
/// the storage.
class ExternalBuildingsServerTest : public GameServerFixture {
protected:
    // The order matters: signing in loads what the server has stored, so the buildings have to be
    // posted before it.
    ExternalBuildingsServerTest() {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        // The mine stands in slot 4 at position 1,1. Its factory finishes so far in the future
        // that no new screws appear during a test. The stables have no SlotId, which is what being
        // in the storage means.
        player->GameData->ExternalSlotsData = FromNames<ExternalSlotsData>(R"({"NextSlotId":5,
            "Slots":[{"Id":4,"Pos":{"X":1,"Y":1},"KindId":0,"IsAllocating":0}],"AdditionalSlotsCount":1,
            "OccupiedAdditionalSlotsCount":1,
            "BuildingsData":{
                "Screws":50,"NextBuildingId":2,
                "Buildings":[
                    {"Id":0,"SlotId":4,"TypeId":3,"ConstructionInfo":{"Level":1},"IsBroken":0,"IsDeploying":0,
                     "ScrewsFactory":{
                         "ProducedScrews":7,"ConstructionInfo":{"StartTime":1,"FinishTime":9000000000000}}},
                    {"Id":1,"TypeId":7,"ConstructionInfo":{"Level":1},"IsBroken":0,"IsDeploying":0}]}})");
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignIn({SignInParameter<ExternalSlotsSettings>(
            "external_slots_settings",
            R"({"Enabled":1,"SlotUnlockLevels":[1,2,3],
                "BuildingsSettings":{"Enabled":1,"MaxScrewsByCommandCenterLevel":[100,100,100,100,100]}})")});

        // A copy is changed, so the configuration that was current until now stays as it was. The
        // server doesn't get these values.
        const auto configuration = Clone(StaticData::Current());
        // Only the first level of type 3 has a PrizeBonus. A mine of level 2 therefore has nothing
        // to produce.
        configuration->ExternalSlotsData = FromNames<StaticExternalSlotsData>(R"({"BuildingTypes":[
                {"TypeId":3,"UserLevelRequired":1,
                 "LevelInfos":[
                     {"ConstructionMinutes":60,"Price":{"Screws":10,"Resources":{}},
                      "PrizeBonus":{"ConstructionMinutes":60,"CountLimit":9,"Prize":{}}},
                     {"ConstructionMinutes":60,"Price":{"Screws":45,"Resources":{}}}]},
                {"TypeId":7,"UserLevelRequired":1,
                 "LevelInfos":[{"ConstructionMinutes":60,"ReviveMinutes":10,"Price":{"Screws":10,"Resources":{}}}]},
                {"TypeId":5,"UserLevelRequired":1,
                 "LevelInfos":[{"ConstructionMinutes":30,"Price":{"Screws":15,"Resources":{}}}]}]})");
        StaticData::SetCurrent(configuration, {});
        // What can be bought depends on the configuration, so it is checked again after the
        // exchange.
        AppModel::EditUser().Buying().Update(BuyingCheck::All);
    }

    // All positions are in the row of the mine, so At(1) is taken and the others are free.
    static Ref<MapPos> At(int32_t x) { return New<MapPos>(x, 1); }
    // The whole slot data as text, so that a comparison notices a change in any field that is
    // written.
    static String Own() { return JsonMain::ToJsonStr(AppModel::ReadUser().RawGameData()->ExternalSlotsData); }
    static double Screws() { return AppModel::ReadUser().ExternalBuildings().GetScrews(); }
    /// Executes a command. Returns the error code if the server refuses it, or -1.
    template <class TCmd>
    static int32_t Do(const Ref<TCmd>& cmd) {
        // The tests provoke refusals, and the code is checked here instead of being shown to the
        // player.
        cmd->DisableErrorPopup();
        const auto fault = Run(cmd)->Response()->FaultDto;
        return fault ? fault->Code : -1;
    }

    // Members are initialized before the body of the constructor runs, so the clock already stands
    // still at sign-in, although it is declared last.
    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

// The client's configuration has no type that takes 15 minutes, and type 5 would cost 15 screws
// and leave 35. The 40 screws and the 15 minutes thus come from the server's answer.
TEST_F(ExternalBuildingsServerTest, ANewOneHasThePriceAndTheTimeOfTheServer) {
    const auto construct = [](int32_t x) {
        return Do(New<ConstructExternalBuildingCmd>(ExternalBuildingTypeId::TowerWeak, At(x)));
    };
    EXPECT_EQ(construct(1), static_cast<int32_t>(ErrorCode::ExternalSlot_SlotIsTaken));
    EXPECT_EQ(construct(2), -1);
    EXPECT_EQ(Screws(), 40);
    const auto building = AppModel::ReadUser().ExternalBuildings().GetBuilding(ExternalBuildingTypeId::TowerWeak);
    const auto& work = *building->ConstructionInfo;
    EXPECT_EQ(*work.ConstructionFinishTime - *work.ConstructionStartTime, TimeSpan::FromMinutes(15));
    // Position 3 is free, but only one construction can run at a time.
    EXPECT_EQ(construct(3), static_cast<int32_t>(ErrorCode::ExternalBuilding_ConstructionInProgress));
}

TEST_F(ExternalBuildingsServerTest, AFailureTakesTheChangeBack) {
    // One command for each kind of change. They run one after the other on the same state, which
    // works only because each failure restores it completely.
    const std::function<int32_t()> changes[] = {
        [] { return Do(New<ConstructExternalBuildingCmd>(ExternalBuildingTypeId::TowerWeak, At(2))); },
        [] { return Do(New<UpgradeExternalBuildingCmd>(ScrewsMine)); },
        [] { return Do(New<DeployExternalBuildingCmd>(Stables, At(2))); },
        [] { return Do(New<HideExternalBuildingCmd>(ScrewsMine)); },
        [] { return Do(New<CollectPrizesCmd>(ScrewsMine)); },
    };
    // Posted once, this fault answers all the commands below, including the repair at the end.
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    for (const auto& change : changes) {
        const auto before = Own();
        EXPECT_EQ(change(), 5);
        EXPECT_EQ(Own(), before);
    }

    // The building breaks again while the first repair is running.
    const auto mine = AppModel::ReadUser().ExternalBuildings().GetBuildingById(ScrewsMine);
    // A repair uses the same start and finish times as a construction. The command would overwrite
    // the running ones, so taking it back has to restore both times and not just clear them.
    mine->IsBroken = true;
    mine->ConstructionInfo->ConstructionStartTime = AppModel::ServerTime().UtcNow().AddMinutes(-5);
    mine->ConstructionInfo->ConstructionFinishTime = AppModel::ServerTime().UtcNow().AddMinutes(5);
    // Taken after the preparation, so that the broken mine is the state to return to.
    const auto before = Own();
    EXPECT_EQ(Do(New<ReviveExternalBuildingCmd>(ScrewsMine)), 5);
    EXPECT_EQ(Own(), before);
}

TEST_F(ExternalBuildingsServerTest, AFactoryWhoseLevelMakesNothingStandsStill) {
    auto user = AppModel::EditUser();
    const auto mine = user.ExternalBuildings().GetBuildingById(ScrewsMine);
    mine->ConstructionInfo->Level = 2;
    // With the finish time cleared, a production started by UpdateBonuses would show up.
    mine->ScrewsFactory->ConstructionInfo->FinishTime.reset();
    user.ExternalBuildings().UpdateBonuses(*mine);
    EXPECT_FALSE(mine->ScrewsFactory->ConstructionInfo->FinishTime);
}

TEST_F(ExternalBuildingsServerTest, StoredWhileThePlayerIsAwayItKeepsTheTimeLeftThen) {
    auto user = AppModel::EditUser();
    const DateTime then = System::Clock().UtcNow().AddHours(-3);
    // The player's own time now lies three hours behind the clock, as if nothing had been worked
    // out since.
    user.Normalization().SetTime(then);
    const auto mine = user.ExternalBuildings().GetBuildingById(ScrewsMine);
    mine->ConstructionInfo->ConstructionStartTime = then.AddMinutes(-30);
    // By the clock this construction ended two and a half hours ago, but at the player's time it
    // has 30 minutes left. The time left has to be measured from the latter.
    mine->ConstructionInfo->ConstructionFinishTime = then.AddMinutes(30);
    // Putting the building away takes its slot from it, so the id is kept for the second round.
    const auto slotId = mine->SlotId;
    user.ExternalBuildings().HideBuilding(*mine);
    EXPECT_EQ(mine->ConstructionLeftTime, TimeSpan(0, 30, 0));

    // The finish time of a repair isn't stored. It must not replace the finish time of the upgrade.
    mine->SlotId = slotId;
    mine->IsBroken = true;
    mine->ConstructionInfo->ConstructionStartTime = then.AddMinutes(-5);
    mine->ConstructionInfo->ConstructionFinishTime = then.AddMinutes(5);
    user.ExternalBuildings().HideBuilding(*mine);
    // Still the 30 minutes from the first round. The repair had 5 minutes left, and storing those
    // would have lost the time of the upgrade.
    EXPECT_EQ(mine->ConstructionLeftTime, TimeSpan(0, 30, 0));
}

TEST_F(ExternalBuildingsServerTest, ThePlayerIsToldWhatLosesItsPlace) {
    auto user = AppModel::EditUser();
    // Older notifications are removed first, so that the next one read comes from the call below.
    while (user.Notifications().Dequeue()) {}
    auto& slots = user.RawGameData()->ExternalSlotsData->Slots;
    // Together with slot 4 there are now five slots where the player may have four, so one is too
    // many. The new slots are empty, which leaves the mine as the only building that can lose its
    // place.
    for (const int32_t id : {6, 7, 8, 9}) {
        const auto slot = New<ExternalSlot>();
        slot->Id = id;
        slots.Add(slot);
    }
    EXPECT_EQ(user.ExternalBuildings().HideExcessBuildings(user.Notifications().NormalizationTime().AddMinutes(1)), 1);
    const auto told = user.Notifications().Dequeue().Cast<ExternalBuildingInStorageNotification>();
    EXPECT_EQ(told->Building->Id, ScrewsMine);
}

// The mine is being upgraded while the stables, in a slot of their own, wait with 20 minutes left.
// Putting the mine away lets their work start.
TEST_F(ExternalBuildingsServerTest, APausedConstructionGoesOnWhenAnotherOutpostIsPutAway) {
    const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
    const auto now = player->GameData->NormalizationTime;
    auto& outposts = *player->GameData->ExternalSlotsData;
    outposts.Slots.Add(FromNames<ExternalSlot>(R"({"Id":6,"Pos":{"X":2,"Y":1},"KindId":0,"IsAllocating":0})"));
    const auto& buildings = outposts.BuildingsData->Buildings;
    buildings[ScrewsMine]->ConstructionInfo->ConstructionStartTime = now;
    buildings[ScrewsMine]->ConstructionInfo->ConstructionFinishTime = now.AddMinutes(30);
    buildings[Stables]->SlotId = 6;
    buildings[Stables]->ConstructionLeftTime = TimeSpan::FromMinutes(20);
    server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
    // The state was changed only on the server, and this command serves to bring it to the client.
    ASSERT_EQ(Do(New<CollectPrizesCmd>(ScrewsMine)), Done);  // The answer contains the new state.
    bool isTold = false;
    {
        auto user = AppModel::EditUser();
        // The queue is read to its end and may hold other notifications, so one match is enough.
        while (const auto next = user.Notifications().Dequeue())
            isTold |= next.Is<ExternalBuildingPrizeCollectedNotification>();
    }
    EXPECT_TRUE(isTold);

    ASSERT_EQ(Do(New<HideExternalBuildingCmd>(ScrewsMine)), Done);
    const auto finish = [](const UserGameData& data) {
        return data.ExternalSlotsData->BuildingsData->Buildings[Stables]->ConstructionInfo->ConstructionFinishTime;
    };
    // The clock stands still, so the 20 minutes left count from the same moment. The client has to
    // reach this time, and so does the server below.
    EXPECT_EQ(finish(*AppModel::ReadUser().RawGameData()), now.AddMinutes(20));
    EXPECT_EQ(finish(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData), now.AddMinutes(20));
}

TEST_F(ExternalBuildingsServerTest, AllWhoAreOnTheirWayToABuildingComeHomeWhenItIsPutAway) {
    constexpr int32_t Soldier = 1;
    const auto atHome = [](const UserGameData& data) { return data.TroopsData->Troops->Get(Soldier); };
    const auto before = atHome(*AppModel::ReadUser().RawGameData());
    // Two marches of 5 soldiers each, because with a single one it wouldn't show if only the first
    // were called back.
    for (int32_t i = 0; i < 2; ++i) {
        const auto march = New<UnitSendInput>();
        march->OwnerUserId = march->TargetUserId = AppModel::UserId();
        // Slot 4 is the one with the mine, in the player's own sector, which is why owner and
        // target are the same.
        march->TargetExternalSlotId = 4;
        march->TroopsPayload = New<TroopsPayload>();
        march->TroopsPayload->Order = TroopsOrderId::ExternalSlot;
        march->TroopsPayload->Troops = Troops::From(Soldier, 5);
        ASSERT_EQ(Do(New<UnitSendCmd>(march)), Done);
    }
    EXPECT_EQ(atHome(*AppModel::ReadUser().RawGameData()), before - 10);
    EXPECT_EQ(Do(New<HideExternalBuildingCmd>(ScrewsMine)), Done);
    // All 10 are back at once. The clock doesn't move, so they can't be on a march home.
    EXPECT_EQ(atHome(*AppModel::ReadUser().RawGameData()), before);
    EXPECT_EQ(atHome(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData), before);
    // The units themselves must be gone too, or their troops would exist twice, at home and on the
    // way.
    EXPECT_EQ(AppModel::ReadUser().Units().Get().Count(UnitIs::InThisUserSector || UnitIs::Moving), 0);
}

}
}
