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
    VANTREL_NESTED_ENUM(ActionTypes, int32_t, None = 0, Cancel = 1, Back = 2, Shield = 3)

    IntProperty ActionType;
    StringProperty ActionText;
    StringProperty Name;
    // How many there are, of how many there may be.
    StringProperty OutgoingBadgeText, ReinforcementBadgeText, IntelligenceBadgeText, RaidLocationBadgeText, CaravansBadgeText,
        MissileStrikeBadgeText, MonsterAttackBadgeText;
    Child<JobContext> Job;
    /// There are some, or could be.
    BoolProperty ShowBadges;

    void Set(States state);
    void OnCommandCenterOpenClick();
    void OnActionClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    List<Ref<Unit>> GetUnits(const UserReadGuard& user) const;
    void ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& units);
    ActionTypes GetAction(const UserReadGuard& user, const Unit& unit) const;
    void CallBack();
    /// Once it is on its way for long, that takes an item.
    void CallBackWithItem();

    States _state{};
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
