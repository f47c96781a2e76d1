#pragma once

#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "screens/troops/commandcenter/UnitMoveProgressContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Unit;

/// The next march of one kind to arrive, and what the player can do about it.
class ActionPanelTrackingItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelTrackingItemContext)
public:
    /// His own that leave and come home, those against him, and those that help him.
    VANTREL_NESTED_ENUM(States, int32_t, FromSector = 0, ToSector = 1, Enemies = 2, Support = 3)

    StringProperty Name;
    // How many there are, of how many there may be.
    StringProperty OutgoingBadgeText, ReinforcementBadgeText, IntelligenceBadgeText, RaidLocationBadgeText,
        CaravansBadgeText, MissileStrikeBadgeText, MonsterAttackBadgeText, ReturningBadgeText;
    Child<UnitMoveProgressContext> March;
    /// What that is sent for, a `UnitOrderId`; -1 for none.
    IntProperty UnitOrder{-1};
    /// There are some, or could be.
    BoolProperty ShowBadges;

    void Set(States state);
    void OnCommandCenterOpenClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<Unit>> GetUnits(const UserReadGuard& user) const;
    void ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& units);

    States _state{};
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
