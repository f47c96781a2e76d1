#include "model/config/BuildingKinds.h"
#include "model/config/SceneObjectType.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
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
    /// One building and one technology. The building's first level costs 100 money and takes an hour.
    static void Start(const std::string& building, const std::string& state, const std::string& features = "",
                      const std::string& price = R"("m":100)") {
        AppModel::Reset();
        StaticData::SetCurrent(nullptr, {});
        Configure(R"("ihs":[1],"ipp":[10],"sc":{"p":[]},"sot":[
            {"i":200,"gi":{},"bi":{"g":0},"si":{"lc":[{"p":{)" +
                  price + R"(},"c":3600},{"p":{"m":200},"c":3600}])" + building +
                  R"(}},{"i":300,"ci":{},"si":{"lc":[{"c":7200},{"c":7200}]}}])");
        SetFeatures({features.c_str()});
        SignIn(("{\"t\":0,\"a\":{\"l\":5,\"r\":{\"m\":1000}}," + state + "}").c_str());
    }
    static const Buyable& OfType(int32_t typeId) {
        auto user = AppModel::EditUserOrUseCurrent();
        return user.Buying().GetBuyingObject(StaticData::GetObjectType(typeId))->Buyable();
    }
    /// The player's buildings, each with its level and what else it has.
    static std::string Buildings(const std::vector<const char*>& constructions) {
        std::string objects;
        for (const char* construction : constructions)
            objects += (objects.empty() ? "" : ",") + std::string(R"({"i":)") + std::to_string(objects.size()) +
                       R"(,"t":200,"bi":{},"gi":{},"c":{)" + construction + "}}";
        return R"("sd":{"s":{"o":[)" + objects + "]}}";
    }
};

TEST_F(BuyingTest, TheFirstReasonCounts) {
    const char* const worker = R"("ad":{"w":1})";
    const std::string atWork = R"("l":1,"s":1,"f":9000000)";
    const struct {
        const char* Building;
        std::string State;
        BuyableStatus Status;
    } cases[] = {
        {"", worker, BuyableStatus::CanBeBought},
        {R"(,"l":0)", worker, BuyableStatus::CannotBeBought},
        {R"(,"l":1)", worker + ("," + Buildings({R"("l":1)"})), BuyableStatus::ObjectsLimitReached},
        {R"(,"l":2,"m":true)", worker + ("," + Buildings({R"("l":1)"})),
         BuyableStatus::ExistingObjectsOfSameTypeShouldHaveMaxLevel},
        {R"(,"l":2,"m":true)", worker + ("," + Buildings({R"("l":2)"})), BuyableStatus::CanBeBought},
        {R"(,"ro":[{"r":1,"t":300,"l":1,"c":1}])", worker, BuyableStatus::RequiredObjectsMissing},
        {R"(,"ro":[{"r":1,"t":300,"l":1,"c":1}])",
         worker + std::string(R"(,"hd":{"tl":[{"t":300,"tci":{},"c":{"l":1}}]})"), BuyableStatus::CanBeBought},
        {"", R"("ad":{"w":0})", BuyableStatus::ObjectsOfSameGroupInProgress},
        {"", worker + ("," + Buildings({atWork.c_str()})), BuyableStatus::ObjectsOfSameGroupInProgress},
        // One hired for a while will do, whenever he leaves.
        {"", R"("ad":{"w":1,"aw":[1]},)" + Buildings({atWork.c_str()}), BuyableStatus::CanBeBought},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Building + each.State);
        Start(each.Building, each.State);
        EXPECT_EQ(OfType(Building).Status, each.Status);
    }
}

TEST_F(BuyingTest, DebtsCountOnlyAgainstWhatThePriceAsksFor) {
    Start("", R"("ad":{"w":1})");
    auto user = AppModel::EditUser();
    const auto& buyable = OfType(Building);
    const auto with = [&](double gold, double money) {
        user.RawGameData()->Account->Resources = New<Resources>(gold, money, 5, 0, 0, 0, 0, 0, 0);
        user.Buying().Update(false, false);
        return buyable.Status;
    };
    EXPECT_EQ(with(-10, 100), BuyableStatus::CanBeBought);
    EXPECT_FALSE(buyable.MissingResources);
    EXPECT_EQ(with(0, 90), BuyableStatus::NotEnoughResources);
    EXPECT_EQ(buyable.MissingResources->Money, 10);
    EXPECT_EQ(buyable.MissingResources->Uranium, -5);
    EXPECT_FALSE(buyable.IsLocked());
}

TEST_F(BuyingTest, FuturePlasmaIsPaidLikeAnythingElse) {
    Start("", R"("ad":{"w":1})", "", R"("m":100,"fp":7)");
    EXPECT_EQ(OfType(Building).Status, BuyableStatus::NotEnoughResources);
}

TEST_F(BuyingTest, WhatReachedItsEndIsLookedAtOnlyInFull) {
    Start("", R"("ad":{"w":1},)" + Buildings({R"("l":2)"}));
    auto user = AppModel::EditUser();
    const auto building = user.RawGameData()->Sector->SectorScene->SceneObjects.First();
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::MaximumLevelReached);
    building->ConstructionInfo->Level = 1;
    user.Buying().Update(true, false);
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::MaximumLevelReached);
    user.Buying().Update(true, true);
    EXPECT_EQ(building->Buyable().Status, BuyableStatus::CanBeBought);
}

/// A new research takes two hours from now.
TEST_F(BuyingTest, AResearcherHiredForAWhileTakesWhatEndsInTime) {
    const struct {
        int RunningHours;
        int HiredHours;
        BuyableStatus Status;
    } cases[] = {
        {5, 3, BuyableStatus::CanBeBought},                   // the new one ends in time
        {5, 1, BuyableStatus::ObjectsOfSameGroupInProgress},  // it doesn't
        {1, 1, BuyableStatus::CanBeBought},                   // the running one does
    };
    for (const auto& each : cases) {
        const auto ms = [](int hours) { return std::to_string(hours * 3'600'000); };
        Start("",
              R"("ad":{"rr":1,"ar":[)" + ms(each.HiredHours) + R"(]},"hd":{"tl":[{"t":301,"tci":{},"c":{"s":1,"f":)" +
                  ms(each.RunningHours) + "}}]}",
              "construction_worker_time_validation_enabled");
        EXPECT_EQ(OfType(Technology).Status, each.Status) << each.RunningHours << " " << each.HiredHours;
    }
}

TEST_F(BuyingTest, WhatCannotBeBuiltAgainLeavesTheShop) {
    Start(R"(,"l":1)", R"("ad":{"w":1})");
    const auto isForSale = [] {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto* types = user.Buying().AvailableBuildings().Find(BuildingGroupId::Administrative);
        return types && types->Contains(StaticData::GetObjectType(Building));
    };
    EXPECT_TRUE(isForSale());
    Refresh((R"({"t":0,"a":{"l":5,"r":{}},"ad":{"w":1},)" + Buildings({R"("l":1)"}) + "}").c_str());
    EXPECT_FALSE(isForSale()) << "built on another device";

    auto user = AppModel::EditUser();
    const auto building = user.Sector().Buildings().First();
    user.Sector().RemoveSceneObject(building);
    EXPECT_TRUE(isForSale());
    user.Sector().PlaceObject(building);
    EXPECT_FALSE(isForSale());
}

}
}
