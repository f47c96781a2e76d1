/*
 * Takes joint attacks of an alliance through their life: scheduling, joining, opening slots,
 * excluding members, cancelling and departing. Commands are checked in steps through ActionSteps.
 * Refusal gives the reason why a command can't run, Try shows the state after the client's early
 * change and then undoes it, and PreEdit followed by Accept applies the change together with the
 * server's answer. Most results are compared as one line of text from State, which lists the
 * troops at home, the attack counters and the units. Departure comes either from the event source
 * or from a direct DispatchAttack.
 */
#include "base/Clone.h"
#include "base/text/Format.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/map/MapPos.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

/// The player 5 leads an alliance with the players 7 and 8. A joint attack has three slots, and two of them are open at
/// first. The player can start two attacks. Each of them is available again after an hour.
class CooperativeAttackTest : public PlayerFixture {
protected:
    // The time is set first, since the attack's schedule and the recovery of attacks are counted
    // from it. The lasting numbers are 100 troops at home, 70 GoldMoney, a price of 50 for the
    // third slot, and technology 50 at level 1.
    CooperativeAttackTest() {
        AppModel::ServerTime().SetUtcNow(Start);
        Configure(
            R"("CooperativeAttackData":{
                   "MaxOpenedSlots":3,"MinOpenedSlotsByDefault":2,"SlotsPrices":[0,0,50],
                   "CooperativeAttackLimitTechnology":50,"InstantSendAttackTechnologyLevel":2,
                   "AttackSchedulingIntervals":[30],"DailyCooperativeAttacks":2,"CooperativeAttackRecoveryMinutes":60,
                   "MaxAttackCommentLength":5},
               "GeneralsData":{"GeneralsSpeed":10},)"
            R"("SceneObjectTypes":[
                   {"Id":1,
                    "TroopsInfo":{
                        "GroupId":0,"KindId":0,
                        "LevelInfos":[{"Resources":{"Money":-1},"Speed":10,"BattleParameters":{"Attack":2}}]}},)"
            R"({"Id":50,
                "TechnologyInfo":{"LevelInfos":[
                    {"ArmySizeLimitBonus":{"SinglePvpLimit":60,"CooperativeAttackLimit":100}},
                    {"ArmySizeLimitBonus":{"SinglePvpLimit":60,"CooperativeAttackLimit":100}}]}}])");
        SetFeatures(
            {SignInParameter<UnitSettings>("us", R"({"CooperativeAttack":{"Enabled":1,"ScheduledAttackEnabled":1}})")});
        SignIn(
            R"({"Account":{"Resources":{"GoldMoney":70}},"MapPos":{"X":0},"KnownUsersData":{},
                "AllianceData":{"AllianceId":3,"RankId":10},"TroopsData":{"Troops":{"CountByType":{"1":100}}},)"
            R"("TechnologyCenter":{"ResearchedTechnologies":[{"TypeId":50,"ConstructionInfo":{"Level":1}}]},
               "WorldData":{"LastUnitId":10}})");
        // Attack 4 belongs to player 7. Its first two slots are taken, and the empty third one has
        // no opener, so it is still closed.
        auto user = AppModel::EditUser();
        user.Normalization().SetTime(Start);
        user.Alliance().Initialize(FromNames<Alliance>(
            R"({"Id":3,
                "GameData":{"CooperativeAttackData":{
                    "Revision":1,
                    "Attacks":[
                        {"InitiatorUserId":7,"AttackId":4,"TargetSectorId":9,
                         "Slots":[{"OpenerId":7,"UserId":7},{"OpenerId":7,"UserId":8},{}]}]}}})"));
        // Travel needs the positions of the players, which come from these notes. Both lie 600
        // away from the player at 0, which takes 60 minutes at speed 10. A player without a note,
        // such as 99, can't be a target.
        for (const int64_t id : {7, 9}) {
            const auto note = New<UserNote>();
            note->Id = id;
            note->MapPos = New<MapPos>(600, 0);
            AppModel::UserNotes().Update(note);
        }
    }

    // The text is added behind the fixed members and replaces the default troops. If it names a
    // member again, such as ScheduledMinutes, the later value counts.
    static Ref<ScheduleCooperativeAttackInput> Plan(const char* more = R"("Troops":{"CountByType":{"1":40}})") {
        return FromNames<ScheduleCooperativeAttackInput>(
            String(std::string(R"({"TargetSectorId":9,"ScheduledMinutes":30,)") + more + "}"));
    }
    /// Schedules the player's attack 1 with 40 troops.
    static void Schedule() {
        // The command needs PreEdit before Accept. The first creates the attack on the client, the
        // second takes over the attack id and the unit 11 that the server assigned. After this 60
        // troops are left at home.
        const auto cmd = New<ActionSteps<ScheduleCooperativeAttackCmd>>(Plan());
        EXPECT_EQ(cmd->Refusal(), "");
        auto user = AppModel::EditUser();
        cmd->PreEdit(user, Plan());
        cmd->Accept(
            user, Plan(),
            FromNames<ScheduleCooperativeAttackOutput>(
                R"({"CreatedAttackId":1,
                    "ScheduledUnit":{
                        "UnitId":11,"OwnerUserId":5,"TargetUserId":5,"CooperativeAttackId":1,"StateInTargetSector":{},
                        "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":40}}}}})"));
    }

    /// Returns the troops and attacks, such as "home 60; attacks 1, left 1; 40 in 5, 20 to 9".
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto& data = *user.RawGameData();
        const auto& attacks = user.Alliance().CooperativeAttack();
        // Units are listed in the order in which the model holds them, so the expected texts
        // depend on that order too. Every unit must have a payload with Troops. Support troops are
        // counted in, so a departed attack appears as a single number.
        const auto units = user.Units().Get().Select([](const auto& unit) {
            const auto& payload = *unit->TroopsPayload;
            int64_t count = payload.Troops->Get(1);
            if (payload.SupportTroops)
                for (const auto& support : payload.SupportTroops) count += support->Troops->Get(1);
            return Format("{0} {1} {2}", count,
                          unit->StateInTargetSector ? "in"
                          : unit->StateMovingBack   ? "from"
                                                    : "to",
                          unit->TargetUserId);
        });
        return Format("home {0}; attacks {1}, left {2}; {3}", data.TroopsData->Troops->Get(1),
                      attacks.GetUserCooperativeAttacks().Count(), attacks.GetAvailableAttacksCount(),
                      String::Join(", ", units));
    }
    // Adds just the unit. The slot of the attack isn't filled by this, so a test that needs it
    // taken has to set it as well.
    static void AddShare(const char* unit) { AppModel::EditUser().Units().Add(FromNames<Unit>(unit)); }

    const DateTime Start{2026, 3, 1, 10};

