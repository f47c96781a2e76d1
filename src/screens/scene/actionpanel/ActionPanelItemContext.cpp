#include "screens/scene/actionpanel/ActionPanelItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelBaseItemContext, RefreshableContext, nullptr, VANTREL_ACTION_PANEL_ITEM_MEMBERS)

void ActionPanelBaseItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

void ActionPanelBaseItemContext::Refresh(const UserReadGuard& user) {
    ItemRef.Set(user, FindItem(user));
    ShowHelp(user);
    ActionPanelBaseItemContext::RefreshOnNormalized(user);
}

void ActionPanelBaseItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& item = ItemRef.Get(user);
    const auto work = item ? item->ConstructionInfo : nullptr;
    const bool isOn = work && work->IsInProgress();
    const auto left = isOn ? work->LeftTime() : std::nullopt;
    TimeLeft.Set(left && left->TotalSeconds() > 1 ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Short) : String(""));
    Progress.Set(isOn ? static_cast<float>(work->Progress().value_or(0)) / 100 : 0);
    if (!isOn) return;
    const auto price = user.Shop().GetInstantObjectBoostPrice(item, false);
    const bool isFree = BoostsHelper::IsFree(price);
    const auto help = IsAllianceHelpAvailable(user, item) ? std::optional(HelpType()) : std::nullopt;
    const auto& looks = item->Type()->GraphicsInfo;
    const auto layer = looks ? looks->Layer : SceneLayer::Default;
    const auto boost = BoostsHelper::GetBoostType(user, isFree, help, layer);
    BoostType.Set(static_cast<int32_t>(boost));
    BoostText.Set(BoostsHelper::GetBoostButtonText(boost));
    BoostCost.Set(isFree ? 0 : static_cast<int32_t>(price->GoldMoney));
}

void ActionPanelBaseItemContext::ShowHelp(const UserReadGuard& user) {
    const auto& item = ItemRef.Get(user);
    const auto request = item ? user.Alliance().Help().GetUserRequestById(item->Key(), HelpKind()) : nullptr;
    ShowClanHelpProgress.Set(request != nullptr);
    if (request)
        ClanHelpProgress.SetLocalizedValue("controls-actionPanel-workers-clanHelpProgress", request->ResponsesCount,
                                           user.Alliance().Help().GetMaxResponsesCount());
}

void ActionPanelBaseItemContext::OnBoostButtonClick() {
    if (!CanBoost() || _isRunning) return;
    const auto run = [self = Ref(this)](const auto& cmd) {
        cmd->IfStarting([self](const auto&) { self->_isRunning = true; })
            ->IfFinished([self](const auto&) { self->_isRunning = false; })
            ->Execute();
    };
    const Action<> boost = [self = Ref(this), run] { run(self->GetBoostCmd(self->ItemRef)); };
    switch (BoostTypes{BoostType.Value()}) {
        case BoostTypes::FreeBoost: return boost();
        case BoostTypes::BoostWithItems: return BoostsHelper::OpenBoostForm(ItemRef);
        case BoostTypes::HelpRequest: {
            const auto id = ItemRef.Get(AppModel::ReadUserOrUseCurrent())->Key();
            return run(New<AddSceneObjectRequestAllianceHelpCmd>(id, false, "", HelpType()));
        }
        case BoostTypes::BoostWithCrystals: {
            const auto price = [&] {
                const auto user = AppModel::ReadUserOrUseCurrent();
                return user.Shop().GetInstantObjectBoostPrice(ItemRef.Get(user), false);
            }();
            MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = boost});
        }
    }
}

}
