/*
 * Checks how the player's base finds its buildings, gives out slots, adds up bonuses and defence,
 * and handles new data and temporary skins. The fixture configures the types and slots, and each
 * test then starts a game with just the objects it needs. The tests of slots and skins change the
 * base step by step, so their later expectations depend on what the earlier steps left behind.
 */
#include "model/config/BuildingKinds.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/FutureCityIds.h"
#include "model/map/LocationNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorNotifications.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "net/ServerTimeManager.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// These are IDs of types and must match the configuration below. The rig is in the same group as
// houses and offices but has no slot kind.
constexpr int32_t House = 1, Tower = 2, Office = 3, Rig = 800;

/// Houses and offices can stand on the slots 1 to 4, and towers on slot 9. The player has the slots 2 and 4.
class SectorWrapperTest : public PlayerFixture {
protected:
    SectorWrapperTest() {
        // The expected numbers further down come from here. A house gives troops of type 7 an
        // attack bonus of 5 on level 1 and 8 on level 2, and a tower gives them 1. The tower
        // defends with the troops of type 7, whose defences are 30 and 50. Layer 1 puts offices in
        // the city of the future.
        Configure(
            R"("SectorSkinTypes":[{"Id":9,"DefenceBonusPoints":50}],
               "SlotData":{"Slots":[
                   {"Id":1,"KindId":1},{"Id":2,"KindId":1},{"Id":3,"KindId":1},{"Id":4,"KindId":1},
                   {"Id":9,"KindId":12}]},
               "SceneObjectTypes":[
                   {"Id":1,"GraphicsInfo":{},
                    "SaleableInfo":{"Limit":2,"LevelInfos":[{"ConstructionSeconds":60},{"ConstructionSeconds":60}]},
                    "BuildingInfo":{
                        "GroupId":0,"SlotKind":1,
                        "LevelInfos":[
                            {"TroopsAttackBonus":{"7":5},"TroopsAttackBonusGlobal":1,
                             "DynamicResourceMiningSpeedBonusPercent":{"Money":10}},
                            {"TroopsAttackBonus":{"7":8},"TroopsDefBonus":{"7":3},"DustBonus":4}]}},
                   {"Id":2,"GraphicsInfo":{},"SaleableInfo":{"LevelInfos":[{}]},
                    "BuildingInfo":{
                        "GroupId":2,"DefensiveKind":2,"SlotKind":12,
                        "LevelInfos":[{"TroopsAttackBonus":{"7":1},"TroopsTypeId":7,"DefenceBonusPoints":200}]}},
                   {"Id":3,"GraphicsInfo":{"Layer":1},"SaleableInfo":{"LevelInfos":[{}]},
                    "BuildingInfo":{"GroupId":0,"SlotKind":1,"LevelInfos":[{}]}},
                   {"Id":7,
                    "TroopsInfo":{
                        "GroupId":0,"KindId":1,
                        "LevelInfos":[{"BattleParameters":{"Defence":[{"Defence":30},{"Defence":50}]}}]}},
                   {"Id":800,"GraphicsInfo":{},"SaleableInfo":{"LevelInfos":[{}]},
                    "BuildingInfo":{"GroupId":0,"LevelInfos":[{}]}}])");
    }
    /// Starts a game with these objects in the base.
    static void Start(const std::string& objects) {
        SignIn(
            (R"({"ConstructionData":{"ConstructionWorkersCount":5},
                "Sector":{"Name":"Reyes","Avatar":"1","Slots":[2,4],"SectorScene":{"SceneObjects":[)" +
             objects + "]}}}")
                .c_str());
    }
    // The text in more follows the level within the construction data, so it has to begin with a
    // comma.
    static std::string Building(int64_t id, int32_t typeId, int32_t level, int32_t slotId, const char* more = "") {
        return "{\"Id\":" + std::to_string(id) + ",\"TypeId\":" + std::to_string(typeId) +
               ",\"BuildingInfo\":{},\"GraphicsInfo\":{\"SlotId\":" + std::to_string(slotId) +
               "},\"ConstructionInfo\":{\"Level\":" + std::to_string(level) + more + "}}";
    }
    // A missing building becomes 0, so that tests can compare IDs without checking for null.
    static int64_t IdOf(const Ref<SceneObject>& building) { return building ? building->Id : 0; }
};

TEST_F(SectorWrapperTest, FindsBuildings) {
    Start(Building(10, House, 0, 1) + "," + Building(11, House, 2, 2) + "," + Building(12, House, 1, 3) + "," +
          Building(13, House, 1, 4) + "," + Building(14, Tower, 1, 9));
    const auto user = AppModel::ReadUser();
    const auto& sector = user.Sector();
    // Both bounds are exclusive. Below level 2, the houses 12 and 13 are equally high and the
    // first one is found. Below level 1 only house 10 is left, and its level 0 isn't above the
    // lower bound.
    EXPECT_EQ(IdOf(sector.GetBuildingWithMaxLevel(House, 0, std::nullopt)), 11);
    EXPECT_EQ(IdOf(sector.GetBuildingWithMaxLevel(House, 0, 2)), 12);
    EXPECT_EQ(IdOf(sector.GetBuildingWithMaxLevel(House, 0, 1)), 0);
    EXPECT_EQ(sector.GetBuildings(House, 3, 1).Count(), 1);
    EXPECT_EQ(sector.GetTowers().Count(), 1);
    EXPECT_EQ(sector.GetGates().Count(), 0);
    EXPECT_TRUE(sector.HasDefensiveBuilding(DefensiveKind::Tower));
    EXPECT_FALSE(sector.HasDefensiveBuilding(DefensiveKind::Wall));
    // One match is enough, and here it is the tower. The shorter span below holds just the office,
    // which isn't built.
    const int32_t wanted[] = {Office, Tower};
    EXPECT_TRUE(sector.HasAnyBuilding(wanted));
    EXPECT_FALSE(sector.HasAnyBuilding(std::span(wanted, 1)));
    EXPECT_EQ(sector.GetRadarLevel(), 0);
}

TEST_F(SectorWrapperTest, WorkWaitsForTheFirstOfItsGroup) {
    Start(Building(10, House, 1, 1, R"(,"ConstructionStartTime":1000,"ConstructionFinishTime":90000)") + "," +
          Building(11, House, 1, 2, R"(,"ConstructionStartTime":1000,"ConstructionFinishTime":60000)") + "," +
          Building(12, Rig, 0, 3, R"(,"ConstructionStartTime":1000,"ConstructionFinishTime":50000)") + "," +
          Building(13, Tower, 0, 9, R"(,"ConstructionStartTime":1000,"ConstructionFinishTime":40000)"));
    // At two seconds, all four works have started and none has finished.
    AppModel::ServerTime().SetUtcNow(DateTime::FromUnixMilliseconds(2000));
    const auto user = AppModel::ReadUser();
    const auto waitsFor = [&](int32_t typeId) {
        return IdOf(user.Sector().GetBuildingOfSameGroupInProgress(*StaticData::GetObjectType(typeId)));
    };
    // House 11 ends at 60000 and house 10 at 90000, so 11 is the first. The rig ends even earlier,
    // at 50000, and has the same group number, but houses don't wait for it.
    EXPECT_EQ(waitsFor(House), 11);
    EXPECT_EQ(waitsFor(Office), 0);  // Offices are in the city of the future.
    // The tower and the rig are being built themselves, yet nothing is reported for either type.
    EXPECT_EQ(waitsFor(Tower), 0);
    EXPECT_EQ(waitsFor(Rig), 0);
}

TEST_F(SectorWrapperTest, BuildingsTakeSlots) {
    Start(Building(10, House, 1, 2));
    auto user = AppModel::EditUser();
    auto& sector = user.Sector();
    const auto slots = [&] {
        // The first number is the lowest free slot that the player has, the second the slot where
        // a house would go, and the third counts the empty slots of this kind. The last two
        // include slots that the player doesn't have. With the house on slot 2, slot 4 is free,
        // slot 1 is the target, and 1, 3 and 4 are empty.
        return std::tuple(sector.GetFreeSlotId(SlotKindId::Standard), sector.GetTargetSlot(House).value_or(0),
                          sector.GetEmptySlotsCountByKindId(SlotKindId::Standard));
    };
    EXPECT_EQ(slots(), std::tuple(4, 1, 3));
    const auto house = sector.GetBuildingOnSlot(2);
    sector.ReplaceSceneObject(house, 4);
    EXPECT_TRUE(sector.SlotIsEmpty(2));
    EXPECT_EQ(sector.GetBuildingOnSlot(4), house);
    // Slot 2 is named twice, which must work like naming it once. The player is left with slot 4,
    // where the house now stands, so there is no free slot and the result is -1. The slots 1, 2
    // and 3 are still counted as empty.
    sector.RemoveSlots({2, 2});
    EXPECT_EQ(slots(), std::tuple(-1, 1, 3));
    sector.AddSlots({3});
    EXPECT_EQ(slots(), std::tuple(3, 1, 3));
    sector.RemoveSceneObject(house);
    // Slots 3 and 4 are now both free for the player, and the lower one is returned.
    EXPECT_EQ(slots(), std::tuple(3, 1, 4));
}

TEST_F(SectorWrapperTest, BonusesFollowTheLevels) {
    Start(Building(10, House, 1, 1) + "," + Building(11, House, 2, 2) + "," + Building(12, House, 0, 3) + "," +
          Building(13, House, 9, 4) + "," + Building(14, Tower, 1, 9));
    const auto user = AppModel::ReadUser();
    const auto& sector = user.Sector();
    // The sum is 5 + 8 from the houses on levels 1 and 2, and 1 from the tower. A level's bonus
    // replaces that of the level before, so house 11 gives 8 and not 13. The house on level 0 adds
    // nothing, and neither does the one on level 9, which isn't configured.
    EXPECT_EQ(sector.GetTroopsAttackBonus(7), 14);
    EXPECT_EQ(sector.GetTroopsAttackBonus(8), 0);
    EXPECT_EQ(sector.GetTroopsDefenceBonus(7), 3);
    EXPECT_EQ(sector.GetTroopsAttackBonusGlobal(), 1);
    EXPECT_EQ(sector.GetDustBonus(), 4);
    const auto mine = New<LocationNote>();
    mine->MineInfo = New<LocationNoteMineData>();
    mine->MineInfo->ResourceTypeId = ResourceTypeId::Money;
    mine->MineInfo->Resources = 100;
    // The 10 percent for money come from the house on level 1.
    EXPECT_EQ(sector.GetBuildingsSpeedBonusPercents(*mine), 10);
    // Without an amount of resources the mine gets no bonus, even though its kind is still known.
    mine->MineInfo->Resources.reset();
    EXPECT_EQ(sector.GetBuildingsSpeedBonusPercents(*mine), 0);
}

TEST_F(SectorWrapperTest, TowersAndTheSkinDefend) {
    Start(Building(10, Tower, 1, 9) + "," + Building(11, Tower, 1, 9) + "," + Building(12, Tower, 0, 9) + "," +
          Building(13, House, 1, 1));
    const auto user = AppModel::EditUser();
    const auto& sector = user.Sector();
    // This leaves tower 10 as the only one that defends, since tower 12 is still on level 0.
    sector.GetBuilding(11)->BuildingInfo->Broken = true;
    const auto defence = [&](std::optional<SlotKindId> kind, SceneLayer layer) {
        return std::pair(sector.GetSectorDefence(kind, layer), sector.GetTotalDefencePointBonus(kind, layer));
    };
    // The defence 40 is the average of 30 and 50, and the 200 points of the tower count as 2.0.
    EXPECT_EQ(defence(std::nullopt, SceneLayer::All), std::pair(40, 2.0));
    // The skin data must exist before a skin can be chosen in it.
    user.Sector().SetSkinData(UserCitySkinData::BuildNew());
    sector.SkinData()->CurrentSkinTypeId = 9;
    // The 50 points of the skin add 0.5 here. In the next check, which asks for a single slot
    // kind, the skin doesn't count and the bonus is 2.0 again.
    EXPECT_EQ(defence(std::nullopt, SceneLayer::Default), std::pair(40, 2.5));
    EXPECT_EQ(defence(SlotKindId::Turrets, SceneLayer::All), std::pair(40, 2.0));
    EXPECT_EQ(defence(SlotKindId::Standard, SceneLayer::All), std::pair(0, 0.0));
    EXPECT_EQ(defence(std::nullopt, SceneLayer::Future), std::pair(0, 0.0));
}

TEST_F(SectorWrapperTest, APlayerWhoIsRenamedHearsOfIt) {
    Start("");
    const auto refresh = [](const char* sector) { Refresh((std::string(R"({"Sector":)") + sector + "}").c_str()); };
    const auto next = [] { return AppModel::EditUser().Notifications().Dequeue(); };
    Watch("info", AppModel::ReadUser().Sector().OnUserInfoChanged);
    // The name and the avatar are the same as before, so nothing is raised. Slot 77 isn't taken
    // over from the refreshed data either.
    refresh(R"({"Name":"Reyes","Avatar":"1","Slots":[77],"SectorScene":{}})");
    EXPECT_THAT(Raised(), IsEmpty());
    EXPECT_FALSE(AppModel::ReadUser().Sector().SlotIsBought(77));
    // A new country raises the event, but the player gets no notification about it.
    refresh(R"({"Name":"Reyes","Avatar":"1","CountryCode":"DE","SectorScene":{}})");
    EXPECT_THAT(Raised(), ElementsAre("info"));
    EXPECT_FALSE(next());
    refresh(R"({"Name":"Lopez","Avatar":"2","CountryCode":"DE","SectorScene":{}})");
    // Two changes in one refresh raise the event once, but each has its own notification, and the
    // name comes first.
    EXPECT_THAT(Raised(), ElementsAre("info"));
    EXPECT_TRUE(dynamic_cast<NickChangedNotification*>(next().Get()));
    EXPECT_TRUE(dynamic_cast<AvatarChangedNotification*>(next().Get()));
    EXPECT_FALSE(next());
}

TEST_F(SectorWrapperTest, TemporarySkinsComeInBoxes) {
    Start("");
    auto user = AppModel::EditUser();
    auto& sector = user.Sector();
    // The template and the type have different IDs, so the checks show which one a method expects:
    // boxes are removed by the template 5, while active skins are found by the type 50.
    const auto skin =
        FromNames<TemporarySkin>(R"({"SkinTemplateId":5,"SkinTypeId":50,"SkinEffectInfo":{"TimeSeconds":3600}})");
    // There is no list of boxes before the first skin is added. After the last box is removed, the
    // list stays but is empty.
    EXPECT_FALSE(sector.GetTemporarySkinBoxes());
    sector.AddTemporarySkin(skin, 2);
    EXPECT_EQ(sector.GetTemporarySkinBoxes().First()->Count, 2);
    sector.RemoveTemporarySkin(5, 2);
    EXPECT_EQ(sector.GetTemporarySkinBoxes().Count(), 0);
    // Adding and removing boxes doesn't put on a skin, so the type is still -1.
    EXPECT_EQ(sector.SkinData()->CurrentSkinTypeId, -1);

    // When a temporary skin ends, the previous skin returns, unless the player has selected another one meanwhile.
    for (const auto& [worn, shown, last] : {std::tuple(-1, 50, 3), std::tuple(7, 7, 7)}) {
        // Each round sets up the skins again, because the round before ended with the temporary
        // skin switched off. With -1, the temporary skin 50 is shown and then the previous skin 3.
        // Skin 7 is shown both before and after the end.
        sector.SkinData()->CurrentSkinTypeId = worn;
        sector.TempSkinData()->CurrentActiveSkin = skin;
        sector.TempSkinData()->PreviousActiveOrdinarySkinId = 3;
        EXPECT_TRUE(sector.HasActiveSkin() && sector.HasActiveSkin(50) && !sector.HasActiveSkin(5));
        EXPECT_EQ(sector.GetSkinTypeId(), shown);
        const auto activated = sector.TempSkinData()->LastActivationTime;
        // The skin lasts 3600 seconds. It is still active one second before the hour is over and
        // ends exactly on the hour.
        sector.TryDeactivateTempSkin(activated + TimeSpan(0, 59, 59));
        EXPECT_TRUE(sector.HasActiveSkin());
        sector.TryDeactivateTempSkin(activated + TimeSpan(1, 0, 0));
        EXPECT_FALSE(sector.HasActiveSkin());
        EXPECT_EQ(sector.GetSkinTypeId(), last);
    }
}

}
}
