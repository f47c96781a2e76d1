#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "screens/troops/commandcenter/UnitMoveProgressContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

enum class UnitOrderId : int32_t;

/// A row for a march, with buttons for the player's actions.
class MovingUnitItemContext : public RefreshableContext {
    VANTREL_OBJECT(MovingUnitItemContext)
public:
    VANTREL_NESTED_ENUM(MovingGroupType, int32_t, ThisUser = 0, OtherUser = 1, CooperativeAttack = 2)
    struct State {
        Ref<vantrel::Unit> Unit;
        MovingGroupType GroupType{};
        bool IsFirst = false;
        int32_t Count = 0;  // number of marches in the group
        Action<> LoadLocations;
    };

    /// True for the first row of a group. This row shows the number of marches in the group.
    BoolProperty IsFirst;
    StringProperty GroupCount;
    StringProperty GroupTitle;

    /// The purpose and the target of the march, for example "Raid to Northport".
    StringProperty DirectionInfoText;
    /// The purpose of the march, as a `UnitOrderId`. It selects the picture in the row.
    IntProperty UnitOrderIdIndex;
    /// 1 if the march comes to the player's base, otherwise 0.
    IntProperty DirectionTypeId;
    StringProperty Way;
    BoolProperty IsCurrentUserTarget, CanUseAllianceHelp;
    /// True if a tap on the row opens a screen with the troops of the march, or says why the player can't see them.
    BoolProperty HasTroops;
    /// True if the march belongs to enemies who rob the player or attack an outpost of the player. Also true if the
    /// player's shield stops them, and while they return home. The player can't see the troops of such a march.
    BoolProperty IsRobberyWarning;
    /// True if enemies are on their way to rob the player and no shield will stop them.
    BoolProperty IsAboutToRob;
    BoolProperty IsHeldOff;  // true if the player's shield will still be active at the arrival
    /// A special ability of the troops can hide the march from the player who is its target. This is the remaining
    /// time, or "" if the march isn't hidden.
    StringProperty AbilityDuration;
    StringProperty HiddenFor;  // like `AbilityDuration`, but in the form "1m 56s"
    /// The other player or the location that the march goes to or comes from.
    Child<AvatarExtendedContext> TargetAvatarContext;
    /// The number of the picture of the general who fights a monster. 0 for all other marches.
    IntProperty GeneralType;
    Child<UserNoteContext> CurrentUser;
    Child<UnitMoveProgressContext> MoveProgress;
    /// The resources that the caravan or the player's troops carry.
    Child<ResourcesContext> TradingResources;

    static int64_t KeyOf(const State& state);
    void Set(const UserReadGuard& user, const State& state);

    void OpenTroopsInfo();
    void CreateAllianceHelpRequest();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// Sets the text about the target. `title` contains a placeholder for the name.
    void SetTarget(const String& title, const String& name) { DirectionInfoText.SetFormat(title, name); }
    void ShowCaravan(const UserReadGuard& user);
    void ShowDirection(const UserReadGuard& user);
    void ShowThreat(const UserReadGuard& user);
    void ShowTroopsTarget(const UserReadGuard& user, const Action<>& loadLocations);
    void ShowMonsterTarget(const UserReadGuard& user, UnitOrderId order);
    void ShowRaidTarget(const UserReadGuard& user, UnitOrderId order);
    void ShowPlayerTarget(const UserReadGuard& user, UnitOrderId order);
    void ShowAbility();
    TroopsFilterCategories GetCategory() const;
    bool IsMonsterAttack() const;

    Ref<Unit> _unit;
};

/// A list of the player's own marches, of joint attacks with the player's troops, and of marches of other players to
/// the player's base and back.
class MovingUnitsContext : public RefreshableContext {
    VANTREL_OBJECT(MovingUnitsContext)
public:
    Child<TroopsCommonInformationContext> TroopsCommonInformation;
    Child<ContextList<MovingUnitItemContext>> MovingUnitsList;
    BoolProperty IsEmpty, IsLoading;
    /// The row of the first attack on the player, or -1 if there is none. The list scrolls to this row when the first
    /// attack appears. While there are attacks, the index doesn't change.
    IntProperty AttackIndex{-1};

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
