/*
 * Checks which status the shop gives to a building, a technology or an upgrade, and when that
 * status is worked out again. `Start` builds a tiny configuration and a player from JSON
 * fragments, and `OfType` hands out the live `Buyable` of a type. Tests either read the status at
 * once or change the player first and then ask for an update or a normalization. The `BuyingCheck`
 * passed to `Update` decides how much of the status is looked at, so a narrow check can leave an
 * old status standing.
 */
#include "model/config/BuildingKinds.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserPrize.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

constexpr int32_t Building = 200;
constexpr int32_t Technology = 300;

class BuyingTest : public PlayerFixture {
protected:
    /// Starts a game with one type of building, one technology and an upgrade kit. Level 1 of the building takes an
    /// hour.
    static void Start(const std::string& building, const std::string& state, const std::string& features = "",
                      const std::string& price = R"("Money":100)") {
        // One test may call this for many cases, so the player and the configuration of the
        // previous case are dropped first.
        AppModel::Reset();
        StaticData::SetCurrent(nullptr, {});
        // `building` lands inside `SaleableInfo`, right after `LevelInfos`, so it must be empty or
        // begin with a comma. The two entries in `LevelInfos` make 2 the highest level.
        Configure(
            R"("ConstructionData":{"ExtraWorkerPrices":[]},
               "BlackMarketData":{"Items":[{"Id":400,"PackData":{"Type":100,"ItemCount":1}}]},"SceneObjectTypes":[
            {"Id":200,"GraphicsInfo":{},"BuildingInfo":{"GroupId":0},"SaleableInfo":{"LevelInfos":[{"Price":{)" +
            price + R"(},"ConstructionSeconds":3600},{"Price":{"Money":200},"ConstructionSeconds":3600}])" + building +
            R"(}},
               {"Id":300,"TechnologyInfo":{},
                "SaleableInfo":{"LevelInfos":[{"ConstructionSeconds":7200},{"ConstructionSeconds":7200}]}}])");
        SetFeatures({features.c_str()});
        SignIn(("{\"NormalizationTime\":0,\"Account\":{\"Level\":5,\"Resources\":{\"Money\":1000}}," + state + "}")
                   .c_str());
    }
    // The reference stays bound to an object kept by the model, so a test can hold it and see
    // `Status` change after later updates.
    static const Buyable& OfType(int32_t typeId) {
        auto user = AppModel::EditUser();
        return user.Buying().GetBuyingObject(StaticData::GetObjectType(typeId))->Buyable();
    }
    /// Returns the JSON of the player's buildings. Each item of `constructions` has the members of a
    /// `ConstructionObjInfo`.
    static std::string Buildings(const std::vector<const char*>& constructions) {
        std::string objects;
        // The id is the length of the text so far: 0 for the first building and larger for each
        // one after it, so ids don't repeat.
        for (const char* construction : constructions)
            objects += (objects.empty() ? "" : ",") + std::string(R"({"Id":)") + std::to_string(objects.size()) +
                       R"(,"TypeId":200,"BuildingInfo":{},"GraphicsInfo":{},"ConstructionInfo":{)" + construction +
                       "}}";
        return R"("Sector":{"SectorScene":{"SceneObjects":[)" + objects + "]}}";
    }
};

TEST_F(BuyingTest, TheFirstReasonCounts) {
    const char* const worker = R"("ConstructionData":{"ConstructionWorkersCount":1})";
    // At time 0 this work still has about 9,000,000 ms, or two and a half hours, to go, so it
    // keeps one worker busy.
    const std::string atWork = R"("Level":1,"ConstructionStartTime":1,"ConstructionFinishTime":9000000)";
    // Some rows differ only in the fact under test: with `RequiresAllExistingMaxLevel`, a building
    // at level 1 blocks a second one, and at level 2 it doesn't. Having no free worker is reported
    // as `ObjectsOfSameGroupInProgress`, even when the player has no workers at all.
    const struct {
        const char* Building;
        std::string State;
        BuyableStatus Status;
    } cases[] = {
        {"", worker, BuyableStatus::CanBeBought},
        {R"(,"Limit":0)", worker, BuyableStatus::CannotBeBought},
        {R"(,"Limit":1)", worker + ("," + Buildings({R"("Level":1)"})), BuyableStatus::ObjectsLimitReached},
        {R"(,"Limit":2,"RequiresAllExistingMaxLevel":true)", worker + ("," + Buildings({R"("Level":1)"})),
         BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel},
        {R"(,"Limit":2,"RequiresAllExistingMaxLevel":true)", worker + ("," + Buildings({R"("Level":2)"})),
         BuyableStatus::CanBeBought},
        {R"(,"RequiredObjects":[{"RequiredType":1,"TypeId":300,"Level":1,"Count":1}])", worker,
         BuyableStatus::RequiredObjectsMissing},
        {R"(,"RequiredObjects":[{"RequiredType":1,"TypeId":300,"Level":1,"Count":1}])",
         worker +
             std::string(
                 R"(,"TechnologyCenter":{"ResearchedTechnologies":[
                        {"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]})"),
         BuyableStatus::CanBeBought},
        {"", R"("ConstructionData":{"ConstructionWorkersCount":0})", BuyableStatus::ObjectsOfSameGroupInProgress},
        {"", worker + ("," + Buildings({atWork.c_str()})), BuyableStatus::ObjectsOfSameGroupInProgress},
        // A temporary worker may start the work, even if the worker leaves before its end.
        {"",
         R"("ConstructionData":{"ConstructionWorkersCount":1,"AdditionalWorkersExpireDateTimes":[1]},)" +
             Buildings({atWork.c_str()}),
         BuyableStatus::CanBeBought},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Building + each.State);
        // No feature is passed, so the leaving time of a temporary worker doesn't matter.
        // `AResearcherHiredForAWhileTakesWhatEndsInTime` turns that check on.
        Start(each.Building, each.State);
        EXPECT_EQ(OfType(Building).Status, each.Status);
    }
}

TEST_F(BuyingTest, DebtsCountOnlyAgainstWhatThePriceAsksFor) {
    Start("", R"("ConstructionData":{"ConstructionWorkersCount":1})");
    auto user = AppModel::EditUser();
    const auto& buyable = OfType(Building);
    const auto with = [&](double gold, double money) {
        user.RawGameData()->Account->Resources = New<Resources>(gold, money, 5, 0, 0, 0, 0, 0, 0);
        user.Buying().Update(BuyingCheck::Resources);
        return buyable.Status;
    };
    // The debt of 10 gold doesn't count, because the price asks only for money.
    EXPECT_EQ(with(-10, 100), BuyableStatus::CanBeBought);
    EXPECT_FALSE(buyable.MissingResources);
    EXPECT_EQ(with(0, 90), BuyableStatus::NotEnoughResources);
    // `MissingResources` is the price minus what the player owns: 100 - 90 = 10 money and 0 - 5 =
    // -5 uranium. A negative number therefore means a surplus.
    EXPECT_EQ(buyable.MissingResources->Money, 10);
    EXPECT_EQ(buyable.MissingResources->Uranium, -5);
    EXPECT_FALSE(buyable.IsLocked());
}

TEST_F(BuyingTest, FuturePlasmaIsPaidLikeAnythingElse) {
    Start("", R"("ConstructionData":{"ConstructionWorkersCount":1})", "", R"("Money":100,"FuturePlasma":7)");
    // The 1000 money from `Start` covers the 100, so the missing 7 `FuturePlasma` alone cause the
    // refusal.
    EXPECT_EQ(OfType(Building).Status, BuyableStatus::NotEnoughResources);
}

TEST_F(BuyingTest, WhatReachedItsEndIsLookedAtOnlyInFull) {
    Start("", R"("ConstructionData":{"ConstructionWorkersCount":1},)" + Buildings({R"("Level":2)"}));
    auto user = AppModel::EditUser();
    const auto building = user.RawGameData()->Sector->SectorScene->SceneObjects.First();
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::MaximumLevelReached);
    // The level is lowered in the raw data. `BuyingCheck::Requirements` doesn't look again at a
    // building that has reached its highest level, so the old status stays until
    // `BuyingCheck::All`.
    building->ConstructionInfo->Level = 1;
    user.Buying().Update(BuyingCheck::Requirements);
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::MaximumLevelReached);
    user.Buying().Update(BuyingCheck::All);
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::CanBeBought);
}

TEST_F(BuyingTest, AnUpgradeKitInARewardUnlocksWhatWaitsForIt) {
    // The building needs a pack of type 100. Item 400 of the configuration is such a pack, and the
    // reward below contains one.
    Start(R"(,"RequiredObjects":[{"RequiredType":3,"TypeId":100,"Count":1}])",
          R"("ConstructionData":{"ConstructionWorkersCount":1},"BlackMarketData":{})");
    auto user = AppModel::EditUser();
    const auto& buyable = OfType(Building);
    // Moves the time on by one second and normalizes before reading, so that the status takes
    // account of what the player owns now.
    const auto nextStatus = [&] {
        Normalizer::Normalize(user, user.Normalization().Time().AddSeconds(1));
        return buyable.Status;
    };
    EXPECT_EQ(nextStatus(), BuyableStatus::RequiredObjectsMissing);
    const auto reward = FromNames<UserPrize>(R"({"BlackMarketItems":{"400":1}})");
    const auto undoState = user.Shop().GivePrize(*reward);
    EXPECT_EQ(nextStatus(), BuyableStatus::CanBeBought);
    user.Shop().UndoGivePrize(*undoState, *reward);
    EXPECT_EQ(nextStatus(), BuyableStatus::RequiredObjectsMissing);
}

/// The new research takes two hours, so a temporary researcher must stay at least that long.
TEST_F(BuyingTest, AResearcherHiredForAWhileTakesWhatEndsInTime) {
    const struct {
        int RunningHours;
        std::vector<int> HiredHours;
        BuyableStatus Status;
    } cases[] = {
        {5, {3}, BuyableStatus::CanBeBought},                   // enough time for the new research
        {5, {1}, BuyableStatus::ObjectsOfSameGroupInProgress},  // too little time for the new research
        {1, {1}, BuyableStatus::CanBeBought},                   // enough time for the running research
        {5, {3, 1}, BuyableStatus::CanBeBought},                // One of them has enough time.
        {5, {1, 3}, BuyableStatus::CanBeBought},
    };
    // There is one regular researcher besides the hired ones. If research runs for 5 hours and the
    // hired researcher stays for 1, nobody is left: the regular one is busy, and 1 hour is too
    // short for the new research. If the running research takes 1 hour, it fits the hired
    // researcher exactly, which frees the regular one for the new 2 hours.
    for (const auto& each : cases) {
        const auto ms = [](int hours) { return std::to_string(hours * 3'600'000); };
        std::string leavingTimes;
        for (const int hours : each.HiredHours) leavingTimes += (leavingTimes.empty() ? "" : ",") + ms(hours);
        Start(
            "",
            R"("ConstructionData":{"RegularResearchersCount":1,"AdditionalResearchersExpireDateTimes":[)" +
                leavingTimes +
                R"(]},
                   "TechnologyCenter":{"ResearchedTechnologies":[
                       {"TypeId":301,"TechnologyInfo":{},
                        "ConstructionInfo":{"ConstructionStartTime":1,"ConstructionFinishTime":)" +
                ms(each.RunningHours) + "}}]}",
            "construction_worker_time_validation_enabled");
        EXPECT_EQ(OfType(Technology).Status, each.Status) << each.RunningHours << " " << leavingTimes;
    }
}

TEST_F(BuyingTest, WhatCannotBeBuiltAgainLeavesTheShop) {
    Start(R"(,"Limit":1)", R"("ConstructionData":{"ConstructionWorkersCount":1})");
    const auto isForSale = [] {
        const auto user = AppModel::ReadUser();
        // A missing list for the group counts as not for sale.
        const auto* types = user.Buying().AvailableBuildings().Find(BuildingGroupId::Administrative);
        return types && types->Contains(StaticData::GetObjectType(Building));
    };
    EXPECT_TRUE(isForSale());
    Refresh(
        (R"({"NormalizationTime":0,"Account":{"Level":5,"Resources":{}},
            "ConstructionData":{"ConstructionWorkersCount":1},)" +
         Buildings({R"("Level":1)"}) + "}")
            .c_str());
    EXPECT_FALSE(isForSale()) << "The building was built on another device";

    auto user = AppModel::EditUser();
    const auto building = user.Sector().Buildings().First();
    // Removing the building frees the only place under the limit, and placing it again takes that
    // place. The shop list follows both calls without an explicit update.
    user.Sector().RemoveSceneObject(building);
    EXPECT_TRUE(isForSale());
    user.Sector().PlaceObject(building);
    EXPECT_FALSE(isForSale());
}

}
}
