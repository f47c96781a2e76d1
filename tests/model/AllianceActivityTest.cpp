/*
 * Checks the daily reward for an active alliance and the dates on which inactivity has
 * consequences. The constructor sets up two bonuses, signs the player in, sets the clock and then
 * fills in the alliance with two days of history. The clock decides which of these days is
 * yesterday and whether the leader counts as inactive, so the expected results hold only relative
 * to it.
 */
#include "base/text/Format.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/GiveAllianceActivityBonusCmd.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/AllianceSettings.h"
#include "support/ActionSteps.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// On March 2, the alliance was active enough for a reward of 10 gold and one item. Its leader hasn't played for days.
class AllianceActivityTest : public PlayerFixture {
protected:
    AllianceActivityTest() {
        Configure(
            R"("SceneObjectTypes":[],"BlackMarketData":{"Items":[{"Id":500},{"Id":16000}]},"OrvandiAllianceId":99,)"
            R"("AllianceActivity":{"BonusInfos":[
                   {"RequiredActivityPercent":50,"RequiredAllianceSize":2,
                    "Prize":{"Resources":{"GoldMoney":10},"BlackMarketItems":{"500":1}}},
                   {"RequiredActivityPercent":60,"RequiredAllianceSize":9}]})");
        SetFeatures({SignInParameter<AllianceActivitySettings>(
            "alliance_activity_settings",
            R"({"Enabled":1,"RemoveInactiveAllianceEnabled":1,"DemotionInactiveLeaderEnabled":1,
                "AllianceShutdownDaysDelay":3,"ActivationShutdownPercent":50,"InactiveUserStatusDelayDays":2,
                "DemotionInactiveLeaderDelayDays":4})")});
        SignIn(
            R"({"Account":{"Resources":{}},"CommonData":{},"ConstructionData":{},
                "AllianceData":{"AllianceId":3,"RankId":50}})");
        auto user = AppModel::EditUser();
        user.Normalization().SetTime(DateTime(2026, 3, 3, 10));
        // The dates are milliseconds since 1970 in UTC. 1771977600000 is February 25, 2026, and
        // the histories belong to March 1 and 2. On March 3, yesterday is the second one: its 60
        // percent and 5 members meet the first bonus, but the other bonus needs 9 members.
        user.Alliance().Initialize(FromNames<Alliance>(
            R"({"Id":3,
                "GameData":{
                    "MembershipData":{"Members":[{"UserId":7,"RankId":10,"LastActivityDate":1771977600000}]},
                    "ActivityData":{"LastActivityDate":1772409600000,"Histories":[)"
            R"({"Date":1772323200000,"AllianceSize":5,"ActivityPercent":90,"Closed":1},
               {"Date":1772409600000,"AllianceSize":5,"ActivityPercent":60,"Closed":1}]}}})"));
    }
};

TEST_F(AllianceActivityTest, YesterdaysBonusIsClaimedOnce) {
    using Claim = ActionSteps<GiveAllianceActivityBonusCmd>;
    const auto yesterday = AppModel::ReadUser().Alliance().Activity().GetYesterdayHistory();
    const auto state = [] {
        const auto user = AppModel::ReadUser();
        return Format("{0} {1} {2}", user.Resources().Raw()->GoldMoney, user.BlackMarket().GetItemsCount(500),
                      user.Alliance().Activity().HasActiveAward());
    };
    EXPECT_EQ(New<Claim>(yesterday)->Try(state), "10 0 False");
    const auto other = New<AllianceActivityDayHistory>(*yesterday);
    other->ActivityPercent = 99;
    EXPECT_EQ(New<Claim>(other)->Refusal(), "Reward has already been claimed.");
    // The bonus is already claimed, yet the refusal now speaks of a missing award, so an open day
    // is turned away before the claim matters.
    yesterday->Closed = false;
    EXPECT_EQ(New<Claim>(yesterday)->Refusal(), "No active awards found.");
}

TEST_F(AllianceActivityTest, WhoStaysAwayLosesHisPlace) {
    auto user = AppModel::EditUser();
    const auto& activity = user.Alliance().Activity();
    EXPECT_EQ(activity.GetClanShutdownTime(), DateTime(2026, 3, 6));
    // February 25 itself doesn't count. After two more days the leader is inactive from February
    // 28, and four days later it is March 4. In the same way, the shutdown above comes three full
    // days after March 2.
    EXPECT_EQ(activity.GetClanLeaderReelectionTime(), DateTime(2026, 3, 4));
    // This is the last hour before the leader becomes inactive, so there is no date yet.
    // `activity` follows the new time without being fetched again.
    user.Normalization().SetTime(DateTime(2026, 2, 27, 23));
    EXPECT_FALSE(activity.GetClanLeaderReelectionTime());
}

}
}
