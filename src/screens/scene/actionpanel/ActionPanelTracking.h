#pragma once

#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Unit;

/// The next march of one kind to arrive, and what the player can do about it.
class ActionPanelTrackingItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelTrackingItemContext)
public:
    /// His own that leave and come home, those against him, and those that help him.
    VANTREL_NESTED_ENUM(States, int32_t, FromSector = 0, ToSector = 1, Enemies = 2, Support = 3)
    VANTREL_NESTED_ENUM(UnitOrders, int32_t, Attack = 0, Occupation = 1, Intelligence = 2, Reinforcement = 3, TradingSupport = 4,
                        TroopsReturn = 5, MissileStrike = 6)
    VANTREL_NESTED_ENUM(ActionTypes, int32_t, None = 0, Boost = 1, Cancel = 2, Back = 3, Shield = 4)

    IntProperty State;
    IntProperty ActionType;
    StringProperty ActionText;
    BoolProperty NoUnits;
    IntProperty UnitOrder;
    StringProperty Name;
    // How many there are, of how many there may be.
    StringProperty OutgoingBadgeText, ReinforcementBadgeText, IntelligenceBadgeText, RaidLocationBadgeText, CaravansBadgeText,
        MissileStrikeBadgeText, MonsterAttackBadgeText;
    Child<JobContext> Job;
    BoolProperty ShowBadges;

    void Set(States state);
    void OnCommandCenterOpenClick();
    void OnActionClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    States Kind() const { return States{State.Value()}; }
    List<Ref<Unit>> GetUnits(const UserReadGuard& user) const;
    void ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& units);
    ActionTypes GetAction(const UserReadGuard& user, const Unit& unit) const;
    void CallBack();
    /// Once it is on its way for long, that takes an item.
    void CallBackWithItem();

    UserRef<Unit> _unit;
};

/// The tab of all marches. Its badge counts those against the player.
class ActionPanelTrackingContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelTrackingContext)
    Child<ContextList<ActionPanelTrackingItemContext>> Items;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

}
