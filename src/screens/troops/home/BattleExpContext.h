#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A tier of troops: its rank, and what the next one takes.
class BattleExpItemContext : public UnitRankContext {
    VANTREL_OBJECT(BattleExpItemContext)
public:
    VANTREL_NESTED_ENUM(ItemState, int32_t,
        Default = 0, ExpRequirement = 1, UpgradeRequirement = 2, ReadyForUpgrade = 3, InUpgrade = 4,
        UnappliedPoints = 5, MaxLevel = 6, MaxLevelUnappliedPoints = 7)

    IntProperty TypeId;
    StringProperty Name;
    IntProperty StateId;
    // Points given to each, of those that all levels bring.
    IntProperty AttackBonus, DefenseBonus, BonusMaxValue;
    BoolProperty CanRedistribute;
    /// A quest asks to raise it, or to give its points.
    BoolProperty IsRecommended;

    // What is missing for the next rank.
    BoolProperty ExpRequired;
    IntProperty RequiredLevelPoints;
    /// That the next rank takes.
    IntProperty LevelPointsPrice;
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    StringProperty TimeRequired;

    // Of the upgrade that runs.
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

    Ref<const SceneObjectType> _troops;
};

/// The tiers that a building upgrades.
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

/// Says on the tab what can be done there.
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

/// A building that raises the ranks of troops.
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

/// `PopupType::BattleExpUnitExpPopup`
class BattleExpUnitExpState : public Object {
public:
    int32_t TroopTypeId;
    explicit BattleExpUnitExpState(int32_t troopTypeId) : TroopTypeId(troopTypeId) {}
};

/// Gives the points that upgrades have brought to attack and defence. Those given before stay where they are.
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
    /// A quest asks to give points.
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

    int32_t _tierId = 0, _most = 0, _attackBefore = 0, _defenceBefore = 0;
};

}
