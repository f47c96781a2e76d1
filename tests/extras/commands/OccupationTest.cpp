/*
 * Checks how the player collects resources from occupied players, chooses what they deliver and
 * lets them go. The clock stands still and At() sets it in hours, so waiting times are exact. Do()
 * runs a command through ActionSteps and gives either the text of State() or the message of the
 * refusal, which lets one string comparison cover both outcomes.
 */
#include "base/text/Format.h"
#include "extras/commands/OccupationCommands.h"
#include "model/map/OccupationWrapper.h"
#include "model/map/OccupiedUserNoteManager.h"
#include "model/map/UserOccupationData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "support/ActionSteps.h"
#include "support/EndModel.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

/// The player last collected uranium from player 7 at midnight. Each hour brings 225 uranium, and at most two hours
/// count. Player 8 has just been occupied.
class OccupationTest : public PlayerFixture {
protected:
    void TearDown() override { EndModel(); }  // Without a server, running commands end late.

    OccupationTest() {
        At(0);
        // The settings and the time are in place before SignIn() loads the player. The
        // LastCollectionTime below is in milliseconds since 1970: 1772323200000 is midnight UTC on
        // 1 March 2026, the same moment as At(0).
        SetFeatures({SignInParameter<OccupationSettings>(
            "occ",
            R"({"MaximumOccupiedUsers":2,"CollectionStartDelayHours":2,"MinimumCollectionPeriod":1,
                "MaximumCollectionPeriod":2,"MaximumCollectedResourcesPerHour":200})")});
        SignIn(
            R"({"Account":{"Resources":{}},
                "OccupationData":{"UserOccupationInfos":[
                    {"UserId":7,"CollectionFactor":1.5,"LastCollectionTime":1772323200000,"ResourceTypeId":1,"State":2},
                    {"UserId":8,"ResourceTypeId":1,"State":1}]}})");
        AppModel::OccupiedUserNotes().Update(FromNames<OccupiedUserNote>(R"({"Id":7,"Level":10})"));
    }

    // Hours count from midnight and may be fractions: 0.9 is 00:54.
    static void At(double hours) { AppModel::ServerTime().SetUtcNow(DateTime(2026, 3, 1).AddHours(hours)); }
    /// Returns the occupied players with their resource types, and the uranium: "7: 1, 8: 1; 0 uranium".
    static String State() {
        const auto user = AppModel::ReadUser();
        const auto infos = user.Occupation().UserOccupationInfos().OrderBy(&UserOccupationInfo::UserId);
        return Format("{0}; {1} uranium", String::Join(", ", infos.Select([](const auto& info) {
                          return Format("{0}: {1}", info->UserId, static_cast<int32_t>(info->ResourceTypeId));
                      })),
                      user.Resources().Raw()->Uranium);
    }
    template <class TCmd, class... Args>
    static String Do(Args... args) {
        return New<ActionSteps<TCmd>>(args...)->Try(&State, !std::is_same_v<TCmd, OccupationCollectResourcesCmd>);
    }

    // Members are initialized before the constructor's body runs, so the stepped clock is already
    // in use when At(0) is called there.
    const Using<SteppedClock> clock{New<SteppedClock>()};
};

TEST_F(OccupationTest, CollectsWhatHasGathered) {
    // The comma sets the time first and then runs the command at that time.
    const auto collect = [](double hours, int64_t id) { return At(hours), Do<OccupationCollectResourcesCmd>(id); };
    // The time is measured from the last collection at hour 0. With a minimum period of 1, 0.9
    // hours are refused and exactly one hour is enough.
    EXPECT_EQ(collect(0.9, 7), "Too early to collect resources");
    EXPECT_EQ(collect(1, 7), "7: 1, 8: 1; 225 uranium");
    EXPECT_EQ(collect(5, 7), "7: 1, 8: 1; 450 uranium");
    // Player 8 is in the list but has State 1 and no collection time, so even hour 5 is too early.
    // Player 9 isn't in the list at all, which gives another message.
    EXPECT_EQ(collect(5, 8), "Too early to collect resources");
    EXPECT_EQ(collect(5, 9), "User is not occupied");
}

TEST_F(OccupationTest, ChoosesWhatToCollectAndLetsPlayersGo) {
    EXPECT_EQ(Do<OccupationSetCmd>(7, ResourceTypeId::Titanite), "7: 2, 8: 1; 0 uranium");
    EXPECT_EQ(Do<OccupationSetCmd>(7, ResourceTypeId::Uranium), "User is already occupied");
    // The resource is checked before the occupation: for the same player 7, uranium is refused
    // because he is already occupied, but money because of its type.
    EXPECT_EQ(Do<OccupationSetCmd>(7, ResourceTypeId::Money), "Only uranium or titanite can be collected");
    // Players 7 and 8 already fill the limit of MaximumOccupiedUsers, which is 2, so a third is
    // refused.
    EXPECT_EQ(Do<OccupationSetCmd>(9, ResourceTypeId::Uranium), "Occupied users limit reached");
    EXPECT_EQ(Do<OccupationRemoveCmd>(7), "8: 1; 0 uranium");
}

}
}
