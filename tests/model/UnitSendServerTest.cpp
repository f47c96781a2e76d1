/*
 * Sends units through a game server and checks that client and server end up with the same result.
 * One test compares the troops on both sides after accepted and refused sends. The other compares
 * the travel time computed by the client with the times in the unit it gets back, and then the
 * gold left after a paid return. The server's view is read from its saved state, so a mistake that
 * only the client makes shows up as a difference.
 */
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UnitMoveCommands.h"
#include "model/army/UnitReturnCommands.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/economy/TechnologyCenter.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/UserCharacterData.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

/// The player 1001 has 120 soldiers and other troops at home, and 30 in the bunker.
class UnitSendServerTest : public GameServerFixture {
protected:
    // The troop type that Army fills in and Describe counts. Other types don't appear in the
    // texts.
    static constexpr int32_t Soldier = 1;
    // What Do returns for a command that went through.
    static constexpr int32_t Done = -1;

    UnitSendServerTest() { SignIn(); }

    // The bare input. It needs a payload from one of the builders below before it can be sent.
    static Ref<UnitSendInput> To(int64_t target) {
        const auto input = New<UnitSendInput>();
        input->OwnerUserId = AppModel::UserId();
        input->TargetUserId = target;
        return input;
    }
    // A count of 0 is useful too: it gives an empty army to which other troop types can be added.
    static Ref<UnitSendInput> Army(int64_t target, TroopsOrderId order, int64_t count) {
        const auto input = To(target);
        input->TroopsPayload = New<TroopsPayload>();
        input->TroopsPayload->Order = order;
        input->TroopsPayload->Troops = Troops::From(Soldier, count);
        return input;
    }
    static Ref<UnitSendInput> Caravan(int64_t target, const Ref<Resources>& load) {
        const auto input = To(target);
        input->TradingPayload = New<TradingPayload>();
        input->TradingPayload->Resources = load;
        return input;
    }
    /// Sends a unit. Returns the message of the refusal, or "".
    static String Send(const Ref<UnitSendInput>& input) {
        // The popup is switched off because refusals are expected here. The response carries a
        // fault only when the unit was refused.
        const auto fault = Run(New<UnitSendCmd>(input)->DisableErrorPopup())->Response()->FaultDto;
        return fault ? fault->Message : String("");
    }

    /// Returns all troops, such as "120 at home; 1 to 1002 with 20, forward".
    static String Describe(const UserGameData& data) {
        // Takes the data as an argument, so that the same text can be made from the client's and
        // the server's copy and the two can be compared.
        auto parts = List<String>{Format("{0} at home", data.TroopsData->Troops->Get(Soldier))};
        for (const auto& unit : data.WorldData->Units) {
            // A unit in none of these three states counts as being at its target.
            const char* state = unit->StateMovingForward   ? "forward"
                                : unit->StateMovingBack    ? "back"
                                : unit->StatePendingArrival ? "waiting"
                                                            : "there";
            // Caravans have no troops payload and are listed with 0 soldiers.
            const int64_t count = unit->TroopsPayload ? unit->TroopsPayload->Troops->Get(Soldier) : 0;
            parts.Add(Format("{0} to {1} with {2}, {3}", unit->UnitId, unit->TargetUserId, count, state));
        }
        return String::Join("; ", parts);
    }
    static String State() { return Describe(*AppModel::ReadUser().RawGameData()); }
    String StateOnServer() const { return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData); }
};

TEST_F(UnitSendServerTest, TroopsLeaveWhenTheServerHasAcceptedThem) {
    // 20 of the 120 soldiers leave home.
    EXPECT_EQ(Send(Army(1002, TroopsOrderId::Attack, 20)), "");
    EXPECT_EQ(State(), "100 at home; 1 to 1002 with 20, forward");
    EXPECT_EQ(StateOnServer(), State());

    // Refused by the server, or by the client itself.
    const auto before = State();
    // More soldiers than the 100 that are at home.
    EXPECT_NE(Send(Army(1003, TroopsOrderId::Attack, 1000)), "");
    // Makes the server refuse a send that would otherwise be fine, since 20 soldiers are
    // available. The robbery further down is accepted again.
    server.Post("faults", R"([{"Method": "SendUnit", "Code": 5}])");
    EXPECT_NE(Send(Army(1003, TroopsOrderId::Attack, 20)), "");
    EXPECT_EQ(Send(Army(1003, TroopsOrderId::Attack, 0)), "Troops should be set");
    // None of the three refusals may leave a trace, neither missing soldiers nor a unit that never
    // left.
    EXPECT_EQ(State(), before);

    // Takes the last 100 soldiers. The new unit gets the id 2, so the refused sends have used up
    // no id.
    EXPECT_EQ(Send(Army(1003, TroopsOrderId::Robbery, 100)), "");
    EXPECT_EQ(State(), "0 at home; 1 to 1002 with 20, forward; 2 to 1003 with 100, forward");
    EXPECT_EQ(StateOnServer(), State());
    EXPECT_EQ(AppModel::ReadUser().Units().RobberyCounter(), 9);
}

