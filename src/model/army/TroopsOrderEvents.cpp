#include <algorithm>

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SceneObjectType.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/EventSources.h"
#include "model/player/NEvent.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

namespace {

/// Finishes a step of a training order. Normally, a step trains one unit. If the player has paid to finish the order at
/// once, it trains all pending units. Boosts can also finish several units in one step.
class NEventTroopsStep : public NEvent {
public:
    NEventTroopsStep(const Ref<TroopsOrder>& order, DateTime time) noexcept;

protected:
    /// Returns the type of the troops in the order. Throws if the configuration has no such type of troops, so call
    /// this before anything is changed.
    Ref<const SceneObjectType> GetTroopsType() const;
    /// Applies the boost time, which is the training time that the player's items save in this order. Returns the
    /// number of units that this finishes, and subtracts it from `PendingCount`. The rest of the boost time shortens
    /// the training of the next unit.
    int64_t ApplyBoost(const UserEditGuard& user, DateTime fromTime) const;

    const Ref<TroopsOrder> _order;

private:
    int64_t SpendBoostTime(const UserEditGuard& user, DateTime fromTime) const;
};

/// Finishes a step of a training order if the player doesn't have to claim trained troops. The troops join the army at
/// once. After the last step of the order, the next order starts.
class NEventTroopsFinished : public NEventTroopsStep {
public:
    using NEventTroopsStep::NEventTroopsStep;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;
};

/// Finishes a step of a training order if the player must claim trained troops. The troops stay in their order until
/// the player claims them.
class NEventTroopsPack2Finished : public NEventTroopsStep {
public:
    using NEventTroopsStep::NEventTroopsStep;

protected:
    void PostProcess(UserEditGuard& user, DateTime fromTime) override;

private:
    void CountFirstTroops(const UserEditGuard& user, int64_t finishedUnits) const;
    void FinishOrder(UserEditGuard& user, bool joinsArmy, bool notify);
};

}

/// Returns the event for the next troops whose training ends at `time` or earlier, or null if there are none. Depending
/// on the server's settings, finished troops join the army at once or wait until the player claims them.
Ref<INEvent> EventSources::TroopsOrders(UserEditGuard& user, DateTime time) {
    const auto& troops = user.RawGameData()->TroopsData;
    const auto order =
        troops && troops->TroopsFactory ? troops->TroopsFactory->GetNextFinishedOrder(user, time) : nullptr;
    if (!order) return nullptr;
    if (TroopsFactoryWrapper::MustClaimTroops()) return New<NEventTroopsPack2Finished>(order, time);
    return New<NEventTroopsFinished>(order, time);
}

NEventTroopsStep::NEventTroopsStep(const Ref<TroopsOrder>& order, DateTime time) noexcept
    // An event is recognized by its order, its time and the last argument. Two steps of an order can end at the same
    // time, for example if the training takes no time. So the last argument is a number that changes with each step.
    // Without it, the second step would be skipped as a repetition of the first.
    : NEvent(time, order, order->PendingCount * 2 + (order->BoostNormalizationTime ? 1 : 0)), _order(order) {}

Ref<const SceneObjectType> NEventTroopsStep::GetTroopsType() const {
    auto type = _order->ConstructibleType();
    if (!type || !type->TroopsInfo) throw InvalidOperationException(Format("Nobody knows troops {0}", _order->TypeId));
    return type;
}

