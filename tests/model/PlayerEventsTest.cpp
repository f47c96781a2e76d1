// Tests events that happen without the player. Each event must happen once, at the right time.

#include "core/Locator.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/UserVipData.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/ResourcesLostNotification.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/settings/MapSettings.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// Times in these tests are hours after one fixed start, so an expected time can be compared
// exactly and doesn't depend on the real clock.
DateTime At(double hours) { return DateTime(2026, 3, 1).AddHours(hours); }

// Makes an object whose construction runs from hour 0 to hour `finish`. `level` is the level it
// has while the work is still running, so a finished upgrade from the default shows level 2.
template <class T>
Ref<T> Building(double finish, int32_t level = 1) {
    const auto built = New<T>();
    built->ConstructionInfo = New<ConstructionObjInfo>();
    built->ConstructionInfo->Level = level;
    built->ConstructionInfo->ConstructionStartTime = At(0);
    built->ConstructionInfo->ConstructionFinishTime = At(finish);
    return built;
}

// Each test puts objects with a known end time into the player's data, moves the time past that
// end with Advance(), and checks what changed. The tests share the configuration and the nearly
// empty player from the constructor, and some replace parts of them.
class PlayerEventsTest : public PlayerFixture {
protected:
    // Must match the item with the VipActivatorData in the configuration below.
    static constexpr int32_t VipItem = 501;

    // The configuration and the features are set before the player signs in. The normalization
    // time is set last, because it belongs to the signed-in player. It makes hour 0 the start for
    // the first Advance().
    PlayerEventsTest() {
        Locator::Initialize();
        // The adjacent raw strings form one text. Item type 9 has three levels, counted from 0, so
        // level 2 is its last.
        Configure(
            R"("AdditionalStorage":1000000,"KnownUsersData":{"UserRobberyLimit":4},
               "HospitalData":{"TroopsResurrectionDaysLimit":2},
               "BlackMarketData":{"Items":[{"Id":501,"VipActivatorData":{}}]},
               "SceneObjectTypes":[{"Id":1,"TroopsInfo":{"LevelInfos":[{}]}},)"
            R"({"Id":9,
                "InventoryItemInfo":{"LevelInfos":[
                    {"DismantlingDustAmount":5},{"DismantlingDustAmount":7},{"DismantlingDustAmount":9}]}}])");
        SetFeatures({"skill_tree_enabled", "generals_enabled", "inventory_settings_enabled", "vip",
                     "troops_levels_enabled", "hospital_moveFreeToPaidOnLossesExpire"});
        SignIn(
            R"({"Account":{"Resources":{"Money":1000}},"ConstructionData":{},"CommonData":{},
                "StatsData":{"MinedResources":{}},"TroopsData":{"Troops":{}},"WorldData":{}})");
        auto user = AppModel::EditUser();
        user.Normalization().SetTime(At(0));
    }
    // Undoes the Initialize() of the constructor, so that the next test starts with its own
    // services.
    ~PlayerEventsTest() override { Locator::Reset(); }

    // Gives direct access to the live data. Tests change it in place to set up a situation, and
    // read the results from the same objects after Advance().
    static UserGameData& Data() { return *AppModel::ReadUser().RawGameData(); }
    // Takes an hour counted from the start, not a step: Advance(1.5) followed by Advance(3) moves
    // the time by 1.5 hours. Normalize() must return the requested time, which shows that it got
    // all the way there.
    static void Advance(double hours) {
        auto user = AppModel::EditUser();
        EXPECT_EQ(Normalizer::Normalize(user, At(hours)), At(hours));
    }
    /// Removes all notifications, and returns the last one of this type. Returns null if there is none.
    template <class T>
    static Ref<T> TakeNotification() {
        // The loop ends when Dequeue() has nothing more to return. Notifications of other types
        // are dropped on the way, so a second call for another type would find nothing from
        // before.
        Ref<T> found;
        auto user = AppModel::EditUser();
        while (const auto notification = user.Notifications().Dequeue())
            if (notification.Is<T>()) found = notification.Cast<T>();
        return found;
    }
};