TEST_F(UnitSendServerTest, BothSidesAgreeHowLongAWayIsAndWhatAnArmyCostsThatComesHomeAtOnce) {
    {
        // Gives the player a character, a skill and a technology by changing the saved state on
        // the server, which is then posted back as a whole.
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        auto& data = *player->GameData;
        data.CharacterData = FromNames<UserCharacterData>(R"({"TypeId":3})");
        data.SkillData = FromNames<UserSkillData>(R"({"Skills":[{"TypeId":3,"ConstructionInfo":{"Level":1}}]})");
        data.TechnologyCenter->ResearchedTechnologies.Add(
            FromNames<SceneObject>(R"({"Id":399,"TypeId":1061,"ConstructionInfo":{"Level":2},"TechnologyInfo":{}})"));
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player).View()));
    }
    // The client still holds the old player. It has to start over and sign in again to load the
    // changed one.
    AppModel::Reset();
    Connect();
    SignIn();
    // Makes sure that the bonus has arrived. Without it, the times below could agree while the
    // bonus is left out on both sides.
    EXPECT_GT(AppModel::ReadUser().Skills().GetTroopsSpeedBonus(Soldier), 0);

    constexpr int32_t Dog = 2, Fury = 3, Buggy = 5;
    // The position is used only for the client's calculation, because the input carries just the
    // target and its kind. It must therefore be the place where the server has that target.
    struct March {
        int64_t target;
        int32_t x, y;
        TroopsOrderId order;
        std::vector<int32_t> troops;
        MapObjectTypeId kind = MapObjectTypeId::UserOrLocation;
    };
    // The marches vary in troop type, mixture, order and kind of target, since the travel time is
    // computed from the payload and the way.
    const March marches[] = {{1002, 118, 84, TroopsOrderId::Reinforcement, {Soldier}},
                             {1003, 131, 77, TroopsOrderId::Attack, {Soldier}},
                             {1003, 131, 77, TroopsOrderId::Attack, {Fury}},
                             {1003, 131, 77, TroopsOrderId::Attack, {Fury, Buggy}},
                             {1003, 131, 77, TroopsOrderId::Intelligence, {Dog}},
                             {-2001, 125, 86, TroopsOrderId::Occupation, {Buggy}},
                             {1, 121, 82, TroopsOrderId::Attack, {Soldier}, MapObjectTypeId::RaidLocation},
                             {3, 116, 83, TroopsOrderId::Attack, {Soldier}, MapObjectTypeId::RaidLocation}};
    for (const auto& march : marches) {
        const auto input = Army(march.target, march.order, 0);
        input->TargetTypeId = march.kind;
        // The army starts empty and gets two of each listed type.
        for (const int32_t type : march.troops) input->TroopsPayload->Troops->AddTroops(type, 2);
        // Computed before the unit is sent, with the troops still at home. The lambda also lets go
        // of the user before Send changes the data.
        const auto expected = [&] {
            const auto user = AppModel::ReadUser();
            const auto& home = *user.RawGameData()->MapPos;
            return user.Units().GetTimeSpan(*input->TroopsPayload,
                                            {home, MapPos(march.x, march.y), march.target, march.kind}, true, false);
        }();
        ASSERT_EQ(Send(input), "");
        // A new unit is appended, so the last one is the march just sent.
        const Ref<Unit> unit = AppModel::ReadUser().RawGameData()->WorldData->Units.Last();
        const auto& way = *unit->StateMovingForward;
        // One second of difference is allowed between the two calculations.
        EXPECT_NEAR((way.ArrivalTime - way.DepartureTime).TotalSeconds(), expected.TotalSeconds(), 1) << march.target;
    }

    // Looks up the second march, to player 1003, anew on each call. After the cancellation, the
    // command for the return thus gets the unit as it is then.
    const auto second = [] {
        const auto user = AppModel::ReadUser();
        return UserRef(user, user.RawGameData()->WorldData->Units[1]);
    };
    // Keeps the cancellation within the first minute, in which no item is needed.
    server.Post("clock", R"({"Advance": "40s"})");
    const auto leaving = second();
    ASSERT_EQ(Do(New<UnitCancelCmd>(leaving)), Done);
    const auto returning = second();
    ASSERT_EQ(Do(New<UnitReturnInstantlyCmd>(returning)), Done);
    const double gold = AppModel::ReadUser().RawGameData()->Account->Resources->GoldMoney;
    // Equal amounts alone would also be found if neither side had charged anything.
    EXPECT_LT(gold, 500);
    EXPECT_EQ(gold, JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData->Account->Resources->GoldMoney);
}

}
}
