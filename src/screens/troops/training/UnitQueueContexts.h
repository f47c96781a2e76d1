#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Resources;
class SceneObjectType;
class TroopsOrder;
enum class TroopsGroupId : int32_t;

/// Troops that are in training, or wait for it.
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

/// A queue of training: what is trained now and what waits, with the ways to have it sooner.
class UnitShopQueueItemContext : public RefreshableContext {
    VANTREL_OBJECT(UnitShopQueueItemContext)
public:
    struct State {
        TroopsGroupId GroupId;
        String NameKey;
    };
    StringProperty Name;
    /// Something is trained, or done and waits to be taken.
    BoolProperty IsActive;
    Child<UnitShopInnerQueueItemContext> FirstItem;
    Child<ContextList<UnitShopInnerQueueItemContext>> Queue;
    /// "(3/20)" of the first ones.
    StringProperty FirstUnitsCount;
    StringProperty FirstUnitsTrainingTime, NextUnitTimeLeft, TotalTrainingTime;
    /// Of the first ones, from 0 to 1.
    FloatProperty StartValue;
    /// Some are ready to be taken.
    BoolProperty ShowAssigneButton;
    // The first order, and all of them.
    Child<JobContext> First, All;

    void Set(const State& state);
    void OnTakeDoneTroops();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t _groupId = 0;
    UserRef<TroopsOrder> _first;
};

}
