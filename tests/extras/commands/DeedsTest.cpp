/*
 * Checks that what a signed-in player does changes the client's model as it changes the local
 * server, and that refused commands leave the model as it was. Two fixtures prepare the account on
 * the server before signing in, one rich and one leading an alliance. Both list their actions in
 * All() as labelled lambdas, which TryEach and TryInAnyOrder run. The remaining tests run commands
 * directly against injected faults or edited static data and mostly compare the player's data,
 * serialized by Own(), before and after.
 */
#include "model/DeedsFixture.h"

#include "base/Clone.h"
#include "core/EventSubscriber.h"
#include "extras/commands/AllianceCommands.h"
#include "extras/commands/EconomyCommands.h"
#include "extras/commands/MarketCommands.h"
#include "extras/commands/TradingCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/UserAllianceData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/TradingWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"
#include "services/game/BaseGameCmd.h"

namespace vantrel {
namespace {

// Ids of buildings in the player's sector, not of building types.
constexpr int64_t Barracks = 102;
constexpr int64_t Wall = 127;

/// The player is rich.
class UnusedDeedsTest : public DeedsFixture {
protected:
    // The resources and the clock are changed on the server before SignIn(), so the client gets
    // them with its first state.
    UnusedDeedsTest() {
        server.Post("give", R"({"GoldMoney": 10000, "Money": 90000, "Titanite": 90000, "Uranium": 90000})");
        server.Post("clock", R"({"Advance": "1h"})");
        SignIn();
    }

    // Serializes the player's whole game data, so comparing two results finds a change in any
    // field that is written to JSON.
    static std::string Own() { return std::string(JsonMain::ToJsonStr(AppModel::ReadUser().RawGameData())); }
    static Ref<SceneObject> Building(int64_t id) { return AppModel::ReadUser().Sector().GetBuilding(id); }
    // Builds a new offer at each call, 900 titanite for 600 uranium, so repeated deeds don't share
    // an object.
    static Ref<TradingOffer> Offer() {
        const auto payload = [](const Ref<Resources>& resources) {
            const auto payload = New<TradingPayload>();
            payload->Resources = resources;
            return payload;
        };
        const auto offer = New<TradingOffer>();
        offer->OfferInfo = payload(Resources::FromTitanite(900));
        offer->SearchInfo = payload(Resources::FromUranium(600));
        return offer;
    }
    // Returns 0 if the player has no offer. The deed "no offer" can therefore also run before "an
    // offer", when the order is changed.
    static int64_t OwnOfferId() {
        const auto offer = AppModel::ReadUser().Trading().Offers().FirstOrDefault();
        return offer ? offer->Id : 0;
    }

