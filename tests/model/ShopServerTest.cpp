#include "base/Clone.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TroopsGroupId.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/DefenceUpgradeCommands.h"
#include "model/economy/ExtensionCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/StartResourceConversionJobCmd.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/TroopsCommands.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/TroopsTypeId.h"
#include "model/sector/UserTroopsData.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

constexpr int64_t ResearchCenter = 104;
constexpr int64_t Barracks = 102;
constexpr int64_t Wall = 127;
constexpr int32_t TenMinutes = 303;  // less, by an item
constexpr int32_t TitaniteToBiochips = 1;
constexpr int32_t Done = -1;

/// Both builders and the researcher are free.
class ShopServerTest : public GameServerFixture {
protected:
    ShopServerTest() {
        server.Post("clock", R"({"Advance": "1h"})");
        SignIn();
    }

    /// What the player has: resources, then what is built and researched, with its level and when it is finished.
    static String Describe(const UserGameData& data) {
        auto parts = List<String>::New();
        parts.Add(Resources::Round(*data.Account->Resources)->ToString());
        parts.Add(Format("{0} builders, {1} slots, a side of {2}", data.ConstructionData->ConstructionWorkersCount,
                         data.Sector->Slots.Count(), data.Sector->SectorScene->SizeX));
        const auto add = [&](const List<Ref<SceneObject>>& objects) {
            for (const auto& object : objects)
                parts.Add(Format("{0}: {1} at {2} until {3}", object->Id, object->TypeId, object->Level(),
                                 ConstructionObjInfo::FinishTimeOf(*object)));
        };
        parts.Add(
            Format("{0} soldiers", data.TroopsData->Troops->Get(static_cast<int32_t>(TroopsTypeId::InfantryUnit1))));
        for (const auto& order : data.TroopsData->TroopsFactory->Orders)
            parts.Add(Format("Order {0}: {1} until {2}", order->Id, order->PendingCount,
                             ConstructionObjInfo::FinishTimeOf(*order)));
        add(data.Sector->SectorScene->SceneObjects);
        add(data.TechnologyCenter->ReasearchedTechnologies);
        return String::Join("\n", parts);
    }
    static String Own() { return Describe(*AppModel::ReadUser().RawGameData()); }
    String OnServer() const { return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData); }

    /// Gives the code it is refused with, or `Done`.
    template <class TCmd>
    static int32_t Do(const Ref<TCmd>& cmd) {
        cmd->DisableErrorPopup();
        const auto fault = Run(cmd)->Response()->FaultDto;
        return fault ? fault->Code : Done;
    }
    template <class T>
    static UserRef<T> Refer(const Ref<T>& object) {
        return {AppModel::ReadUser(), object};
    }
    static Ref<TroopsOrder> Order() { return AppModel::ReadUser().Troops().Factory().Orders().First(); }
    static int32_t Build(int32_t typeId, int32_t slotId, bool instantly = false) {
        return Do(
            New<BuyBuildingCmd>(StaticData::GetObjectType(typeId), slotId, instantly, false, SceneLayer::Default));
    }
    static int32_t Upgrade(int64_t id, bool instantly = false) {
        const auto building = AppModel::ReadUser().Sector().GetBuilding(id);
        return Do(New<UpgradeBuildingCmd>(Refer(building), instantly));
    }
    /// One that the player has, or a new one.
    static int32_t Research(TechnologyTypeId typeId, bool instantly = false) {
        const auto type = StaticData::GetObjectType(static_cast<int32_t>(typeId));
        const auto isIt = [&](const auto& technology) { return technology->TypeId == type->Id; };
        auto technology = AppModel::ReadUser().Technologies().Get().FirstOrDefault(isIt);
        if (!technology) technology = AppModel::ReadUser().Buying().GetBuyingObject(type);
        return Do(New<BuyTechnologyCmd>(Refer(technology), instantly));
    }
    static int32_t Train(int64_t count, bool instantly) {
        const auto type = StaticData::GetObjectType(static_cast<int32_t>(TroopsTypeId::InfantryUnit1));
        return Do(New<BuyTroopsCmd>(SceneObjectFactory::MakeBuyingTroops(type, count, {}), instantly));
    }
    static std::vector<std::function<int32_t()>> Purchases() {
        return {
            [] { return Build(BuildingTypeId::BuildingIdSenate, 10); },
            [] { return Upgrade(Barracks); },
            [] { return Upgrade(ResearchCenter, true); },
            [] { return Build(BuildingTypeId::BuildingIdWallLevel1, 51); },
            [] { return Research(TechnologyTypeId::CyberDog); },
            [] { return Research(TechnologyTypeId::TitaniumProduction, true); },
            [] { return Train(5, false); },
            [] { return Train(5, true); },
            [] { return Do(New<StartResourceConversionJobCmd>(TitaniteToBiochips, 3)); },
            [] { return Do(New<BuyConstructionWorkerCmd>()); },
            [] { return Do(New<BuySectorExtensionCmd>(StaticData::Current()->Extensions[0])); },
            [] { return Do(New<BuySlotExtensionCmd>(StaticData::Current()->SectorSlotExtensions[0])); },
        };
    }

    const TestFolder folder;
    const Ref<SteppedClock> clock = New<SteppedClock>();  // the server's stands still too
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(ShopServerTest, WhatIsBoughtIsAsOnTheServer) {
    for (const auto& purchase : Purchases()) {
        const auto before = Own();
        EXPECT_EQ(purchase(), Done);
        EXPECT_NE(Own(), before);
        EXPECT_EQ(Own(), OnServer());
    }
}

