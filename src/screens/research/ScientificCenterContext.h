#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/research/TechTreeContext.h"
#include "screens/scene/actionpanel/ActionPanelWorkers.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen of the research centre. It has tabs for the building and for the trees of technologies.
class ScientificCenterContext : public FormContext<ScientificCenterState> {
    VANTREL_OBJECT(ScientificCenterContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<TechTreeContext> TechTree1, TechTree2, TechTree3, TechTree4;
    Child<TabsContext> Tabs;

    IntProperty BlackCrystalsCount;
    /// True if the player can use black crystals for a technology now. Then the screen shows how many the player has.
    BoolProperty ShowBlackCrystals;
    // The bonus for researching all technologies.
    BoolProperty BonusActivated;
    StringProperty TechnologiesBonus, TechnologiesBonusInfo;
    Child<ContextList<ActionPanelResearchItemContext>> Researchers;

    ScientificCenterContext();

    void OnBackClick() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override;

private:
    List<Ref<TechTreeContext>> Trees() const { return {TechTree1, TechTree2, TechTree3, TechTree4}; }
    void OnTabChanged();
    void ShowBonus(const UserReadGuard& user);

    const Action<> _onTabChanged{this, &ScientificCenterContext::OnTabChanged};
};

}