private:
    // The clock has to be declared before the member that puts it to use, because members are
    // initialised in this order and destroyed in reverse.
    const Ref<SteppedClock> _clock = New<SteppedClock>();
    const Using<IClock> _usingClock{_clock};
};

TEST_F(CooperativeAttackTest, IsPreparedByTheRules) {
    // The first case sits exactly on the limits: 60 troops and a comment of 5 characters. 61
    // troops break the single limit. 101 would break it too, but the unit size is checked earlier
    // and names the reason. The values 31 and 99 override the valid ones that Plan puts in front.
    const struct {
        const char* Plan;
        const char* Refusal;
    } cases[] = {
        {R"("Troops":{"CountByType":{"1":60}},"Comment":"Night")", ""},
        {R"("Troops":{"CountByType":{"1":61}})", "Single pvp limit overflow"},
        {R"("Troops":{"CountByType":{"1":101}})", "Troops unit size limit reached"},
        {R"("Comment":"x")", "Troops must be non empty"},
        {R"("Troops":{"CountByType":{"1":1}},"Comment":"Nights")", "Comment is too long"},
        {R"("Troops":{"CountByType":{"1":1}},"ScheduledMinutes":31)", "Invalid time interval"},
        {R"("Troops":{"CountByType":{"1":1}},"TargetSectorId":99)", "Target is not found"},
        {R"("Troops":{"CountByType":{"1":1}},"ItemId":16001)", "Wrong item"},
    };
    for (const auto& [plan, refusal] : cases)
        EXPECT_EQ(New<ActionSteps<ScheduleCooperativeAttackCmd>>(Plan(plan))->Refusal(), refusal) << plan;
    // The early change creates the attack and uses up one of the two, but the troops stay at home
    // until the server has answered. That is why this shows 100 and the state after Schedule shows
    // 60.
    EXPECT_EQ(New<ActionSteps<ScheduleCooperativeAttackCmd>>(Plan())->Try(State), "home 100; attacks 1, left 1; ");
    const auto date = [] { return AppModel::ReadUser().Alliance().CooperativeAttack().NextAvailableAttackDate(); };
    // Try has undone its change, so both attacks are available again and there is no date to wait
    // for.
    EXPECT_FALSE(date());
    Schedule();
    EXPECT_EQ(State(), "home 60; attacks 1, left 1; 40 in 5");
    EXPECT_EQ(date(), Start.AddHours(1));
}

