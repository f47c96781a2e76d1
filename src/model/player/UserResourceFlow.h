#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class DailyResourceFlow : public Object {
    VANTREL_OBJECT(DailyResourceFlow)
    double Resources = 0;  // positive if the player received more than was sent
    DateTime Date;  // midnight

    DailyResourceFlow() = default;
    DailyResourceFlow(double resources, DateTime date) noexcept : Resources(resources), Date(date) {}
};

/// The resources that the player and one other player (`UserId`) have sent each other by caravan, day by day.
class UserResourceFlow : public Object {
    VANTREL_OBJECT(UserResourceFlow)
    int64_t UserId = 0;
    int32_t ResourceCaravansSentToday = 0;
    List<Ref<DailyResourceFlow>> DailyResourceFlows;  // oldest first

    /// Returns the entry for the day of `time`. Adds it if the last entry belongs to another day.
    Ref<DailyResourceFlow> GetOrAddDailyResourceFlow(DateTime time);
    void AddResources(DateTime time, double resources) { GetOrAddDailyResourceFlow(time)->Resources += resources; }
    /// Returns what the player has received from the other player in the last days, minus what the player has sent. The
    /// game limits this balance, so a larger one is reduced to the limit. Also deletes older days from the list, and
    /// changes the list so that its sum is the result.
    double LimitAndGetBalance(DateTime time);
};

}
