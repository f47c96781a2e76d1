#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

class TroopsTierTypeLevelInfo;

/// A row for a tier of troops, which is a group of types with a common rank. Shows the rank and the requirements for
/// the next one.
class BattleExpItemContext : public UnitRankContext {
    VANTREL_OBJECT(BattleExpItemContext)
public:
    VANTREL_NESTED_ENUM(ItemState, int32_t,
        Default = 0, ExpRequirement = 1, UpgradeRequirement = 2, ReadyForUpgrade = 3, InUpgrade = 4,
        UnappliedPoints = 5, MaxLevel = 6, MaxLevelUnappliedPoints = 7)

    IntProperty TypeId;
    StringProperty Name;
    IntProperty StateId;
    // `AttackBonus` and `DefenseBonus` are the bonus points that the player has given to attack and to defence.
    // `BonusMaxValue` is the number of bonus points that the player gets from all ranks together.
    IntProperty AttackBonus, DefenseBonus, BonusMaxValue;
    BoolProperty CanRedistribute;
    /// True if a quest asks the player to raise this rank or to distribute its points.
    BoolProperty IsRecommended;

    // The missing requirements for the next rank. `ExpRequired` is true if the troops need more battle experience.
    // `RequiredLevelPoints` is the number of level points that the player still needs.
    BoolProperty ExpRequired;
    IntProperty RequiredLevelPoints;
    /// The number of level points that the next rank costs.
    IntProperty LevelPointsPrice;
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    StringProperty TimeRequired;

    // The running upgrade.
    Child<JobContext> Job;

    void Set(const UserReadGuard& user, const Ref<const TroopsTier>& tier);

    void OnLevelUpClicked() override;
    void OnAssignPointsClicked();
    void OnReassignPointsClicked();
    void OnLevelPointsClicked();
    void OnOpenUnitInfo();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t TierId() const;
    bool ShowRequirements(const UserReadGuard& user, const Ref<const TroopsTierTypeLevelInfo>& next);
    ItemState GetState(bool isUpgrading, bool hasNextRank, bool lacksObjectsOrLevelPoints) const;

    Ref<const SceneObjectType> _troops;
};

/// The tab with the tiers of troops that a building can upgrade.
class BattleExpTabContext : public RefreshableContext {
    VANTREL_OBJECT(BattleExpTabContext)
public:
    Child<ContextList<BattleExpItemContext>> BattleExpItems;
    IntProperty LevelUpPoints;

    void Set(const UserRef<SceneObject>& building);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<SceneObject> _building;
};

/// A marker on the tab's button. Shows whether the player can upgrade a rank or distribute points.
class BattleExpTabMarkerContext : public RefreshableContext {
    VANTREL_OBJECT(BattleExpTabMarkerContext)
public:
    VANTREL_NESTED_ENUM(TabMarkerId, int32_t, Undefined = 0, CanLevelUp = 1, LevelUpInProgres = 2, UnappliedPoints = 3)
    IntProperty TabMarkerState;

    void Set(const UserRef<SceneObject>& building);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<SceneObject> _building;
};

/// The screen of a building that raises the ranks of troops.
class BattleExpContext : public FormContext<BattleExpState> {
    VANTREL_OBJECT(BattleExpContext)
public:
    BattleExpContext();

    Child<BuildingInfoTabContext> BuildingInfo;
    Child<BattleExpTabContext> BattleExp;
    Child<BattleExpTabMarkerContext> MarkerContext;
    Child<TabsContext> Tabs;

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChanged() {
        if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = BattleExpTab{Tabs->Index()};
    }
    const Action<> _onTabChanged{this, &BattleExpContext::OnTabChanged};
};

/// Parameters of the popup where the player distributes bonus points between attack and defence.
class BattleExpUnitExpState : public Object {
public:
    int32_t TroopTypeId;
    explicit BattleExpUnitExpState(int32_t troopTypeId) : TroopTypeId(troopTypeId) {}
};

/// Lets the player distribute points between attack and defence after an upgrade. Points that the player has already
/// saved can't be moved here.
class BattleExpUnitExpPopupContext : public PopupContext<BattleExpUnitExpState> {
    VANTREL_OBJECT(BattleExpUnitExpPopupContext)
public:
    StringProperty TroopName;
    IntProperty CurrentFreePoints, CurrentAttackPoints, CurrentDefencePoints;
    DoubleProperty AttackProgressValue, DefenceProgressValue;
    BoolProperty AttackPlusButtonEnabled, AttackMinusButtonEnabled, DefencePlusButtonEnabled, DefenceMinusButtonEnabled,
        CanAllocatePoints;
    IntProperty TroopsType;
    BoolProperty IsMutant;
    /// True if a quest asks the player to distribute points.
    BoolProperty IsRecommended;

    void OnAttackPlusClick() { Give(CurrentAttackPoints, 1, AttackPlusButtonEnabled); }
    void OnAttackMinusClick() { Give(CurrentAttackPoints, -1, AttackMinusButtonEnabled); }
    void OnDefencePlusClick() { Give(CurrentDefencePoints, 1, DefencePlusButtonEnabled); }
    void OnDefenceMinusClick() { Give(CurrentDefencePoints, -1, DefenceMinusButtonEnabled); }
    void OnApplyClick();
    void OnCloseClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    void Give(IntProperty& points, int32_t count, bool isAllowed);
    void Show();

    int32_t _tierId = 0, _maxPoints = 0, _attackBefore = 0, _defenceBefore = 0;
};

}
