#include "model/market/UserBluelightData.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BluelightWrapper.h"
#include "model/market/RemoveBlueLightBonusCmd.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(BluelightState, Object,
    FIELD(EventId, "i"),
    FIELD(UserGroupId, "gi"),
    FIELD(StepId, "si"),
    FIELD(StepsPoints, "sp"),
    FIELD(LastDepositId, "d"),
    FIELD(Points, "pc"),
    FIELD(PointsRequired, "pr"),
    FIELD(BeginTime, "st"),
    FIELD(EndTime, "et"),
    FIELD(StateId, "bs"),
    FIELD(BonusId, "bi"),
    FIELD(ObtainedBonusIds, "ob"))

VANTREL_TYPE(UserBluelightData, Object,
    FIELD(BluelightByEventIds, "d"),
    FIELD(PointsOverflow, "p"),
    FIELD(LastBluelightEventId, "l"))

/// Replaces the player's progress in a Blue Light event by a newer version from the server, and notifies the screens if
/// it has changed. During such an event, the player gets points for payments, and a chest for enough points.
void BluelightState::Update(UserEditGuard& user, const Ref<BluelightState>& other) {
    if (const double newPoints = other->Points - Points; newPoints > 0)
        user.Notifications().Enqueue(New<BluelightAddedNotification>(/*goldMoney=*/0, newPoints));
    bool isChanged = UpdatableUtils::Update(EventId, other->EventId);
    isChanged |= UpdatableUtils::Update(UserGroupId, other->UserGroupId);
    isChanged |= UpdatableUtils::Update(StepId, other->StepId);
    isChanged |= UpdatableUtils::Update(LastDepositId, other->LastDepositId);
    isChanged |= UpdatableUtils::Update(Points, other->Points);
    isChanged |= UpdatableUtils::Update(PointsRequired, other->PointsRequired);
    isChanged |= UpdatableUtils::Update(BeginTime, other->BeginTime);
    isChanged |= UpdatableUtils::Update(EndTime, other->EndTime);
    isChanged |= UpdatableUtils::Update(StateId, other->StateId);
    isChanged |= UpdatableUtils::Update(BonusId, other->BonusId);
    // Don't notify the screens of changes in these two lists. No screen shows `StepsPoints`, and a new bonus in
    // `ObtainedBonusIds` always comes with a change of the points.
    StepsPoints = other->StepsPoints;
    ObtainedBonusIds = other->ObtainedBonusIds;
    if (isChanged) user.Bluelight().OnChanged.Enqueue(Ref(this));
}

/// Replaces the data about Blue Light events, in which the player gets rewards for payments, by a newer version from
/// the server. Raises `OnOpened` if a new event has begun, so that the game can show it to the player.
void UserBluelightData::Update(UserEditGuard& user, const Ref<UserBluelightData>& other) {
    UpdatableUtils::UpdateAll(user, BluelightByEventIds, other->BluelightByEventIds,
                              [](UserEditGuard& user, int64_t, const auto& state) {
                                  user.Bluelight().OnOpened.Enqueue(state);
                              });
    PointsOverflow = other->PointsOverflow;
    LastBluelightEventId = other->LastBluelightEventId;
}

}