/// Shortens the training of an order by the boost time, which is the time that the player's items save. Returns the
/// number of units that this finishes. If the whole order is finished, the unused time remains in `BoostTime`.
/// `BuyTroopsQueueBoostCmd` then uses it for the next order.
int64_t NEventTroopsStep::SpendBoostTime(const UserEditGuard& user, DateTime fromTime) const {
    auto& construction = *_order->ConstructionInfo;
    const int64_t unitTicks = user.ConstructionData()->GetConstructionTicks(*_order);
    const TimeSpan boost = _order->BoostTime.value_or(TimeSpan());
    _order->BoostTime.reset();
    // The player can also use items for an order that still waits. Its training then starts now.
    if (!construction.ConstructionFinishTime)
        user.ConstructionData()->SetConstructionPeriod(*_order, fromTime, /*instantly=*/false, /*buildingsCount=*/0);
    const TimeSpan remainingTime = construction.ConstructionFinishTime.value_or(fromTime) - fromTime;
    // If the boost time isn't enough to finish the current unit, it only shortens the training of this unit.
    if (boost < remainingTime) {
        for (auto* time : {&construction.ConstructionFinishTime, &construction.ConstructionStartTime})
            if (*time) *time = **time - boost;
        return 0;
    }
    // Finish the current unit, and as many further units as the remaining boost time allows.
    int64_t remainingBoostTicks = (boost - remainingTime).Ticks();
    int64_t finishedUnits = 1;
    if (remainingBoostTicks > unitTicks) {
        // If the boost time ends exactly with a unit, the `- 1` excludes this unit. Its remaining training time is then
        // 0, so the next event finishes it. If the training takes no time anyway, all units are finished now.
        const int64_t affordableUnits = unitTicks > 0 ? (remainingBoostTicks - 1) / unitTicks : _order->PendingCount;
        const int64_t furtherUnits = std::min(affordableUnits, _order->PendingCount - 1);
        finishedUnits += furtherUnits;
        remainingBoostTicks -= furtherUnits * unitTicks;
    }
    if (finishedUnits == _order->PendingCount) {
        _order->BoostTime = TimeSpan(remainingBoostTicks);
        return finishedUnits;
    }
    // The boost time that still remains shortens the training of the next unit.
    const DateTime finish = Normalizer::NormalizeTime(fromTime + TimeSpan(unitTicks - remainingBoostTicks));
    construction.ConstructionFinishTime = finish;
    construction.ConstructionStartTime = Normalizer::NormalizeTime(finish - TimeSpan(unitTicks));
    return finishedUnits;
}

int64_t NEventTroopsStep::ApplyBoost(const UserEditGuard& user, DateTime fromTime) const {
    _order->BoostNormalizationTime.reset();
    const int64_t finishedUnits = SpendBoostTime(user, fromTime);
    _order->PendingCount -= finishedUnits;
    return finishedUnits;
}

/// Returns true if the player has paid gold to finish the order at once. Such a player needs no notification about its
/// end. Also resets `InstantFinish`, the member that stores this.
static bool ResetInstantFinish(ConstructionObjInfo& construction) {
    return std::exchange(construction.InstantFinish, false);
}

/// Adds the units whose training has just ended to the player's army. Then the training of the next unit starts. If the
/// order is complete, the next order in the queue starts instead.
void NEventTroopsFinished::PostProcess(UserEditGuard& user, DateTime fromTime) {
    auto& factory = user.Troops().Factory();
    const auto& data = *user.ConstructionData();
    const auto type = GetTroopsType();
    // A player who has finished the training at once needs no notification.
    const bool notify = !ResetInstantFinish(*_order->ConstructionInfo);
    int64_t finishedUnits;
    // True if the player has used an item that shortens the training, and its time isn't applied yet.
    const bool isBoosted = _order->BoostNormalizationTime.has_value();
    if (isBoosted) {
        finishedUnits = ApplyBoost(user, fromTime);
        if (finishedUnits == 0) return factory.OnTroopsOrderChanged.Enqueue(_order);
    } else {
        // Finish one unit, or all if the player has paid for this. Then start to train the next unit.
        finishedUnits = _order->FinishAll ? _order->PendingCount : 1;
        _order->PendingCount -= finishedUnits;
        data.SetConstructionPeriod(*_order, Time(), /*instantly=*/false, /*buildingsCount=*/0);
    }
    factory.AddTroops(*type, finishedUnits);
    factory.ReportTrainedTroops(*type, finishedUnits);

    if (_order->PendingCount <= 0) {
        const int32_t groupId = TroopsFactoryWrapper::GetGroupId(*_order);
        user.RawGameData()->TroopsData->TroopsFactory->Orders.Remove(_order);
        // Start the next order. But another order can already be in training, because the player can also pay to finish
        // an order that is still waiting. Then let that training continue.
        if (const auto nextOrder = factory.StartedOrderExist(groupId) ? nullptr : factory.GetFirstOrder(groupId)) {
            data.SetConstructionPeriod(*nextOrder, Time(), /*instantly=*/false, /*buildingsCount=*/0);
            if (nextOrder->BoostTime) nextOrder->BoostNormalizationTime = Time();  // the next event applies it
        }
        if (notify) user.Notifications().Enqueue(New<TrainingCompletedNotification>(UserRef(user, _order)), Time());
    }
    user.GlobalEvents().TroopsTrained(*type, finishedUnits);
    factory.OnTroopsOrderChanged.Enqueue(_order);
}

