#include "screens/scene/actionpanel/ActionPanelTraining.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsTypeInfoHelper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/TroopsStates.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelTrainingItemContext, RefreshableContext,
    FIELD(Group), FIELD(ActionType), FIELD(Name), FIELD(TroopsType), FIELD(BadgeText), FIELD(Job), FIELD(ActionText),
    METHOD(OnActionButtonClick), METHOD(OnTakeDoneTroops))
VANTREL_TYPE(ActionPanelTrainingContext, BaseActionPanelTabContext, FIELD(Items))

void ActionPanelTrainingItemContext::Set(TroopsGroupId group) {
    Group.Set(group);
    MarkAsDirtyAndResubscribe();
}

void ActionPanelTrainingItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

/// A training queue is locked until the player has certain technologies and buildings. `missing` contains those that
/// the player doesn't have yet, and can be null. Returns the one that the queue's button opens: the first technology,
/// or the first building if no technology is missing.
static Ref<const SceneObjectType> ChooseMissing(const List<Ref<const SceneObjectType>>& missing) {
    if (!missing) return nullptr;
    const auto technology = missing.FirstOrDefault([](const auto& each) { return each->IsTechnology(); });
    return technology ? technology : missing.FirstOrDefault();
}

/// Shows the training queue for one group of troops, for example artillery. The queue is locked, empty or in progress,
/// or it contains trained troops that the player can collect.
void ActionPanelTrainingItemContext::Refresh(const UserReadGuard& user) {
    const auto& factory = user.Troops().Factory();
    const auto order = factory.GetFirstOrder(Group);  // null if the queue is empty
    Job->Set(user, order ? BoostState::For(UserRef(user, order)) : nullptr);
    const auto type = order ? StaticData::GetObjectType(order->TypeId) : nullptr;
    const bool isLocked = !order && !factory.IsOrderEnabled(Group);
    const auto getAction = [&] {
        if (factory.IsOrderCompleted(Group)) return ActionTypes::GroupCompleted;
        if (order) return ActionTypes::GroupInProgress;
        return isLocked ? ActionTypes::GroupIsLocked : ActionTypes::GroupIsEmpty;
    };
    const auto action = getAction();
    ActionType.Set(action);
    const TroopsGroupId group{Group.Value()};
    // `Infantry2` is the queue for scouts, so use their name.
    const auto kind = group == TroopsGroupId::Infantry2 ? TroopsKindId::Recon : TroopsKindId::Attacking;
    Name.Set(type ? LocalizedText::TextOf(type->Name) : TroopsTypeInfoHelper::GetUnitGroupString(kind, group));
    // If the player can collect trained troops, show their type. Otherwise show the type that is being trained.
    const auto shownOrder = action == ActionTypes::GroupCompleted ? factory.GetCompleteOrder(Group) : order;
    TroopsType.Set(shownOrder ? shownOrder->TypeId : 0);
    // Show how many troops of the order are trained, for example "3/10".
    BadgeText.Set(action == ActionTypes::GroupInProgress
                      ? Format("{0}/{1}", order->TotalCount - order->PendingCount, order->TotalCount)
                      : String(""));
    if (isLocked) {
        _missing = ChooseMissing(factory.GetMissingObjects(Group));
        ActionText.SetLocalizedValue("controls-actionPanel-training-open");
    } else if (action == ActionTypes::GroupIsEmpty) {
        ActionText.SetLocalizedValue("controls-actionPanel-training-toUnitsShop");
    } else {
        ActionText.Set("");
    }
}

void ActionPanelTrainingItemContext::OnActionButtonClick() {
    switch (ActionTypes{ActionType.Value()}) {
    case ActionTypes::GroupInProgress:
    case ActionTypes::GroupIsEmpty: return OpenShop();
    case ActionTypes::GroupIsLocked: return ShowRequired();
    case ActionTypes::GroupCompleted: return;  // another button collects the troops, see `OnTakeDoneTroops`
    }
}

/// Opens the shop on the tab that trains these troops.
void ActionPanelTrainingItemContext::OpenShop() {
    const auto tabOf = [](TroopsGroupId group) {
        switch (group) {
        case TroopsGroupId::Armoured: return UnitShopTab::Armoured;
        case TroopsGroupId::Artillery: return UnitShopTab::Artillery;
        case TroopsGroupId::Aerospace: return UnitShopTab::Aerospace;
        case TroopsGroupId::FutureUnits1: return UnitShopTab::Queue;  // the shop doesn't sell these troops
        default: return UnitShopTab::Infantry;                        // also trains scouts
        }
    };
    AppViewModel::Forms()->Open(FormType::UnitShopForm, FormNavigation::OpenTab(tabOf(TroopsGroupId{Group.Value()})));
}

/// Opens the technology or building that the player needs before these troops can be trained.
void ActionPanelTrainingItemContext::ShowRequired() {
    if (!_missing) return;
    // After the research, the player returns to the base or the map.
    if (_missing->IsTechnology())
        AppViewModel::Forms()->Open(New<TechInfoState>(_missing->Id, /*openPreviousAfterResearch=*/false));
    else
        FormManagerExtensions::OpenObjectInfo(_missing);
}

/// Moves the troops that have finished their training to the army.
void ActionPanelTrainingItemContext::OnTakeDoneTroops() {
    const auto user = AppModel::ReadUser();
    const UserRef done(user, user.Troops().Factory().GetCompleteOrder(Group));
    if (!done.IsNull()) Do(New<ClaimTroopsPackCmd>(done));
}

/// Shows a row for each group of troops.
void ActionPanelTrainingContext::Refresh(const UserReadGuard& user) {
    using enum TroopsGroupId;
    List groups{Infantry, Infantry2, Armoured, Artillery, Aerospace};
    // Add a row for the troops of the future city only while some are being trained. The button of an empty row would
    // open the ordinary shop, which doesn't offer these troops.
    if (user.Troops().Factory().GetFirstOrder(static_cast<int32_t>(FutureUnits1))) groups.Add(FutureUnits1);
    if (Items->Count() != groups.Count()) Items->Set(groups);
    BaseActionPanelTabContext::Refresh(user);
}

void ActionPanelTrainingContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Troops().Factory().OnTroopsOrderChanged);
}

/// Returns the first order of each queue. The other orders of a queue wait for this one.
List<Ref<TroopsOrder>> ActionPanelTrainingContext::FirstOrders(const UserReadGuard& user) const {
    auto orders = List<Ref<TroopsOrder>>::New();
    const auto& factory = user.Troops().Factory();
    for (int32_t i = 0; i < Items->Count(); ++i)
        if (const auto order = factory.GetFirstOrder((*Items)[i]->Group)) orders.Add(order);
    return orders;
}

Ref<BoostState> ActionPanelTrainingContext::GetNearest(const UserReadGuard& user) {
    // On some servers, finished troops stay in their order until the player claims them.
    const auto running = FirstOrders(user).Where([](const auto& order) { return order->PendingCount > 0; });
    const auto order = user.Troops().Factory().GetOrderWithMinimalTotalTimeLeft(running);
    return order ? BoostState::For(UserRef(user, order)) : nullptr;
}

String ActionPanelTrainingContext::GetBadge(const UserReadGuard& user) {
    return Format("{0}/{1}", FirstOrders(user).Count(), Items->Count());
}
}
