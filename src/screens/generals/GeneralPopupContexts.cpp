#include "screens/generals/GeneralPopupContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/config/StaticMonsterData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralRevivalCommands.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(GeneralActivityPopupContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.GeneralActivityPopupContext",
    FIELD(StateIndex), FIELD(Title), FIELD(General), METHOD(ClosePopup))
VANTREL_TYPE(GeneralSkillLevelUpPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Base.Popups.GeneralSkillLevelUpPopupContext", FIELD(GeneralName), FIELD(Skill), METHOD(ClosePopup))
VANTREL_TYPE(GeneralBusyPopupContext, PopupContextRefreshableBase, "Assets.Mobile.ViewModel.Base.Popups.GeneralBusyPopupContext",
    FIELD(General), FIELD(Price), METHOD(OnRevive), METHOD(ClosePopup))
VANTREL_TYPE(RefreshGeneralEnergyPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.RefreshGeneralEnergyPopupContext", FIELD(Price), FIELD(FullRefreshTime),
    METHOD(OnRefreshClick), METHOD(ClosePopup))

void GeneralActivityPopupContext::Set() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    General->Set(user, user.Generals().Get(CurrentState()->GeneralId));
    StateIndex.Set(static_cast<int32_t>(CurrentState()->InfoState));
    Title.SetLocalizedValue(Format("popups-generalsActivity-{0}", CurrentState()->InfoState));
}

void GeneralSkillLevelUpPopupContext::Set() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto general = user.Generals().Get(CurrentState()->GeneralId);
    if (!general) return;
    GeneralName.Set(GeneralsHelper::GetGeneralName(general->TypeId));
    for (const auto& skill : GeneralSkillContext::GetParams(user, *general))
        if (skill.SkillType == CurrentState()->ChangedSkillType) Skill->Set(skill);
}

void GeneralBusyPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

void GeneralBusyPopupContext::Refresh(const UserReadGuard& user) {
    const auto general = user.Generals().Get(CurrentState->GeneralId);
    if (general && general->IsDead()) {
        General->Set(user, general);
        return Price->Set(user.Shop().GetGeneralRevivePrice(general->Id));
    }
    const auto state = CurrentState;
    ClosePopup();
    if (general) state->OnAvailableCallback.SafeInvoke();
}

void GeneralBusyPopupContext::OnRevive() {
    MiniBankHelper::ValidatePurchase({.Price = Price->Resources()->Clone(),
                                      .OnOkCallback = [id = CurrentState->GeneralId] { New<ReviveGeneralCmd>(id)->BlockUi()->Execute(); }});
}

void RefreshGeneralEnergyPopupContext::Refresh(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->MonsterData;
    const auto missing = data.MaxEnergyPoints - user.Generals().Monsters().EnergyPoints();
    Price->Set(data.EnergyRefillPrice);
    if (missing >= 1) {
        FullRefreshTime.Set(FormatHelper::GetDateTimeString(TimeSpan::FromHours(missing / data.EnergyPerHour), DateFormatModes::ThreeValues));
        return;
    }
    const auto state = CurrentState;
    ClosePopup();
    state->OnOkCallBack.SafeInvoke();
}

void RefreshGeneralEnergyPopupContext::OnRefreshClick() {
    MiniBankHelper::ValidatePurchase({.Price = StaticData::Current()->MonsterData->EnergyRefillPrice->Clone(),
                                      .OnOkCallback = [] { New<RefillEnergyCmd>()->BlockUi()->Execute(); }});
}

}
