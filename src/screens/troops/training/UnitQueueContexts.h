#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Resources;
class SceneObjectType;
class TroopsOrder;
enum class TroopsGroupId : int32_t;

/// Troops of one order that are being trained or wait in the queue.
class UnitShopInnerQueueItemContext : public Context {
    VANTREL_OBJECT(UnitShopInnerQueueItemContext)
public:
    IntProperty TypeId;
    StringProperty Name;
    LongProperty Count;

    void Set(const UserReadGuard& user, const Ref<TroopsOrder>& order);
    void OnOpenCallback();

private:
    Ref<const SceneObjectType> _type;
};

/// A training queue. Shows the current order and the waiting orders, and lets the player speed them up. The current
/// order is the one in training, or a finished one whose troops the player hasn't collected yet.
class UnitShopQueueItemContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopQueueItemContext)
public:
    struct State {
        TroopsGroupId GroupId;
        String NameKey;
    };
    StringProperty Name;
    /// True if troops are being trained, or if trained troops wait for the player.
    BoolProperty IsActive;
    Child<UnitShopInnerQueueItemContext> FirstItem;
    Child<ContextList<UnitShopInnerQueueItemContext>> Queue;
    /// The number of trained troops in the current order and the size of this order, for example "(3/20)".
    StringProperty FirstUnitsCount;
    // The remaining times of the current order, of its next unit and of the whole queue, for example "1 : 56".
    StringProperty FirstUnitsTrainingTime, NextUnitTimeLeft, TotalTrainingTime;
    // The remaining times of the current order, of its next unit and of the whole queue, for example "1m 56s".
    StringProperty OrderLeft, NextLeft, QueueLeft;
    /// The progress of the current order, from 0 to 1.
    FloatProperty StartValue;
    /// True if the player can collect trained troops.
    BoolProperty ShowAssignButton;
    // The buttons that speed up the current order (`First`) and the whole queue (`All`), with their progress.
    Child<JobContext> First, All;

    void Set(const State& state);
    void OnTakeDoneTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _groupId = 0;
    UserRef<TroopsOrder> _currentOrder;
};

}
