#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/NEvent.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObjectType;
class TroopsOrder;

/// A step of an order is trained: one of the troops, or all that are pending.
class NEventTroopsStep : public NEvent {
public:
    NEventTroopsStep(const Ref<TroopsOrder>& order, DateTime time) noexcept;

protected:
    /// Throws for what isn't trained: before anything has changed.
    Ref<const SceneObjectType> GetTroopsType() const;
    /// Spends the bought time that waits in the order, counted from `fromTime`. Gives how many of the troops are ready
    /// with it, and leaves the next one partly done.
    int64_t ProcessBoost(const UserEditGuard& user, DateTime fromTime) const;
    /// Sets the device's reminder anew.
    void Remind(const UserEditGuard& user, const SceneObjectType& type) const;
    void CancelReminder() const;

    const Ref<TroopsOrder> _order;
};

/// Trained troops go into the army at once, and the next order follows.
class NEventTroopsFinished : public NEventTroopsStep {
public:
    using NEventTroopsStep::NEventTroopsStep;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;
};

/// Trained troops wait in their order until the player claims them.
class NEventTroopsPack2Finished : public NEventTroopsStep {
public:
    using NEventTroopsStep::NEventTroopsStep;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    /// The first troops of some types are trained faster.
    void MarkFast(const UserEditGuard& user, int64_t built) const;
};

class TrainingCompletedNotification : public BaseNotification {
public:
    explicit TrainingCompletedNotification(const UserRef<vantrel::TroopsOrder>& order) : TroopsOrder(order) {}

    const UserRef<vantrel::TroopsOrder> TroopsOrder;
};

}