TEST_F(PlayerEventsTest, ResearchAndItemsAreFinished) {
    auto& data = Data();
    const auto skill = Building<Skill>(1);
    data.SkillData = New<UserSkillData>();
    data.SkillData->Skills = {skill};
    // The first item finishes an upgrade at hour 2. The second is taken apart by hour 1 and has
    // level 0, so it gives the dust of the first level entry, which is 5.
    const auto upgraded = Building<SceneObject>(2), dismantled = Building<SceneObject>(1, 0);
    upgraded->TypeId = dismantled->TypeId = 9;
    upgraded->Id = 1;
    dismantled->Id = 2;
    upgraded->InventoryItemInfo = dismantled->InventoryItemInfo = New<InventoryItemObjInfo>();
    // This bonus could lift the upgrade by more than one level. The item already reaches its last
    // level without it.
    upgraded->ConstructionInfo->ConstructionBonusPowerByEffectTypeId = {
        {static_cast<int32_t>(EffectTypeId::InventoryItemUpgradeBonus), 30}};
    dismantled->ConstructionInfo->IsDestruction = true;
    data.InventoryData = New<UserInventoryData>();
    data.InventoryData->InventoryItemsById = {{1, upgraded}, {2, dismantled}};
    data.InventoryData->SealedItemDataById = Dictionary<int64_t, Ref<SealedInventoryItemData>>::New();
    const auto tier = Building<TroopsTierObjLevelInfo>(3);
    data.TroopsData->TiersLevelInfo = {{4, tier}};

    // Hour 1.5 lies between the events. The skill and the dismantling are done, while the upgrade,
    // due at hour 2, must not have happened yet.
    Advance(1.5);
    EXPECT_EQ(skill->Level(), 2);
    EXPECT_EQ(data.InventoryData->InventoryItemsById.Count(), 1);
    EXPECT_EQ(data.InventoryData->DustAmount, 5);
    EXPECT_EQ(upgraded->Level(), 1);
    // The first pass finishes the upgrade and the tier. The second repeats the checks with nothing
    // left to finish, so an event that ran twice would show up as a higher level.
    for (const double hour : {4.0, 5.0}) {
        Advance(hour);
        EXPECT_EQ(skill->Level(), 2);
        EXPECT_EQ(upgraded->Level(), 2);  // a bonus beyond the last level is lost
        EXPECT_EQ(tier->Level(), 2);
        // The upgrade is dated to the hour when it finished, not to hour 4, when it was noticed.
        EXPECT_EQ(tier->LastUpgradeTime, At(3));
    }
}

TEST_F(PlayerEventsTest, UnitsComeHomeAndMayLeaveAgain) {
    auto& data = Data();
    const auto unit = New<Unit>();
    unit->OwnerUserId = 5;
    unit->TargetUserId = 77;
    const auto payload = New<TroopsPayload>();
    payload->Order = TroopsOrderId::Robbery;
    payload->Troops = New<Troops>(1, 30);
    payload->Resources = Resources::FromUranium(500);
    unit->SetPayload(payload);
    // The unit arrives at hour 1, so it is already at its target when the time moves to 1.5.
    unit->MoveForward(At(0), TimeSpan::FromHours(1));
    data.WorldData->Units = {unit};
    // One robbery is available and the next is due at hour 2. The configured limit is 4.
    data.WorldData->RobberyCounter = 1;
    data.WorldData->NextAvailableRobberyDate = At(2);

    Advance(1.5);
    EXPECT_TRUE(unit->StatePendingArrival);  // only the server knows the result of the arrival
    // The way back starts at hour 1.5 and takes 2 hours, so the unit is home at 3.5. It is still
    // on its way at the next check.
    unit->MoveBack(At(1.5), TimeSpan::FromHours(2));
    Advance(3);
    // The robbery due at hour 2 has been added, and the next one follows 6 hours later, at hour 8.
    EXPECT_EQ(data.WorldData->RobberyCounter, 2);
    EXPECT_EQ(data.WorldData->NextAvailableRobberyDate, At(8));
    // This one jump covers several events: the return at 3.5 and the robberies due at 8 and 14.
    // The counter goes from 2 to 4 and stops at the limit, so no further date is set.
    Advance(30);
    EXPECT_EQ(data.WorldData->Units.Count(), 0);
    // The troops and the loot of the unit are handed over to the player when the unit disappears.
    EXPECT_EQ(data.TroopsData->Troops->Get(1), 30);
    EXPECT_EQ(data.Account->Resources->Uranium, 500);
    EXPECT_EQ(data.WorldData->RobberyCounter, 4);
    EXPECT_FALSE(data.WorldData->NextAvailableRobberyDate);
}

