// The client and the server both calculate how the player's state changes with time. These tests compare the results.

#include "json/JsonMain.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UserHospitalData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/UserDragonData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/UserQuestData.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

struct Rules {
    const char* name;
    std::vector<std::string> arguments;
};

class TwoReckonings : public GameServerFixture {
protected:
    using GameServerFixture::GameServerFixture;

    void Enter() {
        // Remove what only the server changes: quests and their expired packs, the counters of each day, and the
        // missions of an alliance.
        const auto before = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        before->GameData->QuestData->OpenedStates.Clear();
        before->GameData->QuestData->PeriodicData = nullptr;
        before->GameData->QuestData->DailyData = nullptr;
        // Members on trial get no prizes from the tournaments of their alliance.
        before->GameData->AllianceData->TrialFinishExpectedDate = before->GameData->NormalizationTime.AddDays(100);
        if (const auto& dragon = before->GameData->DragonData) dragon->TodayFightsCount = 0;
        server.Post("alliance", R"({"k": {"m": []}})");
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(before)));
        const auto result = SignIn();
        AppModel::LocationNotes().Update(result->LocationNotes);
        player = result->User;
        player->GameData->QuestData->OpenedStateById.Clear();  // open quests send requests that change this state
    }

    /// Advances the client and the server by this time. Returns the differences between their states.
    std::string Advance(const char* time) {
        server.Post("clock", std::string(R"({"Advance": ")") + time + "\"}");
        const auto state = JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData;
        const DateTime now = state->NormalizationTime;
        auto user = AppModel::EditUser();
        while (Normalizer::Normalize(user, now) < now) {}  // On a slow machine, this needs several steps.
        // Only the server knows the rewards of tournaments. One of them brings this item.
        constexpr int32_t Credits = 2090;
        if (const auto* const items = state->BlackMarketData->BoxesItems.Find(Credits))
            player->GameData->BlackMarketData->BoxesItems.Set(Credits, *items);
        return server.Post("compare/state", std::string(JsonMain::ToJsonStr(player)));
    }

    Ref<User> player;
};

class NormalizerServerTest : public TwoReckonings, public testing::WithParamInterface<Rules> {
protected:
    NormalizerServerTest() : TwoReckonings(GetParam().arguments) { Enter(); }
};

TEST_P(NormalizerServerTest, TimeBringsWhatTheServerSays) {
    for (const char* time : {"1s", "20s", "1h", "23h", "50h", "3d", "10d"}) {
        SCOPED_TRACE(time);
        EXPECT_EQ(Advance(time), "[]\n");
    }
}

INSTANTIATE_TEST_SUITE_P(Rules, NormalizerServerTest,
                         testing::Values(Rules{"Usual", {"--rate", "0"}},
                                         Rules{"Beginner", {"--rate", "0", "--beginner"}},
                                         Rules{"Starving", {"--rate", "0", "--without", "allow_troops_starvation"}},
                                         Rules{"Stores", {"--rate", "0", "--feature", "local_storage:0.5;10"}},
                                         Rules{"Claimed",
                                               {"--rate", "0", "--feature", "claimed_troops_orders_2_enabled"}},
                                         Rules{"Limit",
                                               {"--rate", "0", "--without", "resources_incoming_limit_disabled"}}),
                         [](const auto& info) { return info.param.name; });

/// The test ends before armies meet others, because only the server knows the result of a fight.
TEST_F(TwoReckonings, ArmiesMoveAsTheServerSays) {
    const auto user = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
    auto& data = *user->GameData;
    const DateTime now = data.NormalizationTime;
    const auto unitOf = [&](int64_t id, int64_t target, TroopsOrderId order, int64_t troopers) {
        const auto unit = New<Unit>();
        unit->UnitId = id;
        unit->OwnerUserId = user->Id;
        unit->TargetUserId = target;
        unit->TroopsPayload = New<TroopsPayload>();
        unit->TroopsPayload->Order = order;
        unit->TroopsPayload->Troops = Troops::From(1, troopers);
        data.WorldData->Units.Add(unit);
        return unit;
    };
    // A robber returns home. Others hide one after another.
    const auto robber = unitOf(1, 1003, TroopsOrderId::Robbery, 9);
    robber->TroopsPayload->Resources = Resources::FromTUM(30, 20, 10);
    robber->MoveBack(now, TimeSpan::FromMinutes(5));
    for (int i = 1; i <= 2; ++i)
        unitOf(-1 - i, user->Id, TroopsOrderId::Bunker, 7)->MoveForward(now, TimeSpan::FromMinutes(i));
    // A joint attack leaves.
    constexpr int64_t Tower = -2004, Attack = 1;
    const auto waiting = unitOf(-4, user->Id, TroopsOrderId::Reinforcement, 5);
    waiting->CooperativeAttackId = Attack;
    waiting->StayInSector();
    const auto ally = unitOf(5, user->Id, TroopsOrderId::Reinforcement, 3);
    ally->OwnerUserId = 1002;
    ally->CooperativeAttackId = Attack;
    ally->TroopsPayload->GeneralsSquad = New<GeneralsSquad>(List<int64_t>{1002});
    ally->StayInSector();
    const auto attack = New<UserCooperativeAttack>();
    attack->Id = Attack;
    attack->TargetSectorId = Tower;
    attack->DepartureTime = now + TimeSpan::FromMinutes(30);
    const auto attacks = data.WorldData->CooperativeAttackData = New<UserCooperativeAttackData>();
    attacks->NextScheduledAttackId = Attack + 1;
    attacks->Attacks = List<Ref<UserCooperativeAttack>>{attack};
    attacks->AttacksAvailable = 1;
    attacks->NextAvailableAttackDate = now + TimeSpan::FromMinutes(20);
    data.WorldData->LastUnitId = 5;
    // The player may rob again, and lost troops can no longer be revived.
    data.WorldData->RobberyCounter = 8;
    data.WorldData->NextAvailableRobberyDate = now + TimeSpan::FromMinutes(10);
    const auto kit = New<ResurrectionKit>();
    kit->LossesDate = now;
    kit->ExpirationDate = now + TimeSpan::FromMinutes(15);
    kit->Losses = Troops::From(1, 3);
    data.HospitalData = New<UserHospitalData>();
    data.HospitalData->ResurrectionKits = List<Ref<ResurrectionKit>>{kit};
    server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    Enter();

    for (const char* time : {"2m", "4m", "10m", "14m", "30s"}) {
        SCOPED_TRACE(time);
        EXPECT_EQ(Advance(time), "[]\n");
    }
    EXPECT_TRUE(player->GameData->WorldData->Units.Any(
        [](const auto& unit) { return unit->TargetUserId == Tower && unit->StateMovingForward; }));
}

/// The result must not depend on how long the player is away.
TEST_F(TwoReckonings, AFactoryGoesOnWhileAnotherBuildingIsRepaired) {
    const auto user = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
    const auto& buildings = user->GameData->ExternalSlotsData->BuildingsData->Buildings;
    buildings[0]->ScrewsFactory->ProducedScrews = 0;
    buildings[1]->ConstructionInfo->ConstructionStartTime = user->GameData->NormalizationTime;
    buildings[1]->ConstructionInfo->ConstructionFinishTime = user->GameData->NormalizationTime + TimeSpan::FromHours(2);
    server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    Enter();
    EXPECT_EQ(Advance("2h15m"), "[]\n");
}

}
}