TEST_F(CooperativeAttackTest, LeavesWithAllWhoAreThere) {
    Schedule();
    // Owner 7 has arrived with 20 troops and general 3, while owner 8 is still on the way with 5.
    // Both units have the id 1, so a unit is identified by its owner and id together.
    AddShare(
        R"({"UnitId":1,"OwnerUserId":7,"TargetUserId":5,"CooperativeAttackId":1,"StateInTargetSector":{},
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":20}},"GeneralsSquad":{"GeneralIds":[3]}}})");
    AddShare(
        R"({"UnitId":1,"OwnerUserId":8,"TargetUserId":5,"CooperativeAttackId":1,"StateMovingForward":{},
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":5}}}})");
    AddShare(
        R"({"UnitId":2,"OwnerUserId":7,"TargetUserId":5,"CooperativeAttackId":2,"StateInTargetSector":{},
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":9}}}})");  // Unit 2 belongs to another attack.
    auto user = AppModel::EditUser();
    const DateTime departure = Start.AddMinutes(30);
    // At the departure time itself there is no event yet. A minute later there is one, and it
    // still carries the planned time.
    EXPECT_FALSE(EventSources::CooperativeAttacks(user, departure));
    const auto event = EventSources::CooperativeAttacks(user, departure.AddMinutes(1));
    ASSERT_TRUE(event);
    EXPECT_EQ(event->Time(), departure);
    const auto state = user.Alliance().CooperativeAttack().DispatchAttack(1);
    // The 40 and the 20 merge into one unit of 60. The 5 that came too late are dropped from the
    // list and not counted. The attack is gone, but it stays used up, so 1 is left and not 2.
    EXPECT_EQ(State(), "home 60; attacks 0, left 1; 9 in 5, 60 to 9");
    // The shares were waiting under order 5. The joint unit gets the order of a robbery instead.
    EXPECT_EQ(state->CreatedUnit->TroopsPayload->Order, TroopsOrderId::Robbery);
    EXPECT_TRUE(state->CreatedUnit->TroopsPayload->HasSupportGeneral(7, 3));
    // The distance of 600 at speed 10 gives 60 minutes.
    EXPECT_EQ(state->CreatedUnit->TravelTime(), TimeSpan::FromHours(1));
    user.Alliance().CooperativeAttack().UndoDispatchAttack(*state);
    // The undo brings back the separate shares, including the unit that was still travelling. They
    // are added behind the unit of the other attack, which never left the list.
    EXPECT_EQ(State(), "home 60; attacks 1, left 1; 9 in 5, 40 in 5, 20 in 5, 5 to 5");

    // The client can't calculate the travel time without the player's own troops.
    user.Units().Remove(user.Units().GetUnit(11));
    const auto before = State();
    // The exception has to come before anything is changed, as the equal state below shows.
    EXPECT_THROW(user.Alliance().CooperativeAttack().DispatchAttack(1), InvalidOperationException);
    EXPECT_EQ(State(), before);
    // The event copes with the same situation without throwing: it removes the attack and leaves
    // the units alone.
    EventSources::CooperativeAttacks(user, departure.AddMinutes(1))->Process(user, departure);
    EXPECT_EQ(State(), before.Replace("attacks 1", "attacks 0"));
}

TEST_F(CooperativeAttackTest, GeneralsLeaveEvenWithoutTroops) {
    Schedule();
    // The configuration is cloned so that its other parts stay as they are and the current one
    // isn't edited in place.
    const auto configuration = Clone(StaticData::Current());
    configuration->GeneralsData = FromNames<StaticGeneralsData>(R"({"GeneralsSpeed":20})");
    StaticData::SetCurrent(configuration, {});
    auto user = AppModel::EditUser();
    user.Units().GetUnit(11)->SetPayload(
        FromNames<TroopsPayload>(R"({"Order":5,"Troops":{"CountByType":{}},"GeneralsSquad":{"GeneralIds":[3]}})"));
    const auto unit = user.Alliance().CooperativeAttack().DispatchAttack(1)->CreatedUnit;
    ASSERT_TRUE(unit->TroopsPayload->HasNonSupportGenerals());
    // The player's own general travels as a general of the joint unit and not as support.
    EXPECT_EQ(unit->TroopsPayload->GeneralsSquad->GeneralIds[0], 3);
    // No troops set the pace here, so the generals' speed of 20 counts: 600 / 20 = 30 minutes.
    EXPECT_EQ(unit->TravelTime(), TimeSpan::FromMinutes(30));
}

