/*
 * Maps pages and types of help request to the tabs that contain them, so that callers don't need
 * to know how the screens are divided.
 */
#include "screens/forms/FeatureStates.h"

#include "model/alliance/AllianceTypes.h"
#include "viewmodel/FormNavigation.h"

namespace vantrel {

/// Returns the tab of the generals' centre that contains this page.
static GeneralsCenterTab GetTab(GeneralCenterCategory category) {
    switch (category) {
    case GeneralCenterCategory::Craft: return GeneralsCenterTab::Craft;
    case GeneralCenterCategory::Scrolls: return GeneralsCenterTab::Summon;
    case GeneralCenterCategory::Dislocation: return GeneralsCenterTab::Dislocations;
    case GeneralCenterCategory::Monster: return GeneralsCenterTab::Monsters;
    default: return GeneralsCenterTab::Collection;
    }
}

GeneralsCenterState::GeneralsCenterState(GeneralCenterCategory category)
    : GeneralsCenterState(GetTab(category), category) {}

bool EmbassyNavigation::IsDevelopmentRequest(AllianceHelpRequestTypeId type) {
    // The second condition relies on the numeric order of the enumeration. A new type placed
    // between `Technologies` and `DragonAbility` also counts as development.
    return type == AllianceHelpRequestTypeId::Buildings ||
           (type >= AllianceHelpRequestTypeId::Technologies && type <= AllianceHelpRequestTypeId::DragonAbility);
}

int32_t EmbassyNavigation::GetAllianceHelpRequestTab(AllianceHelpRequestTypeId type) {
    // The values 0, 1 and 2 are passed on as subtab indexes, so their order must match the inner
    // tabs on the screen.
    enum Tab { Reinforcements, Resources, Attacks };
    switch (type) {
    case AllianceHelpRequestTypeId::Reinforcement: return Reinforcements;
    case AllianceHelpRequestTypeId::AttackSector:
    case AllianceHelpRequestTypeId::AttackTower:
    case AllianceHelpRequestTypeId::AttackAllianceCity: return Attacks;
    default: return Resources;
    }
}

Ref<FormNavigationState> EmbassyNavigation::ForRequests(AllianceHelpRequestTypeId type) {
    const auto open = [](EmbassyTab tab) { return FormNavigation::OpenTab(tab); };
    // Check this first. `GetAllianceHelpRequestTab` doesn't reject development requests: for
    // `Buildings` it returns 1, the tab `Resources`.
    if (IsDevelopmentRequest(type)) return open(EmbassyTab::ConstructionRequests);
    return FormNavigation::ThenSubtab(open(EmbassyTab::Requests), GetAllianceHelpRequestTab(type));
}

}
