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
class UnitShopInnerQueueItemContext : public SimpleContext {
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

/// A training queue. Shows the current order and the waiting orders. The player can speed them up.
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
    /// The number of trained troops and the size of the first order, for example "(3/20)".
    StringProperty FirstUnitsCount;
    StringProperty FirstUnitsTrainingTime, NextUnitTimeLeft, TotalTrainingTime;
    /// The progress of the first order, from 0 to 1.
    FloatProperty StartValue;
    /// True if the player can collect trained troops.
    BoolProperty ShowAssigneButton;
    // The progress of the first order and of all orders. The player can speed them up.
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
