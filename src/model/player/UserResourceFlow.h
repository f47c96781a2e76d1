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

/// The resources that the player has exchanged with another player.
class UserResourceFlow : public Object {
    VANTREL_OBJECT(UserResourceFlow)
    int64_t UserId = 0;
    int32_t ResourceCaravansSentToday = 0;
    List<Ref<DailyResourceFlow>> DailyResourceFlows;  // oldest first

    /// Returns the last entry if it belongs to this day, or adds a new one.
    Ref<DailyResourceFlow> GetOrAddDailyResourceFlow(DateTime time);
    void AddResources(DateTime time, double resources) { GetOrAddDailyResourceFlow(time)->Resources += resources; }
    /// Returns the resources received in the last days minus those sent. Careful: this function also deletes older days
    /// from the list. If the result is above the limit of the game, it is reduced to the limit, also in the list.
    double GetResources(DateTime time);
};

}
