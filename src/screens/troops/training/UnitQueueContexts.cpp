#include "screens/troops/training/UnitQueueContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/config/TroopsGroupId.h"
#include "model/economy/TroopsCommands.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UnitShopInnerQueueItemContext, Context,
    "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopInnerQueueItemContext",
    FIELD(TypeId), FIELD(Name), FIELD(Count), METHOD(OnOpenCallback))
VANTREL_TYPE(UnitShopQueueItemContext, RefreshableContext,
    "Assets.Mobile.ViewModel.Base.Forms.UnitShop.UnitShopQueueItemContext",
    FIELD(Name), FIELD(IsActive), FIELD(FirstItem), FIELD(Queue), FIELD(FirstUnitsCount), FIELD(FirstUnitsTrainingTime),
    FIELD(NextUnitTimeLeft), FIELD(TotalTrainingTime), FIELD(StartValue), FIELD(ShowAssigneButton), FIELD(First),
    FIELD(All), METHOD(OnTakeDoneTroops))

void UnitShopInnerQueueItemContext::Set(const UserReadGuard&, const Ref<TroopsOrder>& order) {
    TypeId.Set(order->TypeId);
    _type = StaticData::GetObjectType(order->TypeId);
    Name.Set(_type ? LocalizedText::TextOf(_type->Name) : "");
    Count.Set(order->TotalCount);
}

void UnitShopInnerQueueItemContext::OnOpenCallback() {
    if (!_type) return;
    // Traps are ordered on the screen of the defence centre, because their number is limited.
    const auto source = _type->TroopsInfo->IsTrap() ? UnitSource::NonBuyingSource : UnitSource::Default;
    AppViewModel::Forms()->Open(FormType::UnitInfoForm, New<UnitInfoState>(_type, source, TroopsOwnerType::Own));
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

/// Shows a training queue: the troops in training and those that wait.
void UnitShopQueueItemContext::Refresh(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const auto first = factory.GetCurrentOrder(_groupId);
    _first.Set(user, first);
    IsActive.Set(first != nullptr);
    if (!first) return;
    FirstItem->Set(user, first);
    const auto complete = factory.GetCompleteOrder(_groupId);
    Queue->Set(user, factory.GetOrders(_groupId).Where([&](const Ref<TroopsOrder>& order) {
        return order != first && order != complete && !order->ConstructionInfo->IsInProgress();
    }));
    const bool arePartsTaken =
        TroopsFactoryWrapperReadOnly::AreTroopsClaimed() && _groupId != static_cast<int32_t>(TroopsGroupId::Traps);
    ShowAssigneButton.Set(arePartsTaken ? first->TotalCount != first->PendingCount : complete != nullptr);
    const bool isTraining = arePartsTaken ? first->PendingCount > 0 : !complete;
    First->Set(user, isTraining ? BoostState::For(_first) : nullptr);
    All->Set(user, Queue->Count() > 0 ? BoostState::ForTroopsQueue(_groupId) : nullptr);
    RefreshOnNormalized(user);
}

/// Updates the progress and the remaining time of the queue.
void UnitShopQueueItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const auto& first = _first.Get(user);
    if (!first) return;
    const auto tell = [](TimeSpan time, DateFormatModes mode) {
        return FormatHelper::GetDateTimeString(time, mode, {.Colons = true});
    };
    const auto left = factory.GetOrderTotalTimeLeft(first, false);
    const bool isTraining = left && left->TotalSeconds() > 1;
    const int32_t progress =
        factory.GetCompleteOrder(_groupId) ? 100 : std::clamp(factory.GetOrderTotalProgress(first).value_or(0), 0, 100);
    StartValue.Set(static_cast<float>(progress) / 100);
    const int64_t trained = TroopsFactoryWrapperReadOnly::AreTroopsClaimed() ? first->TotalCount - first->PendingCount
                                                                             : first->TotalCount * progress / 100;
    FirstUnitsCount.SetFormat("({0}/{1})", FormatHelper::Amount(trained),
                              FormatHelper::Amount(first->TotalCount));
    if (isTraining)
        FirstUnitsTrainingTime.Set(tell(*left, DateFormatModes::Full));
    else
        FirstUnitsTrainingTime.SetLocalizedValue("forms-unitShop-queueTab-done");
    const auto next = first->ConstructionInfo->LeftTime();
    if (isTraining && next && first->PendingCount != 1)
        NextUnitTimeLeft.SetLocalizedValue("forms-unitShop-queueTab-nextTroopTimeLeft",
                                           tell(*next, DateFormatModes::Short));
    else
        NextUnitTimeLeft.Set("");

    const auto orders = factory.GetOrders(_groupId);
    const auto total = BoostsHelper::GetTotalQeueueTime(user, orders, true);
    TotalTrainingTime.Set(total > TimeSpan() ? tell(total, DateFormatModes::ThreeValues) : "");
}

/// Moves the troops that have finished their training to the army.
void UnitShopQueueItemContext::OnTakeDoneTroops() {
    UserRef<TroopsOrder> done;
    {
        const auto user = AppModel::ReadUser();
        const auto& factory = user.Troops().Factory();
        done.Set(user, TroopsFactoryWrapperReadOnly::AreTroopsClaimed() ? factory.GetOrderWithReadyTroopsPack(_groupId)
                                                                        : factory.GetCompleteOrder(_groupId));
    }
    if (!done.IsNull()) Do(New<ClaimTroopsPackCmd>(done));
}

}
