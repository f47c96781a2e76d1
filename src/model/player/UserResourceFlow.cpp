#include "model/player/UserResourceFlow.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"

namespace vantrel {

VANTREL_TYPE(DailyResourceFlow, Object,
    FIELD(Resources, "r"),
    FIELD(Date, "d"))

VANTREL_TYPE(UserResourceFlow, Object,
    FIELD(UserId, "i"),
    FIELD(ResourceCaravansSentToday, "c"),
    FIELD(DailyResourceFlows, "x"))

Ref<DailyResourceFlow> UserResourceFlow::GetOrAddDailyResourceFlow(DateTime time) {
    if (!DailyResourceFlows) DailyResourceFlows = List<Ref<DailyResourceFlow>>::New();
    if (DailyResourceFlows.IsNullOrEmpty() || DailyResourceFlows.Last()->Date != time.Date())
        DailyResourceFlows.Add(New<DailyResourceFlow>(0.0, time.Date()));
    return DailyResourceFlows.Last();
}

/// The period is `UserResourceFlowLimitPeriodDays`. Changes the amount of the oldest remaining day so that the sum of
/// the list is the result.
double UserResourceFlow::LimitAndGetBalance(DateTime time) {
    if (!DailyResourceFlows) return 0;
    const auto data = StaticData::Current()->KnownUsersData;
    double balance = 0;
    int32_t firstIndex = DailyResourceFlows.Count();  // index of the oldest day in this period
    while (firstIndex > 0) {
        const auto& day = *DailyResourceFlows[firstIndex - 1];
        if ((time.Date() - day.Date).Days() >= data->UserResourceFlowLimitPeriodDays) break;
        balance += day.Resources;
        --firstIndex;
    }

    const auto addToOldestDay = [&](double amount) {
        DailyResourceFlows[firstIndex]->Resources += amount;
        balance += amount;
    };
    const double limit = data->UserResourcesFlowLimit;
    const auto isAboveLimit = [&] { return balance > limit || balance < -limit; };
    // If the balance is beyond the limit, older days still count, because they can bring it back within the limit. So
    // add them first, and only then reduce the balance to the limit. Example: the limit is 100, the balance is 150, and
    // the only older day has -30. The sum is 120, which is reduced to 100.
    for (int32_t olderIndex = firstIndex - 1; olderIndex >= 0 && isAboveLimit(); --olderIndex)
        addToOldestDay(DailyResourceFlows[olderIndex]->Resources);
    if (isAboveLimit()) addToOldestDay((balance > limit ? limit : -limit) - balance);
    DailyResourceFlows.RemoveRange(0, firstIndex);
    return balance;
}

}
