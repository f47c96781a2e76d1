/*
 * Runs alliance commands against a test server and checks that the client ends up with the
 * matching state. One fixture plays a recruit who leaves his alliance and founds another. The
 * other one rewrites the state on the server before it signs in, so that the player leads the
 * alliance and has a city, resources and an ally's attack to work with. Its commands form a list
 * of named deeds, which two tests run in different ways. The deeds look up ids only when they run,
 * because earlier deeds create the objects that later ones need.
 */
#include "base/text/Format.h"
#include "model/DeedsFixture.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceBonusCommands.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGetNotesCmd.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackCommands.h"
#include "model/alliance/CooperativeAttackTroopsCommands.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/alliance/GiveAllianceActivityBonusCmd.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeId.h"
#include "model/config/StaticAllianceData.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BuyCommands.h"
#include "model/economy/ConstructionCommands.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/map/TowerUpgradeCommands.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"

namespace vantrel {
namespace {

/// The player is a recruit of alliance 501, and has enough gold to found an alliance.
class AllianceServerTest : public DeedsFixture {
protected:
    AllianceServerTest() {
        SignIn();
        // Loads the note of alliance 501, the one that the player is in at the start.
        Run(New<AllianceGetNotesCmd>(List<int64_t>{501}));
    }

    // Returns -1 if the alliance was founded and the server's error code otherwise, so one
    // comparison covers both outcomes.
    static int32_t Found(const char* name, const char* shortName) {
        const auto fault = Run(New<CreateAllianceCmd>(name, shortName, "7")->DisableErrorPopup())->Response()->FaultDto;
        return fault ? fault->Code : -1;
    }
    static double Gold() { return AppModel::ReadUser().Resources().Raw()->GoldMoney; }
};

// The ids must match the players, buildings and general in the server's data.
constexpr int64_t Self = 1001, Ally = 1002, Enemy = 1003;
constexpr int64_t Barracks = 102, ResearchCenter = 104, General = 4;

/// The player leads alliance 501. An ally has scheduled a joint attack.
class AllianceLeaderServerTest : public DeedsFixture {
protected:
    // The order matters. The resources, the clock and the ally's attack are set first, then the
    // state is fetched, edited and posted back, and only then does the client sign in and load it.
    // The attack lies 3000 minutes ahead, which is 50 hours, so it is still pending during the
    // tests.
    AllianceLeaderServerTest() {
        server.Post("give", R"({"GoldMoney": 10000, "Money": 90000, "Titanite": 90000, "Uranium": 90000})");
        server.Post("clock", R"({"Advance": "1h"})");
        server.Post("attack", R"({"UserId": 1002, "LocationId": 2004, "Minutes": 3000})");
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        player->GameData->AllianceData->RankId = AllianceMemberRankId::Leader;
        // When a general attacks for the first time, the server sends the player's whole state. This would hide wrong
        // results of the client. So pretend that the general has attacked before.
        player->GameData->GeneralsData->LastUsedGeneralsByUsageType = {
            {static_cast<int32_t>(GeneralUsageType::SectorAttack), General}};
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignInWithAlliance();
        // The next level of the alliance's city requires two towers of level 3.
        constexpr int64_t SouthernTower = 2005, EasternTower = 2006;
        // The southern tower is listed twice and gets 2000 gold, while the eastern one gets 1000.
        // Together they use 3000 of the 10000 gold given above.
        for (const int64_t towerId : {SouthernTower, SouthernTower, EasternTower})
            Run(New<ContributeResourcesCmd>(towerId, *Resources::FromGoldMoney(1000), /*startUpgrade=*/false));
    }