TEST_F(PlayerEventsTest, UnitsBringMoreThanFitsIntoTheStores) {
    auto& data = Data();
    // With the 500 from the unit this makes 1,001,250. The stores take 1,001,000, so 250 are lost.
    data.Account->Resources->Uranium = 1'000'750;
    data.WorldData->Units = {FromNames<Unit>(
        R"({"OwnerUserId":5,"TargetUserId":77,
            "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":30}},"Resources":{"Uranium":500}}})")};
    // The unit comes home at hour 1, after the first Advance() below and before the second.
    data.WorldData->Units[0]->MoveBack(At(0), TimeSpan::FromHours(1));
    Advance(0.5);  // computes how much the stores can hold
    Advance(2);
    EXPECT_EQ(data.Account->Resources->Uranium, 1'001'000);
    // The part that didn't fit is reported to the player, not dropped silently.
    const auto loss = TakeNotification<ResourcesLostNotification>();
    ASSERT_TRUE(loss);
    EXPECT_EQ(loss->Lost->Uranium, 250);
}

TEST_F(PlayerEventsTest, TroopsLeaveTheBunkerWhenItShrinks) {
    SetFeatures({SignInParameter<UnitSettings>("us", R"({"BunkerEnabled":1})")});
    // The bunker's own limit is 1000 power. Each soldier of type 1 has an attack of 10, so 100 of
    // them fit.
    Configure(
        R"("SceneObjectTypes":[
               {"Id":150,"BuildingInfo":{"LevelInfos":[{"IsAllowHideTroops":1,"MaxHideTroopsPower":1000}]}},
               {"Id":1,"TroopsInfo":{"LevelInfos":[{"BattleParameters":{"Attack":10}}]}}])");
    auto& data = Data();
    data.Sector = FromNames<Sector>(
        R"({"SectorScene":{"SceneObjects":[{"Id":1,"TypeId":150,"BuildingInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    // While this effect is active, all 150 soldiers fit, although their power of 1500 is above the
    // building's own limit.
    const auto effect = FromNames<EffectItem>(
        R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":125,"ActiveState":{"Power":100}})");
    // The end is set here because the JSON text can't use At().
    effect->ActiveState->Until = At(1);
    data.EffectData = New<EffectData>();
    data.EffectData->EffectItems = {effect};
    data.WorldData->Units = {FromNames<Unit>(
        R"({"UnitId":-1,"OwnerUserId":5,"TargetUserId":5,"StateInTargetSector":{},
            "TroopsPayload":{"Order":7,"Troops":{"CountByType":{"1":150}}}})")};
    // Looks up the unit again on each call. The unit itself has to stay in the bunker, because the
    // lookup is used without a check.
    const auto countInBunker = [] {
        return AppModel::ReadUser().Units().FindInBunkerUnit()->TroopsPayload->Troops->GetAllTroopsCount();
    };
    Advance(0.5);
    EXPECT_EQ(countInBunker(), 150);
    // This is exactly the end of the effect, so the limit already counts at that moment. Of 1500
    // power 1000 may stay: 100 soldiers remain and 50 leave.
    Advance(1);
    EXPECT_EQ(countInBunker(), 100);
    EXPECT_TRUE(TakeNotification<UnitReturnedFromBunkerNotification>());
}

