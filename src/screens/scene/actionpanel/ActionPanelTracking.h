#pragma once

#include "screens/scene/actionpanel/ActionPanelTabContext.h"
#include "screens/troops/commandcenter/UnitMoveProgressContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Unit;

/// A row for one type of marches. Shows the march that arrives next, with buttons for the player's actions.
class ActionPanelTrackingItemContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelTrackingItemContext)
public:
    /// The types: the player's marches that leave, marches that return, marches of enemies, and marches of allies who
    /// help.
    VANTREL_NESTED_ENUM(States, int32_t, FromSector = 0, ToSector = 1, Enemies = 2, Support = 3)

    StringProperty Name;
    // The texts of the badges. Each badge shows the number of marches of one kind, for example "3". Marches that the
    // player has sent can have a limit, for example "3/5".
    StringProperty OutgoingBadgeText, ReinforcementBadgeText, IntelligenceBadgeText, RaidLocationBadgeText,
        CaravansBadgeText, MissileStrikeBadgeText, MonsterAttackBadgeText, ReturningBadgeText;
    /// The march that arrives next.
    Child<UnitMoveProgressContext> March;
    /// The number of all marches of this type.
    IntProperty MarchCount;
    /// The purpose of the march as a `UnitOrderId`, or -1 if there is no march.
    IntProperty UnitOrder{-1};
    BoolProperty ShowBadges;

    void Set(States state);
    void OnCommandCenterOpenClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<Unit>> GetUnits(const UserReadGuard& user) const;
    void ShowBadgesOf(const UserReadGuard& user, const List<Ref<Unit>>& rowUnits);

    States _state{};
};

/// The tab with all marches. The badge on its button shows the number of enemy marches.
class ActionPanelTrackingContext : public BaseActionPanelTabContext {
    VANTREL_OBJECT(ActionPanelTrackingContext)
    Child<ContextList<ActionPanelTrackingItemContext>> Items;
    /// True if the march that arrives next will attack the player.
    BoolProperty IsThreat;
    /// True if the button is red, because the march that arrives next will attack the player. The button stays calm
    /// while the warning of the attack is visible.
    BoolProperty IsAlarming;
    /// True if the button doesn't show the time of the next march, because the warning of an attack already shows it.
    BoolProperty HidesTime;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    Ref<BoostState> GetNearest(const UserReadGuard& user) override;
    String GetBadge(const UserReadGuard& user) override;
};

}
