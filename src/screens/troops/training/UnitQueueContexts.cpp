#include "screens/troops/training/UnitQueueContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(UnitShopInnerQueueItemContext, Context, FIELD(TypeId), FIELD(Name), FIELD(Count), METHOD(OnOpenCallback))
VANTREL_TYPE(UnitShopQueueItemContext, RefreshableContext,
    FIELD(Name), FIELD(IsActive), FIELD(FirstItem), FIELD(Queue), FIELD(FirstUnitsCount), FIELD(FirstUnitsTrainingTime),
    FIELD(NextUnitTimeLeft), FIELD(TotalTrainingTime), FIELD(OrderLeft), FIELD(NextLeft), FIELD(QueueLeft),
    FIELD(StartValue), FIELD(ShowAssignButton), FIELD(First), FIELD(All), METHOD(OnTakeDoneTroops))

void UnitShopInnerQueueItemContext::Set(const UserReadGuard&, const Ref<TroopsOrder>& order) {
    TypeId.Set(order->TypeId);
    _type = StaticData::GetObjectType(order->TypeId);
    Name.Set(_type ? LocalizedText::TextOf(_type->Name) : "");
    Count.Set(order->TotalCount);
}

void UnitShopInnerQueueItemContext::OnOpenCallback() {
    if (!_type) return;
    // The player can order traps only in the defence centre. So open their description without a button for buying
    // them.
    const auto source = _type->TroopsInfo->IsTrap() ? UnitSource::NonBuyingSource : UnitSource::Default;
    AppViewModel::Forms()->Open(New<UnitInfoState>(_type, source, TroopsOwnerType::Own));
}

void UnitShopQueueItemContext::Set(const State& state) {
    _groupId = static_cast<int32_t>(state.GroupId);
    Name.SetLocalizedValue(state.NameKey);
    MarkAsDirtyAndResubscribe();
}

void UnitShopQueueItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows a training queue: the current order, the waiting orders, and whether the player can collect trained troops.
void UnitShopQueueItemContext::Refresh(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const auto currentOrder = factory.GetCurrentOrder(_groupId);  // a complete order, or else the one in training
    _currentOrder.Set(user, currentOrder);
    IsActive.Set(currentOrder != nullptr);
    if (!currentOrder) return;
    FirstItem->Set(user, currentOrder);
    const auto completeOrder = factory.GetCompleteOrder(_groupId);
    Queue->Set(user, factory.GetOrders(_groupId).Where([&](const Ref<TroopsOrder>& order) {
        return order != currentOrder && order != completeOrder && !order->ConstructionInfo->IsInProgress();
    }));
    // On some servers (`MustClaimTroops`), the player can collect the first troops of an order while the others are
    // still being trained. Otherwise, and for traps, the whole order must be complete.
    const bool canCollectPart =
        TroopsFactoryWrapper::MustClaimTroops() && _groupId != static_cast<int32_t>(TroopsGroupId::Traps);
    const int64_t untrainedCount = currentOrder->PendingCount;
    ShowAssignButton.Set(canCollectPart ? untrainedCount != currentOrder->TotalCount : completeOrder != nullptr);
    const bool isTraining = canCollectPart ? untrainedCount > 0 : !completeOrder;
    // The player can speed up the current order, and also the whole queue if further orders wait.
    First->Set(user, isTraining ? BoostState::For(_currentOrder) : nullptr);
    All->Set(user, Queue->Count() > 0 ? BoostState::ForTroopsQueue(_groupId) : nullptr);
    RefreshOnNormalized(user);
}

/// Updates the progress of the current order, and the remaining times of this order, of its next unit, and of the whole
/// queue.
void UnitShopQueueItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const auto& currentOrder = _currentOrder.Get(user);
    if (!currentOrder) return;
    const auto orderTime = factory.GetOrderTotalTimeLeft(currentOrder, /*includeWaiting=*/false);
    const bool isTraining = orderTime && orderTime->TotalSeconds() > 1;
    const int32_t percent = factory.GetCompleteOrder(_groupId)
                                ? 100
                                : std::clamp(factory.GetOrderTotalProgress(currentOrder).value_or(0), 0, 100);
    StartValue.Set(static_cast<float>(percent) / 100);
    // `PendingCount` is the number of untrained troops. If the player needn't claim trained troops, the client may only
    // know the progress of the whole order. So calculate the number of trained troops from the progress then.
    const int64_t trainedCount = TroopsFactoryWrapper::MustClaimTroops()
                                     ? currentOrder->TotalCount - currentOrder->PendingCount
                                     : currentOrder->TotalCount * percent / 100;
    FirstUnitsCount.SetFormat("({0}/{1})", FormatHelper::Amount(trainedCount),
                              FormatHelper::Amount(currentOrder->TotalCount));
    if (isTraining) {
        SetTimeTexts(FirstUnitsTrainingTime, OrderLeft, orderTime, DateFormatModes::Full);
    } else {
        FirstUnitsTrainingTime.SetLocalizedValue("forms-unitShop-queueTab-done");
        OrderLeft.Set(FirstUnitsTrainingTime);
    }
    // Also show the remaining time of the next unit. For the last unit, this is the time of the whole order, so don't
    // show it twice.
    const auto nextUnitTime = currentOrder->ConstructionInfo->LeftTime();
    const bool isLastUnit = currentOrder->PendingCount == 1;
    if (isTraining && nextUnitTime && !isLastUnit) {
        constexpr auto Key = "forms-unitShop-queueTab-nextTroopTimeLeft";
        NextUnitTimeLeft.SetLocalizedValue(
            Key, FormatHelper::GetDateTimeString(*nextUnitTime, DateFormatModes::Short, {.Colons = true}));
        NextLeft.SetLocalizedValue(Key, FormatHelper::GetDateTimeString(*nextUnitTime, DateFormatModes::Short));
    } else {
        NextUnitTimeLeft.Set("");
        NextLeft.Set("");
    }

    const auto queueTime = BoostsHelper::GetTotalQueueTime(user, factory.GetOrders(_groupId), /*includeWaiting=*/true);
    SetTimeTexts(TotalTrainingTime, QueueLeft, queueTime > TimeSpan() ? std::optional(queueTime) : std::nullopt,
                 DateFormatModes::ThreeValues);
}

/// Adds the trained troops of this queue to the player's army.
void UnitShopQueueItemContext::OnTakeDoneTroops() {
    const auto user = AppModel::ReadUser();
    const auto& factory = user.Troops().Factory();
    const UserRef order(user, TroopsFactoryWrapper::MustClaimTroops() ? factory.GetOrderWithReadyTroopsPack(_groupId)
                                                                      : factory.GetCompleteOrder(_groupId));
    if (!order.IsNull()) Do(New<ClaimTroopsPackCmd>(order));
}

}
