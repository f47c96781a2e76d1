#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/buildings/BuildingInfoContext.h"
#include "screens/troops/training/UnitRankContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class TroopsTierTypeLevelInfo;

/// A row for a tier, which is a group of troop types that rise in rank together. Shows the tier's rank and the
/// requirements for the next rank.
class BattleExpItemContext : public UnitRankContext {
    VANTREL_OBJECT(BattleExpItemContext)
public:
    VANTREL_NESTED_ENUM(ItemState, int32_t,
        Default = 0, ExpRequirement = 1, UpgradeRequirement = 2, ReadyForUpgrade = 3, InUpgrade = 4,
        UnappliedPoints = 5, MaxLevel = 6, MaxLevelUnappliedPoints = 7)

    IntProperty TypeId;
    StringProperty Name;
    IntProperty StateId;
    // Each rank brings bonus points. The player uses them to improve the attack (`AttackBonus`) or the defence
    // (`DefenceBonus`) of the troops. `BonusMaxValue` is the number of bonus points at the highest rank.
    IntProperty AttackBonus, DefenceBonus, BonusMaxValue;
    BoolProperty CanRedistribute;
    /// True if a quest asks the player to raise this rank or to distribute its points.
    BoolProperty IsRecommended;

    // The missing requirements for the next rank. `ExpRequired` is true if the troops need more battle experience. The
    // player also pays with level-up points, and `RequiredLevelPoints` is the number of points that are missing.
    BoolProperty ExpRequired;
    IntProperty RequiredLevelPoints;
    /// The whole price of the next rank in level-up points.
    IntProperty LevelPointsPrice;
    Child<ContextList<RelatedObjItemContext>> RequiredItems;
    StringProperty TimeRequired;

    /// The progress of the upgrade to the next rank. Hidden if no upgrade is running.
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

/// The tab where the player raises the ranks of troops. Each building does this for its own groups of troops.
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

/// A marker on the button that opens `BattleExpTabContext`. Shows whether the player can raise a rank or distribute
/// bonus points there.
class BattleExpTabMarkerContext : public RefreshableContext {
    VANTREL_OBJECT(BattleExpTabMarkerContext)
public:
    VANTREL_NESTED_ENUM(TabMarkerId, int32_t, Undefined = 0, CanLevelUp = 1, LevelUpInProgress = 2, UnappliedPoints = 3)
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
class BattleExpUnitExpState : public StateFor<PopupType::BattleExpUnitExpPopup> {
public:
    int32_t TroopTypeId;
    explicit BattleExpUnitExpState(int32_t troopTypeId) : TroopTypeId(troopTypeId) {}
};

/// Lets the player distribute the bonus points of a new rank between attack and defence. Points that were saved earlier
/// can't be moved in this popup. The player needs an item to distribute them again.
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