TEST_F(CooperativeAttackTest, AttacksComeBackOneByOne) {
    auto user = AppModel::EditUser();
    auto& attacks = user.Alliance().CooperativeAttack();
    const auto state = [&] {
        const auto date = attacks.NextAvailableAttackDate();
        // The date is shown in minutes after Start, and -1 means that nothing is recovering.
        return Format("{0} {1}", attacks.GetAvailableAttacksCount(), date ? (*date - Start).TotalMinutes() : -1);
    };
    attacks.DecAttackCounter(true);
    AppModel::ServerTime().SetUtcNow(Start.AddMinutes(20));
    attacks.DecAttackCounter(true);
    // The first attack returns at minute 60. The second was used at minute 20 but starts to
    // recover only after the first, so it returns at 120 and not at 80.
    EXPECT_EQ(state(), "0 60");
    attacks.IncAttackCounter(true);
    // Giving one attack back removes the earlier date, and the one at 120 remains.
    EXPECT_EQ(state(), "1 120");
    attacks.IncAttackCounter(false);
    EXPECT_EQ(state(), "2 -1");
}

TEST_F(CooperativeAttackTest, MembersJoinWhereThereIsRoom) {
    const auto input = [](const char* more) {
        return FromNames<JoinCooperativeAttackInput>(
            String(std::string(R"({"InitiatorUserId":7,"CooperativeAttackId":4,"Troops":{"CountByType":{"1":10}})") +
                   more + "}"));
    };
    using Join = ActionSteps<JoinCooperativeAttackCmd>;
    // Without an OpenSlotId the player gets no free place, since both open slots are taken. The
    // value -1 makes the command ask for item 16000, which the player doesn't have. The valid slot
    // numbers are 0 to 2.
    EXPECT_EQ(New<Join>(input(""))->Refusal(), "Slot is busy");
    EXPECT_EQ(New<Join>(input(R"(,"OpenSlotId":-1)"))->Refusal(), "Item not exists:16000");
    EXPECT_EQ(New<Join>(input(R"(,"OpenSlotId":3)"))->Refusal(), "Invalid parameter slot id");
    // Until the server answers, the joining unit is a placeholder with 0 troops, and the 10 are
    // still counted at home. Joining doesn't use up one of the player's own two attacks.
    EXPECT_EQ(New<Join>(input(R"(,"OpenSlotId":2)"))->Try(State), "home 100; attacks 0, left 2; 0 to 7");

    auto user = AppModel::EditUser();
    const auto cmd = New<Join>(input(R"(,"OpenSlotId":2)"));
    cmd->PreEdit(user, input(R"(,"OpenSlotId":2)"));
    cmd->Accept(
        user, input(R"(,"OpenSlotId":2)"),
        FromNames<JoinCooperativeAttackOutput>(
            R"({"JoinedUnit":{
                    "UnitId":11,"OwnerUserId":5,"TargetUserId":7,"CooperativeAttackId":4,"StateMovingForward":{},
                    "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":10}}}},
                "OpenSlotPrice":{"GoldMoney":50}})"));
    // The answer replaces the placeholder with the real unit, moves the 10 troops out and charges
    // the 50 for the third slot: 70 - 50 = 20.
    EXPECT_EQ(State(), "home 90; attacks 0, left 2; 10 to 7");
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 20);

    // If a general goes alone, the server may send no troops.
    const auto general = FromNames<JoinCooperativeAttackInput>(
        R"({"InitiatorUserId":7,"CooperativeAttackId":4,"Generals":{"GeneralIds":[1]}})");
    // The answer has neither Troops nor OpenSlotPrice. Accept has to take both as nothing, so the
    // 20 GoldMoney stay.
    const auto alone = New<Join>(general);
    alone->PreEdit(user, general);
    alone->Accept(user, general,
                  FromNames<JoinCooperativeAttackOutput>(
                      R"({"JoinedUnit":{
                            "UnitId":12,"OwnerUserId":5,"TargetUserId":7,"CooperativeAttackId":4,
                            "StateMovingForward":{},"TroopsPayload":{"Order":5,"GeneralsSquad":{"GeneralIds":[1]}}}})"));
    EXPECT_EQ(user.Resources().Raw()->GoldMoney, 20);
}

