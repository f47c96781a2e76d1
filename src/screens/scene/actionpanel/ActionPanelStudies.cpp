#include "screens/scene/actionpanel/ActionPanelStudies.h"

#include "base/Register.h"
#include "model/heroes/AbilityType.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/player/UserReadGuard.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormTabs.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelStudyContext, RefreshableContext, FIELD(Name), FIELD(LevelName), FIELD(Job), METHOD(OpenForm))
VANTREL_TYPE(ActionPanelSkillContext, ActionPanelStudyContext)
VANTREL_TYPE(ActionPanelDragonAbilitiesContext, ActionPanelStudyContext, METHOD(OpenDragonAbilities))

// The hero's skills.

void ActionPanelSkillContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Skills().OnChanged);
}

/// Shows the name and the level of the hero's skill that is being learned, and returns its job. Returns null if no
/// skill is being learned.
Ref<BoostState> ActionPanelSkillContext::ShowStudy(const UserReadGuard& user) {
    const auto skill = user.Skills().GetResearchingSkill();
    const auto type = skill ? skill->SkillType() : nullptr;
    if (!type) return nullptr;
    Name.Set(LocalizedText::TextOf(type->Name));
    LevelName.SetLocalizedValue("forms-techInfo-level", skill->Level(), type->LevelsCount());
    return BoostState::For(UserRef(user, skill));
}

void ActionPanelSkillContext::OpenForm() {
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(FormTabs::HeroSkills));
}

// Abilities of the dragon.

void ActionPanelDragonAbilitiesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Dragon().OnChanged);
}

/// Shows the name and the level of the dragon's ability that is being learned, and returns its job. Returns null if no
/// ability is being learned.
Ref<BoostState> ActionPanelDragonAbilitiesContext::ShowStudy(const UserReadGuard& user) {
    const auto& abilities = user.Dragon().Data().Abilities;
    const auto ability = abilities ? abilities.FirstOrDefault(&Ability::IsInProgress) : nullptr;
    const auto type = ability ? ability->AbilityType() : nullptr;
    if (!type) return nullptr;
    _typeId = type->Id;
    Name.Set(LocalizedText::TextOf(type->Name));
    LevelName.SetLocalizedValue("forms-techInfo-level", ability->Level(), type->LevelsCount());
    return BoostState::For(UserRef(user, ability));
}

void ActionPanelDragonAbilitiesContext::OpenForm() {
    AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(_typeId, /*openPreviousAfterResearch=*/true));
}

void ActionPanelDragonAbilitiesContext::OpenDragonAbilities() { DragonHelpers::OpenDragon(DragonTab::AbilitiesTree); }

}
