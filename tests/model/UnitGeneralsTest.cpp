/*
 * Checks how the client learns which generals march in a unit, and when it forgets them. Requests
 * go through replaced threads, web and clock, so the test decides when queued work runs, when an
 * answer arrives and how much time passes. Results are then handed to UpdateGenerals directly and
 * read back through the unit they belong to.
 */
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/GetGeneralsByUserCmd.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/UserWorldData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/CmdFixture.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class UnitGeneralsTest : public GameServerFixture {
protected:
};

TEST_F(UnitGeneralsTest, AreAskedForUntilTheyAreKnown) {
    SignIn({"generals_enabled"});
    // Work waits here until RunAll, and requests wait in web->sent until Answer. That makes the
    // state between a request and its answer visible.
    const auto threads = New<HeldThreads>();
    const auto web = New<HeldWeb>();
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const Using<IThreads> usingThreads(threads);
    const Using<IWeb> usingWeb(web);

    const auto attack = New<Unit>();
    attack->UnitId = 1;
    attack->OwnerUserId = 77;
    attack->TargetUserId = AppModel::UserId();
    attack->TroopsPayload = New<TroopsPayload>();
    attack->TroopsPayload->Order = TroopsOrderId::Attack;
    attack->TroopsPayload->GeneralsSquad = New<GeneralsSquad>(List<int64_t>{5, 6});
    const auto support = New<SupportGeneralsSquad>();
    support->OwnerId = 78;
    support->Squad = New<GeneralsSquad>(List<int64_t>{7});
    attack->TroopsPayload->SupportGenerals = {support};
    AppModel::EditUser().RawGameData()->WorldData->Units = {attack};
    // Returns the number of requests sent since the start, not just by this call. An unchanged
    // number therefore means that no new request was made.
    const auto update = [&] {
        AppModel::EditUser().Generals().TryUpdateGenerals();
        threads->RunAll();
        return web->sent.size();
    };
    EXPECT_EQ(update(), 1u);
    // Ids are grouped by the owner of the generals: 5 and 6 come from the unit's own squad, 7 from
    // the support squad of player 78.
    EXPECT_EQ(web->sent[0]->Body, R"({"g":{"77":[5,6],"78":[7]}})");
    EXPECT_EQ(update(), 1u);  // Only one request runs at a time.
    web->Answer(404);
    // The refusal is handled in queued work too, so it has to run before the next update.
    threads->RunAll();
    EXPECT_EQ(update(), 1u);  // After a refusal, the client waits before the next request.
    clock->Advance(TimeSpan(0, 1, 0));
    EXPECT_EQ(update(), 2u);
    web->Answer(404);
    threads->RunAll();

    // The target must be the id of the signed-in player, as in the unit above, because the result
    // names its unit by id, owner and target.
    const auto known = FromNames<GeneralsResultDto>(
        String(R"({"UnitRef":{"UnitId":1,"OwnerUserId":77,"TargetUserId":)" + std::to_string(AppModel::UserId()) +
               R"(},"Generals":[{"Id":5},{"Id":6}],"SupportiveGenerals":{"78":[{"Id":7}]}})"));
    AppModel::EditUser().Generals().UpdateGenerals({known});
    EXPECT_EQ(update(), 2u);
    EXPECT_EQ(AppModel::ReadUser().Generals().GetUnitGenerals(*attack).Count(), 2);
    EXPECT_EQ(AppModel::ReadUser().Generals().GetUnitSupportGenerals(*attack)[78].Count(), 1);
    // Once the unit has left the world data, the next update drops its generals, although the test
    // still holds the unit itself.
    AppModel::EditUser().RawGameData()->WorldData->Units.Clear();
    update();
    EXPECT_FALSE(AppModel::ReadUser().Generals().GetUnitGenerals(*attack));
    EXPECT_FALSE(AppModel::ReadUser().Generals().GetUnitSupportGenerals(*attack));
}

// The unit is never added to the player's world data. Its generals must still survive
// TryUpdateGenerals, unlike those of the removed attack above, which was aimed at a player and not
// at a negative target id.
TEST_F(UnitGeneralsTest, StayKnownInUnitsThatWereLoadedWithALocation) {
    SignIn({"generals_enabled"});
    const auto unit = FromNames<Unit>(R"({"UnitId":1,"OwnerUserId":77,"TargetUserId":-9,
        "TroopsPayload":{"GeneralsSquad":{"GeneralIds":[5]},"SupportGenerals":[{"OwnerId":78,"Squad":{"GeneralIds":[7]}}]}})");
    const auto loaded = FromNames<GeneralsResultDto>(R"({"UnitRef":{"UnitId":1,"OwnerUserId":77,"TargetUserId":-9},
        "Generals":[{"Id":5}],"SupportiveGenerals":{"78":[{"Id":7}]}})");
    auto user = AppModel::EditUser();
    user.Generals().UpdateGenerals({loaded});
    user.Generals().TryUpdateGenerals();
    EXPECT_EQ(user.Generals().GetUnitGenerals(*unit).Count(), 1);
    const auto support = user.Generals().GetUnitSupportGenerals(*unit);
    ASSERT_TRUE(support);
    EXPECT_EQ(support[78].Count(), 1);
}

}
}