// Things end one after another, an hour apart: VIP at 1, the general's death at 2, the effect at
// 3, the kits at 4 and the conversion at 5.
TEST_F(PlayerEventsTest, WhatWasForAWhileEnds) {
    auto& data = Data();
    data.VipData = New<UserVipData>();
    data.VipData->ActiveState = New<VipState>();
    data.VipData->ActiveState->EndTime = At(1);
    data.VipData->ActiveState->ActivatorId = VipItem;
    const auto general = New<UserGeneralInfo>();
    general->DeadUntil = At(2);
    data.GeneralsData = New<UserGeneralsData>();
    data.GeneralsData->GeneralCollection = {general};
    const auto effect = New<EffectItem>();
    effect->OwnerUserId = 5;
    effect->ActiveState = New<EffectItemState>();
    effect->ActiveState->Until = At(3);
    data.EffectData = New<EffectData>();
    data.EffectData->EffectItems = {effect};
    // Both kits expire at hour 4 and differ in their type. An expired free kit turns into a paid
    // one, while an expired paid kit is removed.
    const auto free = New<ResurrectionKit>(), paid = New<ResurrectionKit>();
    free->LossesType = LossesType::Free;
    free->ExpirationDate = paid->ExpirationDate = At(4);
    data.HospitalData = New<UserHospitalData>();
    data.HospitalData->ResurrectionKits = {free, paid};
    const auto job = New<ResourcesConversionJob>();
    job->ConversionFinishTime = At(5);
    job->OutResources = Resources::FromBiochips(70);
    data.ResourcesConversionData = New<UserResourcesConversionData>();
    data.ResourcesConversionData->CurrentJobs = {job};

    Advance(0.5);
    // Nothing has ended at 0.5. Without this check, the next one would also pass if the objects
    // had never been active.
    EXPECT_TRUE(data.VipData->ActiveState && general->IsDead() && effect->ActiveState);
    // One jump passes four of the five ends. The conversion still has half an hour to go, so its
    // 70 biochips must not be there yet.
    Advance(4.5);
    EXPECT_FALSE(data.VipData->ActiveState || general->IsDead() || effect->ActiveState);
    EXPECT_TRUE(effect->FinishedState);
    // The notice names the item that had started VIP, which is found by the ActivatorId.
    EXPECT_EQ(TakeNotification<EffectExpiredNotification>()->BlackMarketItem->Id, VipItem);
    // The kit that is left is the former free one. It gets more time as a paid kit, but is gone by
    // hour 200.
    ASSERT_EQ(data.HospitalData->ResurrectionKits.Count(), 1);
    EXPECT_EQ(free->LossesType, LossesType::Paid);
    EXPECT_EQ(data.Account->Resources->Biochips, 0);
    Advance(200);
    EXPECT_EQ(data.HospitalData->ResurrectionKits.Count(), 0);
    EXPECT_EQ(data.Account->Resources->Biochips, 70);
}

/// An effect also gives troops at its very end. An effect without a period gives none.
TEST_F(PlayerEventsTest, AnEffectBringsTroopsAsLongAsItRuns) {
    // Makes an effect that gives 5 soldiers of type 1, first at hour 1 and then once per period,
    // until hour `until`.
    const auto bring = [](TimeSpan period, double until) {
        const auto troops = New<EffectPeriodicActionTroops>();
        troops->ActionTypeId = TroopsActionTypeId::Give;
        troops->Troops = FromNames<Troops>(R"({"CountByType":{"1":5}})");
        const auto info = New<EffectPeriodicActionInfo>();
        info->Period = period;
        info->TroopsAction = troops;
        const auto effect = New<EffectItem>();
        effect->OwnerUserId = 5;
        effect->ActiveState = New<EffectItemState>();
        effect->ActiveState->Until = At(until);
        effect->ActiveState->PeriodicEffectActionState = New<PeriodicEffectActionState>();
        effect->ActiveState->PeriodicEffectActionState->ActionInfo = info;
        effect->ActiveState->PeriodicEffectActionState->NextActionTime = At(1);
        return effect;
    };
    Data().EffectData = New<EffectData>();
    // The first effect gives at hours 1, 2 and 3, the second at 1 and 2, and the third never. That
    // makes 5 gifts of 5 soldiers, 25 in all. Half a period at the end of the second one gives
    // nothing.
    Data().EffectData->EffectItems = {bring(TimeSpan(1, 0, 0), 3), bring(TimeSpan(1, 0, 0), 2.5), bring({}, 3)};
    // A single jump far beyond all the ends must still count each gift that was due on the way.
    Advance(10);
    EXPECT_EQ(Data().TroopsData->Troops->CountByType[1], 25);
}

}
}