    // The guard is returned together with the building, so the state stays readable for as long as
    // the caller uses the reference.
    static UserRef<SceneObject> Building(int64_t id) {
        const auto user = AppModel::ReadUser();
        return {user, user.Sector().GetBuilding(id)};
    }
    static Ref<AllianceActivityDayHistory> Yesterday() {
        return AppModel::ReadUser().Alliance().Activity().GetYesterdayHistory();
    }
    /// Returns the id of the joint attack that this player has scheduled, or 0.
    static int64_t AttackOf(int64_t initiator) {
        // The player's own attacks and those of the alliance are in separate lists whose entries
        // have different types. The id is called Id in the first and AttackId in the second.
        const auto user = AppModel::ReadUser();
        const auto& attacks = user.Alliance().CooperativeAttack();
        if (initiator == Self) {
            const auto own = attacks.GetUserCooperativeAttacks().FirstOrDefault();
            return own ? own->Id : 0;
        }
        const auto isHis = [&](const auto& attack) { return attack->InitiatorUserId == initiator; };
        const auto his = attacks.GetAllianceCooperativeAttacks().FirstOrDefault(isHis);
        return his ? his->AttackId : 0;
    }
    // TInput can be any input type with a Troops field. Each call makes new objects, so one deed
    // can't change the input of another.
    template <class TInput>
    static Ref<TInput> WithSoldiers(int64_t count) {
        const auto input = New<TInput>();
        input->Troops = New<Troops>();
        input->Troops->CountByType.Set(static_cast<int32_t>(TroopsTypeId::InfantryUnit1), count);
        return input;
    }
    // The general is the same one that the constructor enters as already used. With another
    // general, the server would send the whole state after the attack.
    static Ref<ScheduleCooperativeAttackInput> Plan() {
        const auto input = WithSoldiers<ScheduleCooperativeAttackInput>(10);
        input->TargetSectorId = Enemy;
        input->Generals = New<GeneralsSquad>(List<int64_t>{General});
        input->ScheduledMinutes = 60;
        return input;
    }
    static Ref<JoinCooperativeAttackInput> Share() {
        const auto input = WithSoldiers<JoinCooperativeAttackInput>(7);
        input->InitiatorUserId = Ally;
        // Looked up on each call, because the server assigns the id. It is 0 if the ally has no
        // attack at that moment.
        input->CooperativeAttackId = AttackOf(Ally);
        return input;
    }
    // The alias Help is declared further down. A method body may use it anyway, but WishOf has it
    // in its parameter list, so the alias has to stay above WishOf.
    int32_t AskForHelp(int64_t buildingId) {
        return Perform(New<AddSceneObjectRequestAllianceHelpCmd>(buildingId, false, "", Help::Buildings));
    }

    using Help = AllianceHelpRequestTypeId;
    /// Returns the id of the player's request for help of this type, or 0.
    static int64_t WishOf(Help type) {
        const auto user = AppModel::ReadUser();
        const auto wish = user.Alliance().Help().GetUserRequestsByTypeId(type, true).FirstOrDefault();
        return wish ? wish->Id : 0;
    }
    // Lists the deeds so that each comes after the ones it builds on. For example, "help with it"
    // needs the running upgrade of the barracks, and "a slot" and "no attack" need the attack that
    // was scheduled just before them. A new deed belongs behind whatever creates its object.
    Deeds All() {
        // The deeds run after this method has returned, so the lambda that uses this value has to
        // capture a copy and not a reference.
        const auto more = StaticData::Current()->AllianceData->AllianceExtensions[0];
        return {
            {"an upgrade", [this] { return Perform(New<UpgradeBuildingCmd>(Building(Barracks), false)); }},
            {"help with it", [this] { return AskForHelp(Barracks); }},
            {"less to help with",
             [this] { return Perform(New<BuyBuildingBoostCmd>(Building(Barracks), BoostItems{303})); }},
            {"another upgrade", [this] { return Perform(New<UpgradeBuildingCmd>(Building(ResearchCenter), false)); }},
            {"help with that", [this] { return AskForHelp(ResearchCenter); }},
            {"nothing to help with", [this] { return Perform(New<CancelBuyCmd>(Building(ResearchCenter))); }},
            {"a wish for titanite",
             [this] {
                 return Perform(New<AddResourcesRequestAllianceHelpCmd>(Resources::FromTitanite(100), 0, false, ""));
             }},
            {"a wish for soldiers",
             [this] { return Perform(New<AddReinforcementAllianceHelpRequestCmd>(0, false, "")); }},
            {"a wish for revenge",
             [this] {
                 // The 0 is an index into the configured durations, not a number of hours. The
                 // next deed finds this request again by its type.
                 return Perform(New<AddAttackRequestAllianceHelpCmd>(Help::AttackSector, Enemy, 0, true, "Now!"));
             }},
            {"no revenge", [this] { return Perform(New<RemoveRequestAllianceHelpCmd>(WishOf(Help::AttackSector))); }},
            {"an answer", [this] { return Perform(New<RespondAllianceHelpCmd>(1004, 3)); }},
            {"all answers",
             [this] {
                 return Perform(
                     New<RespondAllAllianceHelpCmd>(AllianceHelpWrapper::AllowedRespondAllRequestTypes()));
             }},
            {"the prize of a day", [this] { return Perform(New<GiveAllianceActivityBonusCmd>(Yesterday())); }},
            {"an achievement",
             [this] {
                 return Perform(New<AllianceAchievementApplyBonusCmd>(static_cast<AllianceAchievementTypeId>(2)));
             }},
            {"more members", [=, this] { return Perform(New<AllianceExtendCmd>(501, more)); }},
            {"the city's name", [this] { return Perform(New<RenameCityCmd>("Southport")); }},
            {"the city's growth", [this] { return Perform(New<BuyCashCmd>(true)); }},
            {"the end of it", [this] { return Perform(New<BoostCityUpgradeCmd>()); }},
            {"the city's research", [this] { return Perform(New<BuyTechPointsCmd>(CityAttack, true)); }},
            {"the end of that", [this] { return Perform(New<BoostTechnologyUpgradeCmd>(CityAttack)); }},
            {"an attack", [this] { return Perform(New<ScheduleCooperativeAttackCmd>(Plan())); }},
            {"a slot", [this] { return Perform(New<OpenCooperativeAttackSlotCmd>(Self, AttackOf(Self), 3)); }},
            {"no attack", [this] { return Perform(New<CancelCooperativeAttackCmd>(Self, AttackOf(Self))); }},
            {"a part in another", [this] { return Perform(New<JoinCooperativeAttackCmd>(Share())); }},
            {"no part", [this] { return Perform(New<ExcludeUserFromAttackCmd>(Ally, AttackOf(Ally), Self)); }},
        };
    }

