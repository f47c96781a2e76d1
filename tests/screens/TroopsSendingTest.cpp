/*
 * Checks what a player learns before sending a march or inviting others: which alert forbids an
 * action, how strong an attack is, which losses to expect and how many deposits may still be
 * occupied. Each test builds its state from JSON, with SignIn() for the player and, where the
 * game's rules matter, Configure() before it. It then asks one helper and compares the answer.
 */
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Unit.h"
#include "model/map/DynamicMinesConfiguration.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/player/UserGameData.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "screens/troops/sending/SendingRules.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TroopsSendingTest = PlayerFixture;

/// The time is 1000 seconds after the epoch. The player belongs to the alliance 3.
TEST_F(TroopsSendingTest, ThePlayerLearnsWhatForbidsAnAction) {
    using enum TroopsSendingHelper::Checks;
    // An empty Reason means that the check raises no alert. Without an alliance, the check for a
    // city reports the missing alliance, not the missing city. A trial lasts while its end is
    // later than the current time, which is 1000000 ms: an end at 1000001 still forbids the
    // action, an end at exactly 1000000 doesn't. UserInAlliance ignores the trial.
    const struct {
        const char* Membership;
        TroopsSendingHelper::Checks Check;
        const char* Reason;
    } cases[] = {
        {R"({})", UserInAlliance, "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance"},
        {R"({})", HasAllianceCity, "popups-globalMapAllianceSectorMenuContext-alerts-hasntAlliance"},
        {R"({"AllianceId":3,"RankId":10})", HasAllianceCity,
         "popups-globalMapAllianceCityMenuContext-alerts-hasntAllianceCity"},
        {R"({"AllianceId":3,"RankId":10})", UserInAlliance, ""},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000001})", IsTrial,
         "popups-globalMapAllianceCityMenuContext-alerts-isTrial"},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000000})", IsTrial, ""},
        {R"({"AllianceId":3,"RankId":10,"TrialFinishExpectedDate":1000001})", UserInAlliance, ""},
    };
    SignIn(R"({"NormalizationTime":1000000,"AllianceData":{"AllianceId":3,"RankId":10}})");
    auto user = AppModel::EditUser();
    // The alliance's data is empty, so HasAllianceCity fails even for a member.
    user.Alliance().Initialize(FromNames<Alliance>(R"({"Id":3,"GameData":{}})"));
    for (const auto& [membership, check, reason] : cases) {
        // Each case replaces the whole membership, so nothing from the case before it, such as a
        // trial, remains.
        user.RawGameData()->AllianceData = FromNames<UserAllianceData>(membership);
        // The key starts empty because TryGetAlert() reports the reason through it. A check that
        // passes must leave it empty.
        TroopsSendingHelper::ChecksInfo info{.CheckList = {check}, .LocalizeKey = ""};
        // `*reason` is the first character of the text and is 0 if the text is empty, so an alert
        // is expected just when there is a reason.
        EXPECT_EQ(TroopsSendingHelper::TryGetAlert(user, info), *reason != 0) << membership;
        EXPECT_EQ(info.LocalizeKey, reason) << membership;
    }
}

TEST_F(TroopsSendingTest, LeadersAndDeputiesInviteOthers) {
    SignIn(R"({"AllianceData":{"AllianceId":3}})");
    auto user = AppModel::EditUser();
    // No members are listed against the limit of 5, so a lack of room can't explain a refusal.
    // Only the rank changes between the cases.
    user.Alliance().Initialize(FromNames<Alliance>(R"({"Id":3,"GameData":{"MembershipData":{"MembersLimit":5}}})"));
    using enum AllianceMemberRankId;
    for (const auto& [rank, reason] :
         {std::pair{Leader, LockInviteReasons::None}, {Deputy, LockInviteReasons::None},
          {Procurator, LockInviteReasons::CantInvite}}) {
        user.RawGameData()->AllianceData->RankId = rank;
        EXPECT_EQ(AllianceHelper::CheckCanInviteToAlliance(user, 9, 10), reason) << ToString(rank).View();
    }
}

/// An item makes joint attacks stronger. A march without troops of other players isn't a joint attack.
TEST_F(TroopsSendingTest, AnAttackIsOnlyStrongerIfOthersHaveJoined) {
    Configure(
        R"("SceneObjectTypes":[{"Id":1,"TroopsInfo":{"KindId":0,"LevelInfos":[{"BattleParameters":{"Attack":10}}]}}],
           "BlackMarketData":{"Items":[{"Id":40,"CoopAttackOffenceBonusData":{"Power":50}}]})");
    SignIn("{}");
    const auto attack = [](const std::string& supporters) {
        const auto unit = FromNames<Unit>(
            R"({"OwnerUserId":5,"TargetUserId":9,"UsedBlackMarketItems":[40],
                "TroopsPayload":{"Order":1,"Troops":{"CountByType":{"1":2}},"SupportTroops":[)" + supporters + "]}}");
        return TroopsParametersHelper::GetOwnPower(AppModel::ReadUser(), *unit).Attack;
    };
    // Two own troops with an attack of 10 make 20, and the bonus of 50 percent makes it 30. If the
    // supporter's troop counted as well, the bonus would lead to 45.
    EXPECT_EQ(attack(R"({"OwnerUserId":7,"Troops":{"CountByType":{"1":1}}})"), 30);
    EXPECT_EQ(attack(""), 20);
}