    // The commands are made when a lambda is called and not when the list is built. OwnOfferId()
    // thus sees the offers that the deeds before it have left.
    Deeds All() {
        using enum BoostTypeId;
        return {
            {"land", [this] { return Perform(New<BuySectorExtensionCmd>(StaticData::Current()->Extensions[0])); }},
            {"a slot",
             [this] { return Perform(New<BuySlotExtensionCmd>(StaticData::Current()->SectorSlotExtensions[0])); }},
            {"more money", [this] { return Perform(New<BuyResourceMiningBoostCmd>(ResourcesMoney, 25, false)); }},
            {"always more money",
             [this] { return Perform(New<SetResourceMiningBoostsAutoRenewalCmd>(true, ResourcesMoney)); }},
            {"uranium", [this] { return Perform(New<BuyResourceMiningBoostCmd>(ResourcesUranium, 25, true)); }},
            {"an offer", [this] { return Perform(New<OfferAddCmd>(Offer())); }},
            {"no offer", [this] { return Perform(New<OfferRemoveCmd>(OwnOfferId())); }},
            {"the prizes seen", [this] { return Perform(New<SetLoyaltyViewedDataCmd>()); }},
        };
    }
};

TEST_F(UnusedDeedsTest, WhatThePlayerDoesIsAsOnTheServer) { TryEach(All()); }

TEST_F(UnusedDeedsTest, AnyOrderComesToTheSame) { TryInAnyOrder(All()); }

TEST_F(UnusedDeedsTest, ARefusedRepairLeavesTheFirstOne) {
    const auto wall = Building(Wall);
    // The client's wall is broken and its repair is half done: it began a minute ago and ends in a
    // minute. The refused command must bring back exactly these times instead of clearing them.
    wall->BuildingInfo->Broken = true;
    wall->ConstructionInfo->ConstructionStartTime = AppModel::ServerTime().UtcNow().AddMinutes(-1);
    wall->ConstructionInfo->ConstructionFinishTime = AppModel::ServerTime().UtcNow().AddMinutes(1);
    const auto before = Own();
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    EXPECT_EQ(Do(New<RepairBuildingsCmd>(List<int64_t>{Wall})), 5);
    EXPECT_EQ(Own(), before);
}

/// The player buys two boosts before the first answer arrives. The second boost is stronger, so its failure must be
/// reported.
TEST_F(UnusedDeedsTest, AnotherBoostIsNotATapTooMany) {
    // Here told counts the errors reported to the whole game, and over counts the commands that
    // have ended, with or without an error.
    int told = 0, over = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventGameCmdError>("test", [&](const GlobalEventGameCmdError&) { ++told; });
    {
        const auto user = AppModel::EditUser();  // The client can't use the first answer before the second tap.
        for (const int32_t percentage : {25, 50})
            New<BuyResourceMiningBoostCmd>(BoostTypeId::ResourcesMoney, percentage, false)
                ->IfOver([&] { ++over; })
                ->Execute();
    }
    // Both commands must have ended before the errors are counted, or a late error would be
    // missed. One of the two purchases fails, and exactly one report is expected.
    Await([&] { return over == 2; });
    EXPECT_EQ(told, 1);
}

/// The local server can't replace walls.
TEST_F(UnusedDeedsTest, WallsStayAsTheyWereWhenTheyCannotBeReplaced) {
    // The test adds a second wall type to a copy of the static data. The type is a copy of the
    // first level with another Id, and it can be found once the configuration is set as current.
    const auto configuration = Clone(StaticData::Current());
    const auto better = Clone(StaticData::GetObjectType(BuildingTypeId::BuildingIdWallLevel1));
    better->Id = BuildingTypeId::BuildingIdWallLevel2;
    configuration->SceneObjectTypes.Add(better);
    StaticData::SetCurrent(configuration, {});
    const auto replace = [](const List<int64_t>& ids) { return Do(New<UpgradeDefensiveObjectCmd>(ids, 0)); };
    // One building of another type is enough to refuse the whole list. The wall alone passes this
    // check but still can't be bought, because the player lacks the technology that is added
    // below.
    EXPECT_EQ(replace({Wall, Barracks}), static_cast<int32_t>(ErrorCode::Generic_ObjectTypeMismatch));
    EXPECT_EQ(replace({Wall}), static_cast<int32_t>(ErrorCode::Shop_ObjectCannotBeBought));

    const auto technology = New<SceneObject>();
    technology->TypeId = static_cast<int32_t>(TechnologyTypeId::EmbrasureSystems2);
    technology->TechnologyInfo = New<TechnologyObjInfo>();
    technology->ConstructionInfo = New<ConstructionObjInfo>();
    technology->ConstructionInfo->Level = 1;
    AppModel::EditUser().Technologies().Add(technology);
    // This is taken after the technology is added, which is part of the serialized data and would
    // otherwise count as a difference.
    const auto before = Own();
    // With the technology the command gets past the earlier refusals and fails with Unknown
    // instead. Both walls must then be as before.
    EXPECT_EQ(replace({Wall, Wall + 1}), static_cast<int32_t>(ErrorCode::Unknown));
    EXPECT_EQ(Own(), before);
}

/// The player leads alliance 501.
class UnusedLeaderDeedsTest : public DeedsFixture {
protected:
    // The rank is changed by fetching the server's state, editing it and posting all of it back.
    // This has to happen before SignInWithAlliance(), so that client and server both start with a
    // leader.
    UnusedLeaderDeedsTest() {
        server.Post("give", R"({"GoldMoney": 10000})");
        server.Post("clock", R"({"Advance": "1h"})");
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        player->GameData->AllianceData->RankId = AllianceMemberRankId::Leader;
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignInWithAlliance();
    }

    Deeds All() {
        return {
            {"a mobilizer", [this] { return Perform(New<AddAllianceMobilizerCmd>(501, 1)); }},
            {"a name", [this] { return Perform(New<AllianceRenameCmd>(501, "Southern Watch", "SW")); }},
        };
    }
};

TEST_F(UnusedLeaderDeedsTest, WhatThePlayerDoesIsAsOnTheServer) { TryEach(All()); }

TEST_F(UnusedLeaderDeedsTest, AnyOrderComesToTheSame) { TryInAnyOrder(All()); }

}
}