/// Marks the units whose training has just ended as finished, and trains the rest of the order. The finished units stay
/// in the order until the player claims them. Only after that, the next order in the queue starts.
void NEventTroopsPack2Finished::PostProcess(UserEditGuard& user, DateTime fromTime) {
    auto& factory = user.Troops().Factory();
    auto& construction = *_order->ConstructionInfo;
    const auto type = GetTroopsType();
    // A player who has finished the training at once needs no notification.
    const bool notify = !ResetInstantFinish(construction);
    // True if the player has used an item that shortens the training, and its time isn't applied yet.
    const bool isBoosted = _order->BoostNormalizationTime.has_value();
    int64_t finishedUnits = _order->FinishAll ? _order->PendingCount : 1;
    if (isBoosted) {
        finishedUnits = ApplyBoost(user, fromTime);
        if (finishedUnits == 0) return factory.OnTroopsOrderChanged.Enqueue(_order);
    } else {
        _order->PendingCount -= finishedUnits;
    }
    CountFirstTroops(user, finishedUnits);

    if (_order->PendingCount > 0) {
        // Start to train the next unit. After a boost, ApplyBoost() has already started it, so its finish time is later
        // than this event.
        if (construction.ConstructionFinishTime && *construction.ConstructionFinishTime <= Time())
            user.ConstructionData()->SetConstructionPeriod(*_order, Time(), /*instantly=*/false, /*buildingsCount=*/0);
    } else {
        // Troops join the army at once if an item or gold has finished their training. Traps always do. All other
        // troops wait until the player claims them.
        const bool joinsArmy = isBoosted || _order->FinishAll || type->TroopsInfo->IsTrap();
        FinishOrder(user, joinsArmy, notify);
    }
    factory.OnTroopsOrderChanged.Enqueue(_order);
}

/// Called when all troops of the order are trained. If `joinsArmy` is true, the troops join the army at once and the
/// next order starts. Otherwise they wait until the player claims them, and `notify` says whether the player is
/// notified.
void NEventTroopsPack2Finished::FinishOrder(UserEditGuard& user, bool joinsArmy, bool notify) {
    _order->ConstructionInfo->Finish();
    if (joinsArmy) {
        auto& factory = user.Troops().Factory();
        int64_t claimedCount = 0;  // ClaimOrder() returns it, but it isn't needed here
        factory.ClaimOrder(_order->Id, claimedCount);
        factory.StartNextOrder(TroopsFactoryWrapper::GetGroupId(*_order));
    } else if (notify) {
        user.Notifications().Enqueue(New<TrainingCompletedNotification>(UserRef(user, _order)), Time());
    }
}

/// A beginner's first dog, scout (recon) and troopers are trained within seconds. Call this when troops are trained. It
/// sets the flag of their type to false, for example `BuildDogFaster`, so the next ones need the normal time. Several
/// troopers are trained fast, so this function counts them until `FirstFastTroopsCount` is reached.
void NEventTroopsPack2Finished::CountFirstTroops(const UserEditGuard& user, int64_t finishedUnits) const {
    auto& data = *user.ConstructionData();
    switch (static_cast<TroopsTypeId>(_order->TypeId)) {
    case TroopsTypeId::InfantryUnit1:
    case TroopsTypeId::InfantryUnit1Gold: {
        const int32_t maxFastCount = Features()->Shop->FirstFastTroopsCount;
        if (data.BuildTrooperFasterCount < maxFastCount)
            data.BuildTrooperFasterCount +=
                static_cast<int32_t>(std::min<int64_t>(maxFastCount - data.BuildTrooperFasterCount, finishedUnits));
        if (data.BuildTrooperFasterCount >= maxFastCount) data.BuildTrooperFaster = false;
        break;
    }
    case TroopsTypeId::InfantryUnit2:
    case TroopsTypeId::InfantryUnit2Gold: data.BuildDogFaster = false; break;
    case TroopsTypeId::AirUnit1:
    case TroopsTypeId::AirUnit1Gold: data.BuildReconFaster = false; break;
    default: break;
    }
}

}
