#include "screens/scene/actionpanel/ActionPanelStudies.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceHelpCommands.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelStudyContext, RefreshableContext, nullptr, FIELD(InProgress), FIELD(Name), FIELD(LevelName),
             FIELD(TimeLeft), FIELD(Progress), FIELD(BoostType), FIELD(BoostText), FIELD(BoostCost),
             METHOD(OnBoostButtonClick), METHOD(OpenForm))
VANTREL_TYPE(ActionPanelSkillContext, ActionPanelStudyContext,
             "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelSkillContext")
VANTREL_TYPE(ActionPanelDragonAbilitiesContext, ActionPanelStudyContext,
             "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelDragonAbilitiesContext")

void ActionPanelStudyContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableOnNormalized(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Alliance().Help().OnChanged);
}

void ActionPanelStudyContext::Refresh(const UserReadGuard& user) {
    _study = FindStudy(user);
    RefreshOnNormalized(user);
}

void ActionPanelStudyContext::RefreshOnNormalized(const UserReadGuard& user) {
    InProgress.Set(_study && _study->IsRunning(user));
    if (!InProgress) return;
    const auto left = _study->GetLeftTime(user);
    TimeLeft.Set(left && left->TotalSeconds() > 1 ? FormatHelper::GetDateTimeString(*left, DateFormatModes::Short)
                                                  : String(""));
    Progress.Set(static_cast<float>(_study->GetProgress(user).value_or(0)));
    const auto price = _study->GetPrice(user);
    const bool isFree = BoostsHelper::IsFree(price);
    const auto boost = BoostsHelper::GetBoostType(user, isFree, GetHelp(user), SceneLayer::Default);
    BoostType.Set(static_cast<int32_t>(boost));
    BoostText.Set(BoostsHelper::GetBoostButtonText(boost));
    BoostCost.Set(isFree ? 0 : static_cast<int32_t>(price->GoldMoney));
}

void ActionPanelStudyContext::OnBoostButtonClick() {
    if (!InProgress || _isFinishing) return;
    const Action<> finish = [self = Ref(this)] {
        self->_study->Boost(
            {}, [self] { self->_isFinishing = true; }, [self] { self->_isFinishing = false; });
    };
    switch (BoostTypes{BoostType.Value()}) {
    case BoostTypes::FreeBoost: return finish();
    case BoostTypes::BoostWithItems: return BoostsHelper::OpenBoostForm(_study);
    case BoostTypes::HelpRequest: return AskForHelp();
    case BoostTypes::BoostWithCrystals:
        MiniBankHelper::ValidatePurchase(
            {.Price = _study->GetPrice(AppModel::ReadUserOrUseCurrent()), .OnOkCallback = finish});
    }
}

// Skills.

void ActionPanelSkillContext::Subscribe(const UserReadGuard& user) {
    ActionPanelStudyContext::Subscribe(user);
    Subscriber.Enable(user.Skills().OnChanged);
}

Ref<BoostState> ActionPanelSkillContext::FindStudy(const UserReadGuard& user) {
    const auto skill = user.Skills().GetResearchingSkill();
    const auto type = skill ? skill->SkillType() : nullptr;
    if (!type) return nullptr;
    Name.Set(LocalizedText::TextOf(type->Name));
    LevelName.SetLocalizedValue("forms-techInfo-level", skill->Level(), type->LevelsCount());
    return BoostState::For(UserRef(user, skill));
}

void ActionPanelSkillContext::OpenForm() {
    constexpr int32_t SkillsTab = 1;
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(SkillsTab));
}

// Abilities of the dragon.

void ActionPanelDragonAbilitiesContext::Subscribe(const UserReadGuard& user) {
    ActionPanelStudyContext::Subscribe(user);
    Subscriber.Enable(user.Dragon().OnChanged);
}

Ref<BoostState> ActionPanelDragonAbilitiesContext::FindStudy(const UserReadGuard& user) {
    const auto& abilities = user.Dragon().Data().Abilities;
    const auto ability = abilities ? abilities.FirstOrDefault(&Ability::IsInProgress) : nullptr;
    const auto type = ability ? ability->AbilityType() : nullptr;
    if (!type) return nullptr;
    _typeId = type->Id;
    Name.Set(LocalizedText::TextOf(type->Name));
    LevelName.SetLocalizedValue("forms-techInfo-level", ability->Level(), type->LevelsCount());
    return BoostState::For(UserRef(user, ability));
}

std::optional<AllianceHelpRequestTypeId> ActionPanelDragonAbilitiesContext::GetHelp(const UserReadGuard& user) const {
    const auto ability = user.Dragon().GetAbility(_typeId);
    if (!ability || !user.Alliance().Help().IsDragonAbilityHelpAvailable(ability)) return {};
    return AllianceHelpRequestTypeId::DragonAbility;
}

void ActionPanelDragonAbilitiesContext::AskForHelp() {
    New<AddDragonAbilityAllianceHelpRequestCmd>(_typeId, false, "")->Execute();
}

void ActionPanelDragonAbilitiesContext::OpenForm() {
    AppViewModel::Forms()->Open(FormType::DragonAbilityInfoForm, New<DragonAbilityInfoState>(_typeId));
}

}