    // Both deeds about research must name the same technology, since the second one finishes what
    // the first one starts.
    static constexpr int32_t CityAttack = 7;
};

TEST_F(AllianceLeaderServerTest, WhatThePlayerDoesIsAsOnTheServer) { TryEach(All()); }

// In another order a lookup may find nothing and pass 0 as the id. Client and server have to agree
// on the outcome of such a deed too.
TEST_F(AllianceLeaderServerTest, AnyOrderComesToTheSame) { TryInAnyOrder(All()); }

TEST_F(AllianceServerTest, APlayerLeavesAndFoundsHisOwn) {
    const auto code = [](ErrorCode error) { return static_cast<int32_t>(error); };
    // This changes the level in the client's state only. Nothing is posted to the server here.
    AppModel::EditUser().RawGameData()->Account->Level = 30;
    // A member can't found an alliance, so the same call succeeds only after LeaveAllianceCmd
    // below.
    EXPECT_EQ(Found("Iron Ring", "IR"), code(ErrorCode::Alliance_UserAlreadyInAlliance));
    EXPECT_FALSE(Run(New<LeaveAllianceCmd>(501))->Response()->FaultDto);
    EXPECT_FALSE(AppModel::ReadUser().Alliance().UserInAlliance());

    EXPECT_EQ(Found("  ", "IR"), code(ErrorCode::Alliance_InvalidName));
    // Read after the refused attempt, so the difference of 100 is the price of the one successful
    // founding.
    const double before = Gold();
    EXPECT_EQ(Found("Iron Ring", "IR"), -1);
    EXPECT_EQ(Gold(), before - 100);
    const auto user = AppModel::ReadUser();
    EXPECT_TRUE(user.Alliance().IsAllianceLead());
    // The name is read from the client's notes, which shows that founding also fills in the note
    // of the new alliance.
    EXPECT_EQ(AppModel::AllianceNotes()[*user.Alliance().UserAllianceId()]->Name, "Iron Ring");
}

/// If the client can't load the city, it tries again later.
TEST_F(AllianceLeaderServerTest, TheCityIsFetchedUntilItHasCome) {
    // Counts how often the method's name occurs in the server's log. The quotation marks keep
    // longer names that merely start the same way from being counted, and ++at moves past a match
    // so that it isn't found again.
    const auto fetches = [this] {
        const std::string log = server.Get("log");
        int32_t count = 0;
        for (size_t at = 0; (at = log.find("\"GetAllianceCity\"", at)) != log.npos; ++at) ++count;
        return count;
    };
    // Signing in may already have fetched the city, so the test compares with this count and not
    // with 0. Two more calls are the failed one and the repeated one.
    const int32_t before = fetches();
    server.Post("faults", R"([{"Method": "GetAllianceCity", "Code": 5}])");
    AppModel::EditUser().Alliance().City().LoadCity();
    // The first request fails. The client pauses before the next one, so let the time pass.
    vantrel::Await([&] { return fetches() >= before + 2; },
                   [&] {
                       // Each round moves the test's clock on by one second, so the pause passes
                       // without real waiting. Refresh() then gives the city a chance to send the
                       // next request.
                       clock->Advance(TimeSpan::FromSeconds(1));
                       AppModel::EditUser().Alliance().City().Refresh();
                   });
}

}
}
