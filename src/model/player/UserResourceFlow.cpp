#include "model/player/UserResourceFlow.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"

namespace vantrel {

VANTREL_TYPE(DailyResourceFlow, Object, "Assets.Core.Model.Gameplay.Users.DailyResourceFlow",
    FIELD(Resources, "r"),
    FIELD(Date, "d"))

VANTREL_TYPE(UserResourceFlow, Object, "Assets.Core.Model.Gameplay.Users.UserResourceFlow",
    FIELD(UserId, "i"),
    FIELD(ResourceCaravansSentToday, "c"),
    FIELD(DailyResourceFlows, "x"))

Ref<DailyResourceFlow> UserResourceFlow::GetOrAddDailyResourceFlow(DateTime time) {
    if (!DailyResourceFlows) DailyResourceFlows = List<Ref<DailyResourceFlow>>::New();
    if (DailyResourceFlows.IsNullOrEmpty() || DailyResourceFlows.Last()->Date != time.Date())
        DailyResourceFlows.Add(New<DailyResourceFlow>(0.0, time.Date()));
    return DailyResourceFlows.Last();
}

/// Returns the sum of the resources that two players have exchanged in the last days. One direction is positive and the
/// other is negative.
double UserResourceFlow::GetResources(DateTime time) {
    if (!DailyResourceFlows) return 0;
    const auto data = StaticData::Current()->KnownUsersData;
    double sum = 0;
    int32_t firstIndex = DailyResourceFlows.Count();  // index of the first day that counts
    while (firstIndex > 0) {
        const auto& day = *DailyResourceFlows[firstIndex - 1];
        if ((time.Date() - day.Date).Days() >= data->UserResourceFlowLimitPeriodDays) break;
        sum += day.Resources;
        --firstIndex;
    }
    const double limit = data->UserResourcesFlowLimit;
    for (int32_t olderIndex = firstIndex - 1; sum > limit || sum < -limit; --olderIndex) {
        // First reduce the excess by the amounts of older days in the other direction.
        const double change =
            olderIndex >= 0 ? DailyResourceFlows[olderIndex]->Resources : (sum > limit ? limit : -limit) - sum;
        DailyResourceFlows[firstIndex]->Resources += change;
        sum += change;
        if (olderIndex < 0) break;
    }
    DailyResourceFlows.RemoveRange(0, firstIndex);
    return sum;
}

}
