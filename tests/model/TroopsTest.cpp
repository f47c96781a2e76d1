/*
 * Checks the arithmetic of an army, which is a count for each troop type, and then the questions
 * whose answers depend on the static data. The first tests need no configuration. The last one
 * installs its own as the global current data and has to take it away again.
 */
#include "model/army/Troops.h"

#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/config/StaticData.h"
#include "model/player/Resources.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(Troops, KeepsOnlyPositiveCounts) {
    // Adding zero or a negative count of a type that the army lacks leaves no entry behind.
    auto troops = Troops::From(1, 5)->AddTroops(1, 3)->AddTroops(2, 0)->AddTroops(2, -4);
    EXPECT_EQ(troops->ToString(), "[1:8]");
    // The static form returns a new army and leaves its arguments alone: the count is still 8
    // before the next line doubles it to 16.
    EXPECT_EQ(Troops::AddTroops(*troops, *troops)->Get(1), 16);
    troops->AddTroops(*troops);
    EXPECT_EQ(troops->Get(1), 16);
    // Asking for 17 of 16 takes all that there are, and removing from a type that is gone does
    // nothing.
    troops->RemoveTroopsSafe(1, 17);
    troops->RemoveTroopsSafe(1, 1);
    EXPECT_TRUE(troops->IsEmpty());
}

TEST(Troops, RemovesItselfWhole) {
    const auto troops = Troops::From(1, 5)->AddTroops(2, 3);
    // The army is both the source and the target here, so the removal has to cope with its own
    // counts changing as it goes.
    troops->RemoveTroopsSafe(*troops);
    EXPECT_TRUE(troops->IsEmpty());
}

TEST(Troops, ToldToRemoveTooManyThrows) {
    const auto troops = Troops::From(1, 5)->AddTroops(2, 3);
    try {
        troops->RemoveTroops(*Troops::From(1, 5)->AddTroops(2, 7));
        FAIL();
    } catch (const ClientLogicException& e) {
        EXPECT_EQ(e.Code, ErrorCode::Generic_TroopsWrongCount);
        EXPECT_EQ(e.Message(), "Unable to remove more troops than exists (needed 7 of 2 type, found 3)");
    }
    // The removal goes type by type. Type 1 was already taken when type 2 threw, so a caller who
    // needs all or nothing must ask CanRemove first.
    EXPECT_EQ(troops->ToString(), "[2:3]");
}

TEST(Troops, Compares) {
    const auto read = [](const char* json) { return FromNames<Troops>(json); };
    const auto troops = read(R"({"CountByType":{"1":5,"2":3}})");
    // Needing zero of a type that is absent is no obstacle.
    EXPECT_TRUE(troops->CanRemove(*read(R"({"CountByType":{"1":5,"9":0}})")));
    EXPECT_FALSE(troops->CanRemove(*read(R"({"CountByType":{"1":6}})")));
    EXPECT_TRUE(troops->Equals(*read(R"({"CountByType":{"2":3,"1":5}})")));
    EXPECT_FALSE(troops->Equals(*read(R"({"CountByType":{"1":5}})")));
    // The limit lies at a billion: one less is still accepted.
    EXPECT_FALSE(read(R"({"CountByType":{"1":999999999}})")->IsHuge());
    EXPECT_TRUE(read(R"({"CountByType":{"1":1000000000}})")->IsInvalid());
    EXPECT_TRUE(read(R"({"CountByType":{"1":-1}})")->IsInvalid());
    EXPECT_TRUE(read(R"({"CountByType":null})")->IsEmpty());
}

TEST(Troops, Scales) {
    const auto troops = Troops::From(1, 3)->AddTroops(2, 1);
    // 3 * 0.5 = 1.5 becomes 1, and 0.5 becomes 0, which drops type 2.
    EXPECT_EQ(Troops::ScaleTroops(*troops, 0.5)->ToString(), "[1:1]");
    // Rounding goes down and not towards zero: -1.5 becomes -2 and -0.5 becomes -1. Negative
    // counts are kept.
    EXPECT_EQ(Troops::ScaleTroops(*troops, -0.5)->ToString(), "[1:-2][2:-1]");
    // Here the fraction is cut off: -1.5 becomes -1, and -0.5 becomes 0 and is dropped.
    EXPECT_EQ(Troops::ScaleTroopsNoRound(*troops, -0.5)->ToString(), "[1:-1]");
}

TEST(Troops, FollowsTheConfiguration) {
    StaticData::SetCurrent(FromNames<StaticData>(R"({"AllianceData":{},"KnownUsersData":{},
        "TroopsMap":{"ToRegular":{"17":1},"ToGold":{"1":17,"17":17},"ToMutant":{}},"SceneObjectTypes":[
        {"Id":1,"TroopsInfo":{"GroupId":0,"KindId":0,"LevelInfos":[{"ResourcesCapacity":50}]}},
        {"Id":17,"TroopsInfo":{"GroupId":1,"KindId":0,"LevelInfos":[{"ResourcesCapacity":1}]}},
        {"Id":91,"TroopsInfo":{"GroupId":10,"KindId":1,"SupportParameters":{}}}]})"), {});
    const auto troops = Troops::From(1, 10)->AddTroops(17, 2)->AddTroops(91, 1)->AddTroops(5000, 1);
    const Dictionary<int32_t, double> bonuses = {{1, 20.0}};
    // The key of a bonus is a type id: 10 * 50 raised by 20 percent is 600, and type 17 brings the
    // other 2. Type 91 has no levels and 5000 is unknown, so they carry nothing.
    EXPECT_EQ(troops->GetTroopsCapacity(bonuses, ResourceTypeId::Money, nullptr), 602);
    // The amount of the resource multiplies the capacity: (500 + 2) * 2 = 1004.
    EXPECT_EQ(troops->GetTroopsCapacity(nullptr, ResourceTypeId::Money, Resources::FromMoney(2)), 1004);
    EXPECT_EQ(troops->GetTroopsOfKind(TroopsKindId::Attacking)->ToString(), "[1:10][17:2]");
    // Type 17 has GroupId 1 but is counted with GroupId 0, so asking for Infantry2 finds nothing.
    EXPECT_EQ(troops->GetTroopsOfGroup(TroopsGroupId::Infantry)->ToString(), "[1:10][17:2]");
    EXPECT_TRUE(troops->GetTroopsOfGroup(TroopsGroupId::Infantry2)->IsEmpty());
    troops->RemoveStrategyTroops();
    EXPECT_EQ(troops->Get(91), 0);
    EXPECT_FALSE(troops->HasDefence());

    using Types = TroopsTypeIdExtensions;
    EXPECT_EQ(Types::GetGroupId(17), TroopsGroupId::Infantry);
    EXPECT_FALSE(Types::GetGroupId(5000));
    // A type that is in no map, even an unknown one, passes for regular.
    EXPECT_TRUE(Types::IsGold(17) && !Types::IsGold(1) && Types::IsRegular(1) && Types::IsRegular(5000));
    EXPECT_EQ(Types::ToMutant(1), -1);
    EXPECT_EQ(Types::GetTroopsTypesIdsForGroup(TroopsGroupId::Infantry).Count(), 2);
    // The static data are global, and this plain test has no fixture to reset them for the tests
    // that follow.
    StaticData::SetCurrent(nullptr, {});
}

}
}