TEST_F(ShopServerTest, AFailureTakesThePurchaseBack) {
    const auto before = Own();
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    for (const auto& purchase : Purchases()) {
        EXPECT_EQ(purchase(), 5);
        EXPECT_EQ(Own(), before);
    }
}

TEST_F(ShopServerTest, ARefusedSecondRepairLeavesTheFirstOne) {
    const auto wall = AppModel::ReadUser().Sector().GetBuilding(Wall);
    wall->BuildingInfo->Broken = true;
    wall->ConstructionInfo->ConstructionStartTime = clock->UtcNow();
    wall->ConstructionInfo->ConstructionFinishTime = clock->UtcNow().AddMinutes(2);
    const auto before = Own();
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    clock->Advance(TimeSpan(0, 1, 0));
    EXPECT_EQ(Do(New<RepairBuildingCmd>(Refer(wall))), 5);
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(Do(New<RepairBuildingsCmd>(List<int64_t>{Wall})), 5);
    EXPECT_EQ(Own(), before);
}

TEST_F(ShopServerTest, WhatIsCancelledInTimeIsGoneAndMostlyPaidBack) {
    const auto cancel = [](const Ref<SceneObject>& object) { return Do(New<CancelBuyCmd>(Refer(object))); };
    const auto buildings = [] { return AppModel::ReadUser().Sector().Buildings(); };
    const int32_t count = buildings().Count();
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdSenate, 10), Done);
    server.Post("faults", R"([{"Method": "CancelBuy", "Code": 5}])");
    const auto before = Own();
    EXPECT_EQ(cancel(buildings().Last()), 5);
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(cancel(buildings().Last()), Done);
    EXPECT_EQ(buildings().Count(), count);
    EXPECT_EQ(Own(), OnServer());

    EXPECT_EQ(Upgrade(Barracks), Done);
    server.Post("clock", R"({"Advance": "61s"})");
    clock->Advance(TimeSpan(0, 0, 61));
    EXPECT_EQ(cancel(buildings()[1]), static_cast<int32_t>(ErrorCode::Cancel_CancellationPeriodIsOver));
}

