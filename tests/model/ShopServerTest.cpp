#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "services/errors/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

constexpr int64_t ResearchCenter = 104;
constexpr int64_t Barracks = 102;
constexpr int64_t Wall = 127;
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
        const auto add = [&](const List<Ref<SceneObject>>& objects) {
            for (const auto& object : objects)
                parts.Add(Format("{0}: {1} at {2} until {3}", object->Id, object->TypeId, object->Level(),
                                 ConstructionObjInfo::FinishTimeOf(*object)));
        };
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
    static int32_t Build(int32_t typeId, int32_t slotId, bool instantly = false) {
        return Do(
            New<BuyBuildingCmd>(StaticData::GetObjectType(typeId), slotId, instantly, false, SceneLayer::Default));
    }
    static int32_t Upgrade(int64_t id, bool instantly = false) {
        const auto building = [&] {
            const auto user = AppModel::ReadUser();
            return UserRef(user, user.Sector().GetBuilding(id));
        }();
        return Do(New<UpgradeBuildingCmd>(building, instantly));
    }
    /// One that the player has, or a new one.
    static int32_t Research(TechnologyTypeId typeId, bool instantly = false) {
        const auto technology = [&] {
            const auto user = AppModel::ReadUser();
            const auto own = user.Technologies().Get().FirstOrDefault(
                [&](const auto& each) { return each->TypeId == static_cast<int32_t>(typeId); });
            return UserRef(
                user,
                own ? own : user.Buying().GetBuyingObject(StaticData::GetObjectType(static_cast<int32_t>(typeId))));
        }();
        return Do(New<BuyTechnologyCmd>(technology, instantly));
    }

    static std::vector<std::function<int32_t()>> Purchases() {
        return {
            [] { return Build(BuildingTypeId::BuildingIdSenate, 10); },
            [] { return Upgrade(Barracks); },
            [] { return Upgrade(ResearchCenter, true); },
            [] { return Build(BuildingTypeId::BuildingIdWallLevel1, 51); },
            [] { return Research(TechnologyTypeId::CyberDog); },
            [] { return Research(TechnologyTypeId::TitaniumProduction, true); },
        };
    }

    const TestFolder folder;
    const Using<SteppedClock> clock{New<SteppedClock>()};  // the server's stands still too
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