/// The player sends a part of the army against enemies of the lowest strength.
TEST_F(TroopsSendingTest, ForecastsLowerLossesAgainstWeakEnemiesOfTheFutureCity) {
    Configure(R"("SceneObjectTypes":[
        {"Id":1,"TroopsInfo":{"KindId":0,"GroupId":0,"LevelInfos":[{"BattleParameters":{"Attack":10}}]}},
        {"Id":10001,"TroopsInfo":{"KindId":0,"GroupId":30,"LevelInfos":[{"BattleParameters":{"Attack":10}}]}}],
        "RaidData":{"RaidLocationTypes":[{"Id":1,"KindId":0},{"Id":2,"KindId":2}]})");
    SignIn(R"({"TroopsData":{"Troops":{"CountByType":{"1":100,"10001":100}}},
        "RaidData":{"Locations":[{"Id":7,"TypeId":1,"Strength":1},{"Id":8,"TypeId":2,"Strength":1}]}})");
    const auto user = AppModel::ReadUser();
    const auto forecast = [&](int64_t raidId, int32_t troopsTypeId, int64_t count) {
        const auto state = New<TroopsSendingState>(
            TroopsFilterSettings::OnRaidLocation(raidId, TroopsOrderId::Robbery), TroopsFilterCategories::ThisUserAll);
        return SendingRules(user, *state).ForecastLosses(*user.Raids().Get(raidId), {{troopsTypeId, count}});
    };
    // A lower number means lower losses. Sending 30 troops instead of all 100 raises it from 1 to
    // 3. At location 8, whose type has another kind, 30 troops are enough for a 1, and sending
    // just 3 leads to a 4.
    EXPECT_EQ(forecast(7, 1, 100), 1);
    EXPECT_EQ(forecast(7, 1, 30), 3);
    EXPECT_EQ(forecast(8, 10001, 30), 1);
    EXPECT_EQ(forecast(8, 10001, 3), 4);
}

/// The player can occupy three deposits. GetHarvestCount() returns how many of them are left for a march to `mine`. It
/// ignores other marches to `mine`, marches home, and marches of other players.
TEST_F(TroopsSendingTest, SeveralMarchesToOneDepositCountOnce) {
    SignInResultDto result;
    result.SignInParameters = List<String>::New();
    result.DynamicMinesConfiguration = FromNames<DynamicMinesConfiguration>(R"({"OccupiedMinesDefaultLimit":3})");
    AppModel::Settings().SetFeatures(New<FeatureSettings>(result));
    // A negative target is the Id of a deposit with its sign changed: -7 is deposit 7.
    SignIn(R"({"WorldData":{"Units":[
        {"UnitId":1,"OwnerUserId":5,"TargetUserId":-7,"TroopsPayload":{"Order":3},"StateInTargetSector":{}},
        {"UnitId":2,"OwnerUserId":5,"TargetUserId":-7,"TroopsPayload":{"Order":3},"StateMovingForward":{}},
        {"UnitId":3,"OwnerUserId":5,"TargetUserId":-8,"TroopsPayload":{"Order":3},"StateMovingForward":{}},
        {"UnitId":4,"OwnerUserId":5,"TargetUserId":-9,"TroopsPayload":{"Order":3},"StateMovingBack":{}},
        {"UnitId":5,"OwnerUserId":6,"TargetUserId":-9,"TroopsPayload":{"Order":3},"StateMovingForward":{}}]}})");
    for (const char* deposit : {R"({"Id":7,"MineInfo":{"Resources":1}})", R"({"Id":8,"MineInfo":{"Resources":1}})",
                                R"({"Id":9,"MineInfo":{"Resources":1}})"})
        AppModel::LocationNotes().Update(FromNames<LocationNote>(deposit));
    DynamicMineInfo mine;
    // For deposit 7, only unit 3 counts, since units 1 and 2 go to that deposit itself: 3 - 1 = 2.
    // For deposit 9, units 1 and 2 count as one and unit 3 as another: 3 - 2 = 1.
    for (const auto& [id, count] : {std::pair(7, 2), std::pair(9, 1)}) {
        mine.Id = id;
        EXPECT_EQ(TroopsSendingHelper::GetHarvestCount(AppModel::ReadUser(), mine), count) << id;
    }
}

TEST_F(TroopsSendingTest, BothLimitsOfADepositsLevelsMayAttackIt) {
    SignIn(R"({"Account":{"Level":10}})");
    // The player's level 10 is the lower limit in the first case and the upper limit in the
    // second, so both limits are inclusive.
    for (const char* deposit : {R"({"Id":7,"MineInfo":{"AttackersMinimalLevel":10,"AttackersMaximalLevel":12}})",
                                R"({"Id":7,"MineInfo":{"AttackersMinimalLevel":8,"AttackersMaximalLevel":10}})"}) {
        AppModel::LocationNotes().Update(FromNames<LocationNote>(deposit));
        EXPECT_TRUE(LocationsHelper::ValidateMineAttackerLevel({}, 7)) << deposit;
    }
}

}
}
