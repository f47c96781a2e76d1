#include "screens/research/ScientificCenterContext.h"

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TreeElement.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/research/TechInfoContext.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(ScientificCenterContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(TechTree1), FIELD(TechTree2), FIELD(TechTree3), FIELD(TechTree4), FIELD(Tabs),
    FIELD(BlackCrystalsCount), FIELD(ShowBlackCrystals), FIELD(BonusActivated), FIELD(TechnologiesBonus),
    FIELD(TechnologiesBonusInfo), FIELD(Researchers))

ScientificCenterContext::ScientificCenterContext()
    : TechTree1(TechnologyTreeId::Battle),
      TechTree2(TechnologyTreeId::Economy),
      TechTree3(TechnologyTreeId::Castle),
      TechTree4(TechnologyTreeId::Hero) {
    Tabs->InitWithTabs({BuildingInfo, TechTree1, TechTree2, TechTree3, TechTree4});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

/// Sets the texts and selects the tab that opens. This is the tree with the technology that the caller has asked for.
/// If a quest asks the player to upgrade the building, it is the tab with the description of the building.
void ScientificCenterContext::Initialize(const UserReadGuard& user) {
    // Until a building is finished, its level is 0.
    const auto building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdResearchCenter, /*minLevel=*/0);
    if (!building) throw NullReferenceException("ScientificCenter SceneObject not found");
    TitleText.SetLocalizedValue("forms-scientificCenter-header");
    HelpText.SetLocalizedValue("controls-wizardPopup-techTreeAssistantOnly");
    BuildingInfo->Set(UserRef(user, building));
    const auto state = NotEmptyState();
    // Open the tree with this technology.
    const int32_t wantedTechnologyId = state->WantedTechnologyId;
    const auto wanted = StaticData::Current()->TechnologyTreeData.FirstOrDefault(
        [&](const auto& element) { return element->TypeId == wantedTechnologyId; });
    if (wanted) state->TabToOpen = ScientificCenterTab{static_cast<int32_t>(wanted->TechnologyTreeId)};
    const bool isQuestAboutBuilding = QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdResearchCenter);
    if (isQuestAboutBuilding) state->TabToOpen = ScientificCenterTab::Info;
}

void ScientificCenterContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Technologies().OnChanged);
    Subscriber.Enable(user.Researchers().OnChanged);
}

/// Some technologies cost black crystals. Returns true if this technology does, and if the player meets its
/// requirements. Missing upgrade items and drawings don't matter, because the player can buy them.
static bool CanUseBlackCrystals(const SceneObject& technology) {
    const auto sale = technology.SaleableInfo();
    if (!sale || !sale->Price || sale->Price->BlackCrystals <= 0) return false;
    const auto& missing = technology.Buyable().MissingObjects;
    return !missing || missing.All([](const auto& required) {
        if (required->RequiredType == RequiredType::BlackMarketPackItem)
            return TechInfoContext::IsUpgradeItem(*required);
        const bool isDrawing = StaticData::GetTechnologyForDrawing(required->TypeId) != nullptr;
        return isDrawing;
    });
}

/// Shows the technology trees, the researchers and the bonus for complete research. Shows the player's black crystals
/// only if the player can use them for a technology now.
void ScientificCenterContext::Refresh(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    BlackCrystalsCount.Set(static_cast<int32_t>(user.Resources().Raw()->BlackCrystals));
    ShowBlackCrystals.Set(StaticData::Current()->TechnologyTreeData.Any([&](const auto& element) {
        const auto technology = user.Technologies()[element->TypeId];
        return technology && CanUseBlackCrystals(*technology);
    }));
    const int32_t tab = static_cast<int32_t>(state->TabToOpen);
    Tabs->SetTab(tab);
    const int32_t wantedTechnologyId = state->WantedTechnologyId;
    // The first tab describes the building, so the index of the tree is `tab - 1`.
    if (tab > 0 && wantedTechnologyId > 0) Trees()[tab - 1]->SetTechnologyId(wantedTechnologyId);
    for (const auto& tree : Trees()) tree->RefreshStatistics(user);
    ShowBonus(user);
    Researchers->Set(ConstructionWorkerHelper::GetPlaces(user, WorkerTypes::ResearchWorker));
}

/// When the player has researched all technologies, the mines produce some percent more. Shows this bonus, and whether
/// the player already has it. Shows nothing if the server's configuration contains no such bonus.
void ScientificCenterContext::ShowBonus(const UserReadGuard& user) {
    const auto& bonus = StaticData::Current()->FreeTechnologiesResearchedMiningBonusPercent;
    BonusActivated.Set(bonus && user.ConstructionData()->FreeTechnologiesResearched);
    if (!bonus) {
        TechnologiesBonus.Set("");
        TechnologiesBonusInfo.Set("");
        return;
    }
    const double percent = bonus->GetAny() * 100;  // the text shows only the bonus for the first resource
    if (percent > 0)
        TechnologiesBonus.SetLocalizedValue(
            BonusActivated ? "forms-scientificCenter-hasBonus" : "forms-scientificCenter-bonus",
            "+" + Localized("forms-global-variableWithPercentage", percent));
    else
        TechnologiesBonus.Set("");
    TechnologiesBonusInfo.SetLocalizedValue(BonusActivated
                                                ? "controls-technologiesTree-allresearchedTechnologiesBonusActivated"
                                                : "controls-technologiesTree-allresearchedTechnologiesBonusInfo",
                                            percent);
}

void ScientificCenterContext::OnTabChanged() {
    if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = ScientificCenterTab{Tabs->Index()};
}

void ScientificCenterContext::OnBackClick() {
    for (const auto& tree : Trees()) tree->ResetToLastResearchedTechnology();
    FormContext::OnBackClick();
}

void ScientificCenterContext::OnDisabled() {
    if (CurrentState) CurrentState->ScrollTop = false;
}

}
