#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/controls/RelatedObjItemContext.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/research/DrawingContext.h"
#include "screens/research/TechLevelsInfoContext.h"

namespace vantrel {

class TechnologyTypeInfo;

/// Shows the price and the duration of the next level of a technology.
class TechnologySaleInfoContext : public Context {
    VANTREL_OBJECT(TechnologySaleInfoContext)
    Child<ResourcesContext> Price;
    Child<ResourcesContext> InstantPrice;
    /// True if the player can finish the research for free soon after its start.
    BoolProperty IsSoonFree;
    StringProperty ConstructionSeconds;
    IntProperty Experience;

    void Set(const UserReadGuard& user, const Ref<SceneObject>& technology);
};

/// The screen of a technology. It shows bonuses and requirements, and has buttons to start the research.
class TechInfoContext : public FormContext<TechInfoState> {
    VANTREL_OBJECT(TechInfoContext)
public:
    IntProperty TechId;
    StringProperty Level, Description, CommonDescription;
    /// True if the technology has reached its highest level.
    BoolProperty IsDeveloped;
    /// Selects the text of the button. False selects "research", for a technology that isn't researched yet. True
    /// selects "upgrade".
    BoolProperty UpgradeOrDevelopingLabel;

    // The bonuses of the current level and of the next one.
    BoolProperty ShowCurrentBonus, ShowNextBonus, ShowLevelsInfo;
    Child<TechLevelInfoItemContext> Current, Next;
    Child<ContextList<RelatedObjItemContext>> DependedTroops;
    /// The objects that this technology unlocks. Only shown before it is researched.
    Child<ContextList<RelatedObjItemContext>> DependedItems;
    BoolProperty IsDeveloping;

    Child<ContextList<RelatedObjItemContext>> RequiredObjects;
    BoolProperty IsRequirementsBlockAvailable;
    /// The parts of the drawing. Only shown while some are missing.
    Child<ContextList<DrawingContext>> Drawings;
    StringProperty BlackCrystalsDescription;
    BoolProperty ShowBlackCrystalsDescription;

    // The controls for starting the research. They are visible until it has started.
    BoolProperty IsAvailable, ShowInstantUpgradeControl;
    Child<TechnologySaleInfoContext> SaleInfo;

    // The controls for a running research.
    Child<JobContext> Job;
    BoolProperty ShowCancel;

    /// Returns true if the technology belongs to the future city, the second part of the player's base.
    static bool IsFutureTechnology(int32_t typeId) noexcept;
    /// Returns true for an item that higher levels of a technology require. Such an item is shown as a part of the
    /// price.
    static bool IsUpgradeItem(const RequiredObject& required);

    void OnBuyClick() { Buy(false); }
    void OnBuyInstantlyClick() { Buy(true); }
    void OnCancelClick();
    void OnOpenLevelsInfo();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowDepended(const UserReadGuard& user, const SceneObjectType& type, int32_t level);
    void ShowImprovedTroops(const TechnologyTypeInfo& technology, int32_t level);
    void ShowRequired(const UserReadGuard& user, const SceneObject& technology);
    void ShowPrice(const UserReadGuard& user, const Ref<SceneObject>& technology);
    void Buy(bool isInstant);

    int32_t _levelBeforeResearch = 0;
};

}
