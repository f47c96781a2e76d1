/*
 * Runs the commands that promote a tier of troops, hurry the promotion and spend its points,
 * against a real game server with a clock that stands still. Each command returns a number, either
 * Done or an error code, whether the app or the server refused it. The tests post faults to make
 * the server refuse, then compare the tier before and after to see that a failed command is
 * undone. The last test sends no command and asks the wrapper directly.
 */
#include "base/Clone.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierCommands.h"
#include "model/army/TroopsTierNotifications.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ErrorCode.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

constexpr int32_t Tier = 2, Troops = 3;  // troops for attacks, and their tier

/// The tier has three levels. The second level needs 100 points of battle experience and one level-up point. The third
/// level needs 300 points and two level-up points.
class TroopsTierServerTest : public GameServerFixture {
protected:
    // The clock member is created before this body runs, so the sign-in already uses it. Troop
    // levels are switched on afterwards, on a clone of the data that are current by then.
    TroopsTierServerTest() : GameServerFixture({"--rate", "0", "--without", "troops_cross_kind"}) {
        SignIn({"troops_levels_enabled"});
        StaticData::SetCurrent(Clone(StaticData::Current()), {.TroopsLevels = true});
    }

    static int32_t Upgrade(int32_t tierId = Tier) { return Do(New<UpgradeTroopsTierCmd>(tierId)); }
    // Experience adds up over calls: 99 and then 1 make 100.
    static void GiveExperience(double experience) {
        AppModel::EditUser().TroopsLevels().AddBattleExperience(Tier, experience);
    }
    // This is the app's own record and not a copy, so a test can change the tier through it. The
    // server doesn't learn of such changes. A missing record is created.
    static Ref<TroopsTierObjLevelInfo> Held() { return AppModel::EditUser().TroopsLevels().GetOrInitLevelInfo(Tier); }
    // One string holds all that a command may change in the tier, so a single comparison shows a
    // leftover of a failed command or a difference from the server.
    static String Describe(const TroopsTierObjLevelInfo& tier) {
        return Format("{0} until {1}: {2} {3} {4}", tier.Level(), ConstructionObjInfo::FinishTimeOf(tier),
                      tier.AttackBonus, tier.DefenceBonus, tier.UnappliedPoints);
    }

    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

TEST_F(TroopsTierServerTest, AnUpgradeTakesExperiencePointsAndTime) {
    EXPECT_EQ(Upgrade(77), static_cast<int32_t>(ErrorCode::TroopsTiers_InvalidTierId));
    GiveExperience(99);
    EXPECT_EQ(Upgrade(), static_cast<int32_t>(ErrorCode::TroopsTiers_NotEnoughBattleExperience));
    GiveExperience(1);

    // A fault without a count strikes once: this upgrade gets code 5, and the next one goes
    // through.
    server.Post("faults", R"([{"Code": 5}])");
    EXPECT_EQ(Upgrade(), 5);
    const auto points = [] { return AppModel::ReadUser().TroopsLevels().LevelUpPoints(); };
    const int32_t before = points();
    // The refused upgrade must not leave the tier under construction, or the next attempt would be
    // turned down as already upgrading.
    EXPECT_FALSE(TroopsLevelWrapper::IsTroopUpdateInProgress(Held()));

    EXPECT_EQ(Upgrade(), Done);
    EXPECT_EQ(points(), before - 1);
    const auto& construction = *Held()->ConstructionInfo;
    EXPECT_EQ((*construction.ConstructionFinishTime - *construction.ConstructionStartTime).TotalSeconds(), 3600);
    // The app has applied the upgrade by itself, so its record is compared with the one that the
    // server stored.
    EXPECT_EQ(Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))
                            ->GameData->TroopsData->TiersLevelInfo[Tier]),
              Describe(*Held()));
    EXPECT_EQ(Upgrade(), static_cast<int32_t>(ErrorCode::TroopsTiers_TierIsAlreadyUpgrading));

    // The player is notified once of the new rank, even after paying to finish the promotion at once.
    EXPECT_EQ(Do(New<BuyTroopsTierLevelBoostCmd>(Tier)), Done);
    int32_t notices = 0;
    // The queue is emptied to the end, because other notifications may stand before or after the
    // one that is counted.
    while (const auto notification = AppModel::EditUser().Notifications().Dequeue())
        notices += notification.As<TroopsTierUpgradeFinishedNotification>() != nullptr;
    EXPECT_EQ(notices, 1);
}

TEST_F(TroopsTierServerTest, ABoostThatFailsLeavesTheUpgradeRunning) {
    const auto boost = [](std::optional<int32_t> itemId) { return Do(New<BuyTroopsTierLevelBoostCmd>(Tier, itemId)); };
    // No upgrade has been started yet, so there is nothing to hurry.
    EXPECT_EQ(boost({}), static_cast<int32_t>(ErrorCode::TroopsTiers_TierIsNotFound));
    GiveExperience(100);
    Upgrade();
    const auto before = Describe(*Held());
    // With the count 0 the fault stays in force, so it meets both boosts below, the one without an
    // item and the one with it.
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    EXPECT_EQ(boost({}), 5);
    EXPECT_EQ(boost(303), 5);
    // The finish time is part of the description, so this also proves that the upgrade wasn't
    // shortened.
    EXPECT_EQ(Describe(*Held()), before);
    // The upgrade is ended only in the app. A boost then has no running upgrade to work on and
    // gets another code than the server's 5.
    Held()->ConstructionInfo->Finish();
    EXPECT_EQ(boost({}), static_cast<int32_t>(ErrorCode::Unknown));
}

