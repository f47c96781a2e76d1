/*
 * Checks the balance of a resource flow, which adds up daily amounts over a period and keeps the
 * result within a limit. The fixture sets a limit of 100 and a period of 3 days in the global
 * static data. Sum fills the flow day by day and returns today's balance.
 */
#include "model/player/UserResourceFlow.h"

#include "model/config/StaticData.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

class UserResourceFlowTest : public testing::Test {
protected:
    UserResourceFlowTest() {
        StaticData::SetCurrent(
            FromNames<StaticData>(
                R"({"AllianceData":{},
                    "KnownUsersData":{"UserResourcesFlowLimit":100,"UserResourceFlowLimitPeriodDays":3},
                    "SceneObjectTypes":[]})"),
            {});
    }
    ~UserResourceFlowTest() override { StaticData::SetCurrent(nullptr, {}); }

    /// Adds one amount for each day. The last amount belongs to today.
    double Sum(std::initializer_list<double> days) {
        _flow->DailyResourceFlows = nullptr;
        // For four days this starts at 1 - 4 = -3, on March 7. The cast matters because size() is
        // unsigned and the difference would wrap around.
        auto day = Today.AddDays(1 - static_cast<double>(days.size()));
        for (const double amount : days) {
            _flow->AddResources(day.AddHours(1), amount);
            day = day.AddDays(1);
        }
        return _flow->LimitAndGetBalance(Today.AddHours(5));
    }

    const DateTime Today{2026, 3, 10};
    const Ref<UserResourceFlow> _flow = New<UserResourceFlow>();
};

TEST_F(UserResourceFlowTest, CountsTheLastDaysAndForgetsOthers) {
    EXPECT_EQ(_flow->LimitAndGetBalance(Today), 0);
    EXPECT_EQ(Sum({50, 10, 20, 30}), 60);
    EXPECT_EQ(_flow->DailyResourceFlows.Count(), 3);
    _flow->AddResources(Today.AddHours(7), 5);
    EXPECT_EQ(_flow->DailyResourceFlows.Count(), 3);
    EXPECT_EQ(_flow->LimitAndGetBalance(Today.AddDays(9)), 0);
}

TEST_F(UserResourceFlowTest, StaysWithinTheLimit) {
    EXPECT_EQ(Sum({60, 40, 0}), 100);
    EXPECT_EQ(Sum({60, 40, 20}), 100);
    // The days add up to 120, so the oldest one gives up 20: 60 becomes 40.
    EXPECT_EQ(_flow->DailyResourceFlows[0]->Resources, 40);
    EXPECT_EQ(Sum({-30, 60, 40, 20}), 90);  // The sum is above the limit, so an older day reduces it.
    // The limit works in both directions: -180 becomes -100.
    EXPECT_EQ(Sum({-90, -90, 0}), -100);
}

}
}
