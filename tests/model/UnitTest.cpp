/*
 * Checks a unit's travel times and payload against a clock that the tests set by hand. The fixture
 * holds one unit; a test sends it off at Start, moves the server time with At and reads progress,
 * remaining time or visibility. The payload test needs no clock and looks at what a merge keeps.
 */
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "net/ServerTimeManager.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

class UnitTest : public testing::Test {
protected:
    // This body runs before the members are destroyed, so AppModel is reset while the clock still
    // exists.
    ~UnitTest() override { AppModel::Reset(); }

    // Minutes count from Start, not from the last call, so a test can also turn time back.
    void At(double minutes) { AppModel::ServerTime().SetUtcNow(Start.AddMinutes(minutes)); }

    const DateTime Start{2026, 3, 1, 10};
    const Ref<SteppedClock> _clock = New<SteppedClock>();
    const Using<IClock> _using{_clock};
    const Ref<Unit> _unit = New<Unit>();
};

TEST_F(UnitTest, TellsHowFarItIs) {
    _unit->MoveForward(Start, TimeSpan::FromMinutes(3));
    const struct {
        double minutes;
        int32_t percent;
    } cases[] = {{0, 0}, {60.1 / 60, 33}, {179.5 / 60, 100}, {3, 100}, {4, 100}};
    // 60.1 of 180 seconds are 33.4 percent and give 33, while 179.5 seconds are 99.7 percent and
    // give 100: the value is rounded, not cut off. It stays at 100 after the arrival.
    for (const auto& [minutes, percent] : cases) {
        At(minutes);
        EXPECT_EQ(_unit->Progress(), percent) << minutes;
    }
    // The loop leaves the clock at minute 4 of a three-minute march.
    EXPECT_EQ(_unit->LeftTime(), TimeSpan::FromMinutes(-1));
    // Exactly one minute left is still enough for a boost; 59.94 seconds aren't.
    At(2);
    EXPECT_TRUE(_unit->EnoughTimeForBoost());
    At(2.001);
    EXPECT_FALSE(_unit->EnoughTimeForBoost());
}

TEST_F(UnitTest, IsHiddenUntilItsUnveilTime) {
    _unit->MoveForward(Start, TimeSpan::FromMinutes(3));
    _unit->StateMovingForward->UnveilTime = Start.AddMinutes(1);
    At(1);
    // At the unveil time itself the unit still counts as hidden, with a zero span. No value means
    // that it is visible.
    EXPECT_EQ(_unit->HideTravelTime(), TimeSpan());
    At(1.1);
    EXPECT_EQ(_unit->HideTravelTime(), std::nullopt);
}

TEST_F(UnitTest, WithoutAWayHasNoTimes) {
    _unit->MoveBack(Start, TimeSpan::FromMinutes(3), true);
    _unit->StayInSector();
    EXPECT_FALSE(_unit->StateMovingBack);
    EXPECT_EQ(_unit->ArrivalTime(), std::nullopt);
    EXPECT_EQ(_unit->Progress(), std::nullopt);
    EXPECT_FALSE(_unit->EnoughTimeForBoost());
}

TEST_F(UnitTest, HostsKeepOnlyTheirOrderAndAllWhoFight) {
    auto host = New<TroopsPayload>();
    host->Order = TroopsOrderId::Bunker;
    host->Troops = Troops::From(1, 5);
    host->GeneralsSquad = New<GeneralsSquad>(List<int64_t>{7});
    host->Screws = 3;
    _unit->SetPayload(host);
    const auto guest = New<TroopsPayload>();
    guest->Troops = Troops::From(1, 2);
    guest->GeneralsSquad = New<GeneralsSquad>(List<int64_t>{8});
    _unit->MergeTroopsPayload(*guest);
    for (const int64_t generalId : {7, 8}) EXPECT_TRUE(_unit->TroopsPayload->HasNonSupportGeneral(generalId));
    EXPECT_EQ(_unit->TroopsPayload->Order, TroopsOrderId::Bunker);
    EXPECT_EQ(_unit->TroopsPayload->Troops->Get(1), 7);
    EXPECT_EQ(_unit->TroopsPayload->Screws, std::nullopt);
    // The merge adds up 5 + 2 soldiers without changing the troops object that the caller passed
    // in.
    EXPECT_EQ(host->Troops->Get(1), 5);
}

}
}