TEST_F(ShopServerTest, WhatIsBoostedIsAsOnTheServer) {
    const auto building = AppModel::ReadUser().Sector().GetBuilding(ResearchCenter);  // takes 27 minutes
    EXPECT_EQ(Upgrade(ResearchCenter), Done);
    EXPECT_EQ(Research(TechnologyTypeId::CyberDog), Done);
    EXPECT_EQ(Train(90, false), Done);
    const auto technology = AppModel::ReadUser().Technologies().Get()[1];
    const std::function<int32_t()> boosts[] = {
        [&] { return Do(New<BuyBuildingBoostCmd>(Refer(building), BoostItems{TenMinutes})); },
        [&] { return Do(New<BuyBuildingBoostCmd>(Refer(building))); },
        [&] { return Do(New<BuyTechnologyBoostCmd>(Refer(technology), BoostItems{TenMinutes})); },
        [] { return Do(New<BuyTroopsOrderBoostCmd>(Refer(Order()))); },
        [] { return Train(120, false); },
        [] { return Do(New<BuyTroopsQueueBoostCmd>(static_cast<int32_t>(TroopsGroupId::Infantry))); },
        [] { return Do(New<BuyResourceMiningBoostCmd>(BoostTypeId::ResourcesMoney, 25, false)); },
    };
    for (const auto& boost : boosts) {
        const auto before = Own();
        server.Post("faults", R"([{"Method": "Buy*", "Code": 5}])");
        EXPECT_EQ(boost(), 5);
        EXPECT_EQ(Own(), before);
        EXPECT_EQ(boost(), Done);
        EXPECT_NE(Own(), before);
        EXPECT_EQ(Own(), OnServer());
    }
    EXPECT_EQ(boosts[0](), static_cast<int32_t>(ErrorCode::Boost_ObjectNotFoundOrNotConstructing));
}

/// This server doesn't know how.
TEST_F(ShopServerTest, WallsStayAsTheyWereWhenTheyCannotBeReplaced) {
    const auto configuration = Clone(StaticData::Current());
    const auto better = Clone(StaticData::GetObjectType(BuildingTypeId::BuildingIdWallLevel1));
    better->Id = BuildingTypeId::BuildingIdWallLevel2;
    configuration->SceneObjectTypes.Add(better);
    StaticData::SetCurrent(configuration, {});
    const auto replace = [](const List<int64_t>& ids) { return Do(New<UpgradeDefensiveObjectCmd>(ids, 0)); };
    EXPECT_EQ(replace({Wall, Barracks}), static_cast<int32_t>(ErrorCode::Generic_ObjectTypeMismatch));
    EXPECT_EQ(replace({Wall}), static_cast<int32_t>(ErrorCode::Shop_ObjectCannotBeBought));

    const auto technology = New<SceneObject>();
    technology->TypeId = static_cast<int32_t>(TechnologyTypeId::EmbrasureSystems2);
    technology->TechnologyInfo = New<TechnologyObjInfo>();
    technology->ConstructionInfo = New<ConstructionObjInfo>();
    technology->ConstructionInfo->Level = 1;
    AppModel::EditUser().Technologies().Add(technology);
    const auto before = Own();
    EXPECT_EQ(replace({Wall, Wall + 1}), static_cast<int32_t>(ErrorCode::Unknown));
    EXPECT_EQ(Own(), before);
}

TEST_F(ShopServerTest, RefusesWhatTheRulesForbid) {
    constexpr auto CannotBeBought = static_cast<int32_t>(ErrorCode::Shop_ObjectCannotBeBought);
    const auto before = Own();
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdConsulate, 10), CannotBeBought);  // there is one
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdAirbase, 10), CannotBeBought);    // the player's level is too low
    EXPECT_EQ(Upgrade(Wall), CannotBeBought);                                   // at its last level
    EXPECT_EQ(Own(), before);
    EXPECT_EQ(OnServer(), before);

    EXPECT_EQ(Upgrade(Barracks), Done);
    EXPECT_EQ(Upgrade(ResearchCenter), Done);
    EXPECT_EQ(Build(BuildingTypeId::BuildingIdSenate, 10), CannotBeBought);  // no builder is free
    EXPECT_EQ(Research(TechnologyTypeId::CyberDog), Done);
    EXPECT_EQ(Research(TechnologyTypeId::Quarters), CannotBeBought);
}

}
}