TEST_F(TroopsTierServerTest, OnlyPointsThatThereAreCanBeApplied) {
    constexpr auto TooMany = static_cast<int32_t>(ErrorCode::TroopsTiers_CanNotDistributeMorePointsThanUnapplied);
    const auto distribute = [](int32_t attack, int32_t defence) {
        return Do(New<DistributeUpgradePointsCmd>(Tier, attack, defence));
    };
    EXPECT_EQ(distribute(1, 0), TooMany);
    // The arguments of distribute are the new totals and not additions. With 2 points applied and
    // 5 free, a total from 2 to 7 can be paid for: 1 would take a point back, and 8 would need 6
    // free points.
    Held()->UnappliedPoints = 5;
    Held()->AttackBonus = 2;
    const struct {
        int32_t Attack, Defence;
        ErrorCode Refusal;
    } cases[] = {
        {0, 0, ErrorCode::TroopsTiers_WrongPointsCountToDistribute},
        {-1, 0, ErrorCode::TroopsTiers_WrongPointsCountToDistribute},
        {3, 1, ErrorCode::TroopsTiers_CanNotApplyDefencePointsOnAttackingTroops},
        {1, 0, ErrorCode::TroopsTiers_CanNotSubtractAlreadyDistributedPoints},
        {8, 0, ErrorCode::TroopsTiers_CanNotDistributeMorePointsThanUnapplied},
    };
    for (const auto& each : cases) EXPECT_EQ(distribute(each.Attack, each.Defence), static_cast<int32_t>(each.Refusal));
    const auto before = Describe(*Held());
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    // 7 uses exactly the 5 free points, so it passes the checks and reaches the server, whose
    // refusal must then be undone.
    EXPECT_EQ(distribute(7, 0), 5);
    // Going down from 2 to 1 is a matter for this command, but it needs an item that the player
    // doesn't have.
    EXPECT_EQ(Do(New<RedistributeUpgradePointsCmd>(Tier, 1, 0)),
              static_cast<int32_t>(ErrorCode::BlackMarket_CannotFindItem));
    EXPECT_EQ(Describe(*Held()), before);
}

TEST_F(TroopsTierServerTest, TellsWhatIsMissing) {
    GiveExperience(150);
    auto user = AppModel::EditUser();
    auto& tiers = user.TroopsLevels();
    // Without a stored number the points follow from the account level, which gives 14 at level
    // 12.
    user.RawGameData()->Account->LevelUpPoints.reset();
    user.RawGameData()->Account->Level = 12;
    const auto second = tiers.GetTierTypeLevelInfo(Tier, 2), third = tiers.GetTierTypeLevelInfo(Tier, 3);
    // 150 points of experience cover the 100 of the second level but not the 300 of the third.
    // There is no fourth level to reach.
    EXPECT_TRUE(tiers.IsTroopCanUpgradeRightNow(2, Troops));
    EXPECT_FALSE(tiers.IsTroopCanUpgradeRightNow(3, Troops));
    EXPECT_FALSE(tiers.IsTroopCanUpgradeRightNow(4, Troops));
    EXPECT_EQ(tiers.GetMissingBattleExperience(third, Tier), 150);
    EXPECT_EQ(tiers.GetXpReadyTierIds().Count(), 1);
    // The record belongs to the same user, so the next question already sees the new level: now
    // 300 points are needed, and the tier is no longer ready.
    tiers.GetOrInitLevelInfo(Tier)->ConstructionInfo->Level = 2;
    EXPECT_EQ(tiers.GetXpReadyTierIds().Count(), 0);
    tiers.GetOrInitLevelInfo(Tier)->ConstructionInfo->Level = 6;  // This is the last level.
    EXPECT_EQ(tiers.GetXpReadyTierIds().Count(), 1);
    EXPECT_EQ(tiers.GetMaxUpgradePoints(Tier), 11);

    EXPECT_EQ(tiers.GetTotalLevelUpPointsOnLevel(3), 3);
    EXPECT_EQ(tiers.GetTotalLevelUpPointsOnLevel(12), 14);
    EXPECT_EQ(tiers.GetTotalLevelUpPointsOnLevel(99), 90);
    // This leaves 14 - 13 = 1 point, enough for the second level and one short for the third.
    tiers.RemoveLevelUpPoints(13);
    EXPECT_EQ(tiers.GetMissingLevelUpPoints(second), 0);
    EXPECT_EQ(tiers.GetMissingLevelUpPoints(third), 1);
    // Removing more points than are left stops at zero.
    tiers.RemoveLevelUpPoints(5);
    EXPECT_EQ(tiers.LevelUpPoints(), 0);
}

}
}
