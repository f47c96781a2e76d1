#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/controls/RelatedObjItemContext.h"
#include "screens/controls/ResourcesContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/research/DrawingContext.h"
#include "screens/research/TechLevelsInfoContext.h"

namespace vantrel {

/// What the next level of a technology costs, and how long it takes.
class TechnologySaleInfoContext : public SimpleContext {
    VANTREL_OBJECT(TechnologySaleInfoContext)
    Child<ResourcesContext> Price;
    Child<ResourcesContext> InstantPrice;
    StringProperty ConstructionSeconds;
    IntProperty Experience;

    void Set(const UserReadGuard& user, const Ref<SceneObject>& technology);
};

/// A technology: what it gives and requires, and the buttons to research it.
class TechInfoContext : public FormContext<TechInfoState> {
    VANTREL_OBJECT(TechInfoContext)
public:
    IntProperty TechId;
    StringProperty Level, Description, CommonDescription;
    /// The highest level is reached.
    BoolProperty IsDeveloped;
    /// It can be improved; otherwise it is to be researched.
    BoolProperty UpgradeOrDevelopingLabel;

    // What the level reached gives, and the next one.
    BoolProperty ShowCurrentBonus, ShowNextBonus, ShowLevelsInfo;
    Child<TechLevelInfoItemContext> Current, Next;
    Child<ContextList<RelatedObjItemContext>> DependedTroops;
    /// What it opens; only before it is researched.
    Child<ContextList<RelatedObjItemContext>> DependedItems;
    BoolProperty IsDeveloping;

    Child<ContextList<RelatedObjItemContext>> RequiredObjects;
    BoolProperty IsRequirementsBlockAvailable;
    /// Parts of its drawing, while it lacks some.
    Child<ContextList<DrawingContext>> Drawings;
    StringProperty BlackCrystalsDescription;
    BoolProperty ShowBlackCrystalsDescription;

    // To research it.
    BoolProperty IsAvailable, ShowInstantUpgradeControl;
    Child<TechnologySaleInfoContext> SaleInfo;

    // While it is researched.
    Child<JobContext> Job;
    BoolProperty ShowCancel;

    /// Of the future city.
    static bool IsFutureTechnology(int32_t typeId) noexcept;
    /// An item that higher levels take, which is part of their price.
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
    void ShowRequired(const UserReadGuard& user, const SceneObject& technology);
    void ShowPrice(const UserReadGuard& user, const Ref<SceneObject>& technology);
    void Buy(bool isInstant);

    int32_t _lastLevel = 0;
};

}
