#include "model/config/SceneObjectType.h"

#include "base/Exception.h"
#include "json/JsonMain.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/config/UnitLimits.h"
#include "model/messages/KeyValuePairMutable.h"
#include "model/sector/TroopsTypeId.h"

namespace vantrel {
namespace {

template <class T>
Ref<T> Read(const char* json) {
    return JsonMain::FromJsonStr<T>(String(json));
}

TEST(GraphicsTypeInfo, ShowsTheNearestLevelBelow) {
    const auto graphics = Read<GraphicsTypeInfo>(R"({"li":{"10":{"u":"c"},"1":{"u":"a"},"5":{"u":"b"}}})");
    const std::pair<int32_t, const char*> cases[] = {{0, "a"}, {1, "a"},  {4, "a"}, {5, "b"},
                                                     {7, "b"}, {10, "c"}, {12, "c"}};
    for (const auto& [level, frame] : cases) EXPECT_EQ(graphics->GetLevelInfo(level)->FrameName, frame) << level;
    EXPECT_FALSE(New<GraphicsTypeInfo>()->GetLevelInfo(1));
}

TEST(BuildingTypeInfo, TellsItsKinds) {
    const auto mine = Read<BuildingTypeInfo>(R"({"g":3,"s":11})");
    EXPECT_TRUE(mine->IsMine() && mine->IsResource() && mine->IsFunctional());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"g":1,"s":11})")->IsMine());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"g":3})")->IsMine());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"g":7,"k":6})")->IsDecor());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"k":6})")->IsDefensiveDecor());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"k":3,"s":21})")->IsDefensiveDecor());
    EXPECT_TRUE(Read<BuildingTypeInfo>(R"({"s":100})")->IsFutureBuilding());
    EXPECT_FALSE(Read<BuildingTypeInfo>(R"({"s":21})")->IsFutureBuilding());
}

TEST(BuildingLevelInfo, ReadsPairs) {
    const auto level = Read<BuildingLevelInfo>(R"({"kpb":{"3":{"k":1,"v":20}}})");
    EXPECT_EQ(level->ConsumptionBonusPercentsWithType[3]->Key, BonusTypeId::Special);
    EXPECT_EQ(level->ConsumptionBonusPercentsWithType[3]->Value, 20);
}

TEST(TroopsTypeInfo, KnowsFutureTroopsByTheirGroup) {
    EXPECT_TRUE(Read<TroopsTypeInfo>(R"({"g":33})")->IsFutureTroop());
    EXPECT_FALSE(Read<TroopsTypeInfo>(R"({"g":34})")->IsFutureTroop());
    EXPECT_TRUE(Read<TroopsTypeInfo>(R"({"s":{}})")->IsStrategy());
}

TEST(BattleParameters, ComparesDefences) {
    const auto battle = Read<BattleParameters>(R"({"d":[{"g":0,"d":-3},{"g":2,"d":-1}]})");
    EXPECT_EQ(battle->GetTopDefence(), 0);
    EXPECT_EQ(battle->GetAverageDefence(), -2);
    EXPECT_EQ(battle->GetDefence(TroopsGroupId::Artillery), -1);
    EXPECT_EQ(battle->GetDefence(TroopsGroupId::Robots), 0);
    EXPECT_EQ(New<BattleParameters>()->GetAverageDefence(), 0);
}

TEST(SupportParameters, AnswersForTheListsItHas) {
    const auto support = Read<SupportParameters>(R"({"c":10,"a":[{"t":1,"b":0.5},{"t":2,"b":1.5}],"d":[]})");
    EXPECT_EQ(support->MaxAttack(), 15);
    EXPECT_EQ(support->MaxDefence(), 0);
    EXPECT_EQ(support->GetSupportedGroupsCount(), 2);
    EXPECT_EQ(support->GetAllSupportedGroups().Count(), 2);
    EXPECT_EQ(support->GetSupportedGroup(TroopsKindId::Attacking)[1], TroopsTypeId::InfantryUnit2);
    EXPECT_EQ(support->GetSupportedGroup(TroopsKindId::Recon).Count(), 0);
    EXPECT_THROW(support->GetSupportedGroup(TroopsKindId::All), ArgumentException);
    EXPECT_TRUE(support->Supports(TroopsTypeId::AirUnit1));
    EXPECT_FALSE(Read<SupportParameters>(R"({"d":[]})")->Supports(TroopsTypeId::AirUnit1));
}

}
}
