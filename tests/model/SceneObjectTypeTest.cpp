/*
 * Checks the answers that configured types of graphics, buildings and troops give about
 * themselves. Each test reads a small piece of JSON into a single type and asks it directly,
 * without a global configuration or a player. Several cases leave out a list or a field on
 * purpose, to fix what the answer is without it.
 */
#include "model/config/SceneObjectType.h"

#include "base/Exception.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/UnitLimits.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/messages/KeyValuePairMutable.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

template <class T>
Ref<T> Read(const char* json) {
    return FromNames<T>(json);
}

TEST(GraphicsTypeInfo, ShowsTheNearestLevelBelow) {
    // The levels are out of order here, so the search can't rely on the order in the JSON. Level 7
    // shows the entry of level 5, and level 0, which lies below the lowest entry, still shows that
    // of level 1.
    const auto graphics = Read<GraphicsTypeInfo>(
        R"({"LevelDictionary":{"10":{"FrameName":"c"},"1":{"FrameName":"a"},"5":{"FrameName":"b"}}})");
    const std::pair<int32_t, const char*> cases[] = {{0, "a"}, {1, "a"},  {4, "a"}, {5, "b"},
                                                     {7, "b"}, {10, "c"}, {12, "c"}};
    for (const auto& [level, frame] : cases) EXPECT_EQ(graphics->GetLevelInfo(level)->FrameName, frame) << level;
    // Without any levels the result is null.
    EXPECT_FALSE(New<GraphicsTypeInfo>()->GetLevelInfo(1));
}

TEST(BuildingTypeInfo, TellsItsKinds) {
    const auto mine = Read<BuildingTypeInfo>(R"({"GroupId":3,"SlotKind":11})");
    EXPECT_TRUE(mine->IsMine() && mine->IsResource() && mine->IsFunctional());
    // The group and the slot kind must both fit: neither slot kind 11 in group 1 nor group 3
    // without a slot kind makes a mine.
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"GroupId":1,"SlotKind":11})")->IsMine());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"GroupId":3})")->IsMine());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"GroupId":7,"DefensiveKind":6})")->IsDecor());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"DefensiveKind":6})")->IsDefensiveDecor());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"DefensiveKind":3,"SlotKind":21})")->IsDefensiveDecor());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"SlotKind":100})")->IsFutureBuilding());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"SlotKind":21})")->IsFutureBuilding());
}

TEST(BuildingLevelInfo, ReadsPairs) {
    // The 3 is the key in the dictionary. The inner Key is the type of the bonus, where 1 stands
    // for Special.
    const auto level = Read<BuildingLevelInfo>(R"({"ConsumptionBonusPercentsWithType":{"3":{"Key":1,"Value":20}}})");
    EXPECT_EQ(level->ConsumptionBonusPercentsWithType[3]->Key, BonusTypeId::Special);
    EXPECT_EQ(level->ConsumptionBonusPercentsWithType[3]->Value, 20);
}

TEST(TroopsTypeInfo, KnowsFutureTroopsByTheirGroup) {
    EXPECT_TRUE(Read<TroopsTypeInfo>(R"({"GroupId":33})")->IsFutureTroop());
    EXPECT_FALSE(Read<TroopsTypeInfo>(R"({"GroupId":34})")->IsFutureTroop());
    // Support parameters make a strategy by being there, even if they are empty.
    EXPECT_TRUE(Read<TroopsTypeInfo>(R"({"SupportParameters":{}})")->IsStrategy());
}

TEST(BattleParameters, ComparesDefences) {
    const auto battle =
        Read<BattleParameters>(R"({"Defence":[{"TroopsGroupId":0,"Defence":-3},{"TroopsGroupId":2,"Defence":-1}]})");
    // The top defence doesn't fall below 0, although -1 is the highest in the list. The average is
    // taken as it is: -3 and -1 give -2.
    EXPECT_EQ(battle->GetTopDefence(), 0);
    EXPECT_EQ(battle->GetAverageDefence(), -2);
    EXPECT_EQ(battle->GetDefence(TroopsGroupId::Artillery), -1);
    // A group that isn't in the list has the defence 0. Without a list the average is 0 too,
    // instead of a division by zero.
    EXPECT_EQ(battle->GetDefence(TroopsGroupId::Robots), 0);
    EXPECT_EQ(New<BattleParameters>()->GetAverageDefence(), 0);
}

TEST(SupportParameters, AnswersForTheListsItHas) {
    const auto support = Read<SupportParameters>(
        R"({"Capacity":10,"Attack":[{"TroopsTypeId":1,"Bonus":0.5},{"TroopsTypeId":2,"Bonus":1.5}],"Defence":[]})");
    // The capacity is multiplied by the highest bonus and not by the sum of them, so 10 times 1.5
    // gives 15.
    EXPECT_EQ(support->MaxAttack(), 15);
    EXPECT_EQ(support->MaxDefence(), 0);
    EXPECT_EQ(support->GetSupportedGroupsCount(), 2);
    EXPECT_EQ(support->GetAllSupportedGroups().Count(), 2);
    EXPECT_EQ(support->GetSupportedGroup(TroopsKindId::Attacking)[1], TroopsTypeId::InfantryUnit2);
    // This list isn't in the JSON and counts as empty. Asking for All throws, because it doesn't
    // name a single list.
    EXPECT_EQ(support->GetSupportedGroup(TroopsKindId::Recon).Count(), 0);
    EXPECT_THROW(support->GetSupportedGroup(TroopsKindId::All), ArgumentException);
    EXPECT_TRUE(support->Supports(TroopsTypeId::AirUnit1));
    EXPECT_FALSE(Read<SupportParameters>(R"({"Defence":[]})")->Supports(TroopsTypeId::AirUnit1));
}

}
}
