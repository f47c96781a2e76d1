#include "screens/troops/caravan/SendResourcesContext.h"

#include <algorithm>
#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/UnitSendCmd.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/StatsTypeId.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SendResourcesContext, FormContextBase,
    FIELD(TargetUser), FIELD(Requested), FIELD(CaravansCapacity), FIELD(DeliveryTime), FIELD(CaravansLeftToday),
    FIELD(ResourceType), FIELD(Quantity), METHOD(SelectMoney), METHOD(SelectUranium), METHOD(SelectTitanite),
    METHOD(OnSendResources))

SendResourcesContext::SendResourcesContext() { Quantity->OnSelectedValueChanged.Subscribe(_onQuantity); }

/// Selects the resource that the other player has asked for. If they haven't asked, selects money.
void SendResourcesContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-sendResources-title");
    const auto requested = CurrentState ? CurrentState->RequestedResources : nullptr;
    if (requested) Requested.Set(String::Join(", ", ResourcesCapacityHelper::GetAmountTexts(*requested)));
    auto type = ResourceTypeId::Money;
    if (requested && requested->Uranium > 0)
        type = ResourceTypeId::Uranium;
    else if (requested && requested->Titanite > 0)
        type = ResourceTypeId::Titanite;
    ResourceType.Set(type);
    SelectAmount(user);
}

/// Selects the amount that the other player has asked for. If they haven't asked, selects as much as possible.
void SendResourcesContext::SelectAmount(const UserReadGuard& user) {
    Quantity->Set(GetLimit(user));
    const auto& requested = CurrentState->RequestedResources;
    const int32_t requestedAmount = requested ? ToWhole<int32_t>(requested->FromType(Type())) : 0;
    Quantity->SetValue(requestedAmount > 0 ? requestedAmount : Quantity->MaxValue());
}

void SendResourcesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

int32_t SendResourcesContext::GetLimit(const UserReadGuard& user) const {
    return ToWhole<int32_t>(std::min({user.Resources().Raw()->FromType(Type()), user.Units().CaravanCapacity(),
                                      SendResourcesHelper::GetResourcesLeft(user, CurrentState->TargetUserId)}));
}

/// Shows who gets the caravan, how much it can carry, how many caravans are left today, how much the player can send,
/// and how long the caravan travels.
void SendResourcesContext::Refresh(const UserReadGuard& user) {
    TargetUser->Set(CurrentState->TargetUserId);
    CaravansCapacity.SetFormat("{0} {1}", FormatHelper::Amount(std::floor(user.Units().CaravanCapacity())),
                               Localized("forms-sendResources-count"));
    CaravansLeftToday.Set(SendResourcesHelper::GetCaravansLeftToday(user, CurrentState->TargetUserId));
    Quantity->Set(GetLimit(user));
    ShowTime(Quantity->Value());
}

void SendResourcesContext::RefreshOnNormalized(const UserReadGuard& user) {
    CaravansLeftToday.Set(SendResourcesHelper::GetCaravansLeftToday(user, CurrentState->TargetUserId));
    Quantity->Set(GetLimit(user));
}

Ref<TradingPayload> SendResourcesContext::GetPayload(const UserReadGuard& user) const {
    auto payload = New<TradingPayload>();
    payload->NumberOfCaravans = 1;
    payload->CaravanSpeed = user.Units().CaravanSpeed();
    payload->Resources = Resources::FromType(Type(), Quantity->Value());
    return payload;
}

/// Shows how long the caravan will travel. Shows nothing until the positions of both players are known. The slider
/// calls this function when the player changes the quantity.
void SendResourcesContext::ShowTime(int32_t /*quantity*/) {
    const auto user = AppModel::ReadUser();
    const auto note = CurrentState ? AppModel::UserNotes()[CurrentState->TargetUserId] : nullptr;
    if (!note || !note->MapPos || !user.MapPos()) return;
    DeliveryTime.Set(FormatHelper::GetDateTimeString(
        user.Units().GetTimeSpan(*GetPayload(user), *user.MapPos(), *note->MapPos,
                                 user.Units().IsFastMovingToFriend(CurrentState->TargetUserId)),
        DateFormatModes::Full));
}

void SendResourcesContext::Select(vantrel::ResourceTypeId type) {
    const bool hasChanged = ResourceType.Set(type);
    if (hasChanged) SelectAmount(AppModel::ReadUser());
}
void SendResourcesContext::SelectMoney() { Select(ResourceTypeId::Money); }
void SendResourcesContext::SelectUranium() { Select(ResourceTypeId::Uranium); }
void SendResourcesContext::SelectTitanite() { Select(ResourceTypeId::Titanite); }

/// Sends the caravan. If it is empty, if the target has no base on the map, or if a limit is reached, the player gets a
/// message instead.
void SendResourcesContext::OnSendResources() {
    if (Quantity->Value() < 1) return ShowMessage("forms-sendResourcesForm-emptyCaravan");
    const auto target = AppModel::UserNotes()[CurrentState->TargetUserId];
    if (target && !TroopsSendingHelper::CheckIsUserNoteOnMap(target)) return;
    if (!SendResourcesHelper::CheckCaravansCount() || !SendResourcesHelper::CheckLimits(CurrentState->TargetUserId))
        return;
    const auto input = New<UnitSendInput>();
    input->OwnerUserId = AppModel::UserId();
    input->TargetUserId = CurrentState->TargetUserId;
    input->TradingPayload = GetPayload(AppModel::ReadUser());
    input->IsFromUserContacts = CurrentState->FromUserContacts;
    Do(New<UnitSendCmd>(input), {this, &SendResourcesContext::OnSent});
}

/// Opens the map after the player's first caravans, so that the player sees them travel. After
/// `GoToMapCaravansCountLimit` caravans, returns to the previous screen instead.
void SendResourcesContext::OnSent() {
    MarkAsDirty();
    const double sentCount = AppModel::ReadUser().Stats().GetValue(StatsTypeId::CaravansSent);
    if (sentCount > Features()->GoToMapCaravansCountLimit) return OnBackClick();
    AppViewModel::Forms()->Close();
    Service<MainSceneManager>()->OpenMap();
}

}
