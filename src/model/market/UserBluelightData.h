#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;
enum class BlackMarketItemId : int32_t;

VANTREL_ENUM(BluelightStateId, int32_t, Active = 1, Closed = 2)

/// The player's progress in a bluelight event. Payments earn points in such an event.
class BluelightState : public Object {
    VANTREL_OBJECT(BluelightState)
    int64_t EventId = 0;
    int32_t UserGroupId = 0;
    int32_t StepId = 0;
    List<double> StepsPoints;
    int32_t LastDepositId = 0;
    double Points = 0;
    double PointsRequired = 0;  // number of points for the next step
    DateTime BeginTime;
    DateTime EndTime;
    BluelightStateId StateId{};
    BlackMarketItemId BonusId{};
    List<int32_t> ObtainedBonusIds;  // bonuses that the player hasn't seen yet

    bool IsActive(DateTime now) const noexcept { return StateId == BluelightStateId::Active && EndTime > now; }
    void Update(UserEditGuard& user, const Ref<BluelightState>& other);
};

class UserBluelightData : public Object {
    VANTREL_OBJECT(UserBluelightData)
    Dictionary<int64_t, Ref<BluelightState>> BluelightByEventIds;
    double PointsOverflow = 0;
    int64_t LastBluelightEventId = 0;

    void Update(UserEditGuard& user, const Ref<UserBluelightData>& other);
};

}
