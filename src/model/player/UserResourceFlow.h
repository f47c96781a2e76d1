#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class DailyResourceFlow : public Object {
    VANTREL_OBJECT(DailyResourceFlow)
    double Resources = 0;  // above 0: received
    DateTime Date;  // midnight

    DailyResourceFlow() = default;
    DailyResourceFlow(double resources, DateTime date) noexcept : Resources(resources), Date(date) {}
};

/// Resources that caravans carried between the player and another one.
class UserResourceFlow : public Object {
    VANTREL_OBJECT(UserResourceFlow)
    int64_t UserId = 0;
    int32_t ResourceCaravansSentToday = 0;
    List<Ref<DailyResourceFlow>> DailyResourceFlows;  // oldest first

    /// Of that day, if it is the last one held; otherwise a new one.
    Ref<DailyResourceFlow> GetOrAddDailyResourceFlow(DateTime time);
    void AddResources(DateTime time, double resources) { GetOrAddDailyResourceFlow(time)->Resources += resources; }
    /// The sum over the days that count, kept within the limit. What goes beyond it is forgotten, and so are older
    /// days.
    double GetResources(DateTime time);
};

}