TEST_F(CooperativeAttackTest, TheInitiatorDecidesOnHisOwn) {
    Schedule();
    AddShare(
        R"({"UnitId":1,"OwnerUserId":7,"TargetUserId":5,"CooperativeAttackId":1,"StateInTargetSector":{},
            "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":20}}}})");
    {
        // The unit alone doesn't occupy a slot, so player 7 is entered by hand. The block closes
        // the edit before the commands run.
        const auto user = AppModel::EditUser();
        user.Alliance().CooperativeAttack().FindUserCooperativeAttack(1)->Slots[1]->UserId = 7;
    }
    const auto slots = [] {
        const auto attack = AppModel::ReadUser().Alliance().CooperativeAttack().FindUserCooperativeAttack(1);
        const auto gold = AppModel::ReadUser().Resources().Raw()->GoldMoney;
        // A slot with a user is taken, one with just an opener is open, and one with neither is
        // closed.
        return Format("{0}; {1}", gold, String::Join(" ", attack->Slots.Select([](const auto& slot) {
                          return Format("{0}", slot->UserId ? "taken" : slot->OpenerId ? "open" : "closed");
                      })));
    };
    EXPECT_EQ(slots(), "70; taken taken closed");
    using Open = ActionSteps<OpenCooperativeAttackSlotCmd>;
    // The third slot costs 50, so 70 becomes 20. Try undoes this, which is why the following lines
    // start from 70 again.
    EXPECT_EQ(New<Open>(5, 1, 2)->Try(slots), "20; taken taken open");
    EXPECT_EQ(New<Open>(5, 1, 1)->Refusal(), "Slot is opened");
    // Opening a slot in the attack of player 7 costs the same 50, but the text still describes
    // attack 1, whose third slot stays closed.
    EXPECT_EQ(New<Open>(7, 4, 2)->Try(slots, false), "20; taken taken closed");

    using Exclude = ActionSteps<ExcludeUserFromAttackCmd>;
    // The slot goes back to open and not to closed, because its opener remains. The second line
    // shows that the 20 troops of player 7 leave the list as well.
    EXPECT_EQ(New<Exclude>(5, 1, 7)->Try(slots), "70; taken open closed");
    EXPECT_EQ(New<Exclude>(5, 1, 7)->Try(State), "home 60; attacks 1, left 1; 40 in 5");
    // Player 8 has no share in attack 1. In attack 4 the player isn't the initiator and may not
    // exclude others.
    EXPECT_EQ(New<Exclude>(5, 1, 8)->Refusal(), "User is not supporter");
    EXPECT_EQ(New<Exclude>(7, 4, 8)->Refusal(), "Cannot exclude other users unit");

    using Cancel = ActionSteps<CancelCooperativeAttackCmd>;
    // Cancelling gives the used attack back, so 2 are left, unlike after a departure. The guest's
    // unit goes at once, while the player's own 40 are still listed as waiting.
    EXPECT_EQ(New<Cancel>(5, 1)->Try(State), "home 60; attacks 0, left 2; 40 in 5");
    // The attack of player 7 isn't part of the player's own counters or units, so State is the
    // same as before.
    EXPECT_EQ(New<Cancel>(7, 4)->Try(State, false), State());
    const auto second = New<UserCooperativeAttack>();
    second->Id = 2;
    AppModel::EditUser().Alliance().CooperativeAttack().AddCooperativeAttack(second);
    const auto ids = [] {
        const auto attacks = AppModel::ReadUser().Alliance().CooperativeAttack().GetUserCooperativeAttacks();
        return String::Join(" ", attacks.Select([](const auto& attack) { return Format("{0}", attack->Id); }));
    };
    EXPECT_EQ(New<Cancel>(5, 1)->Try(ids), "2");  // the undo restores "1 2"
    // Sending at once is configured for level 2 of the technology, and the player has only level
    // 1.
    EXPECT_EQ(New<ActionSteps<SendCooperativeAttackCmd>>(1)->Refusal(), "Cannot send cooperative attack immediately");
}

}
}
