#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/troops/TroopsInfoContexts.h"
#include "screens/troops/commandcenter/UnitMoveProgressContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A march, with what the player can do about it.
class MovingUnitItemContext : public RefreshableContext {
    VANTREL_OBJECT(MovingUnitItemContext)
public:
    VANTREL_NESTED_ENUM(MovingGroupType, int32_t, ThisUser = 0, OtherUser = 1, CooperativeAttack = 2)
    struct State {
        Ref<vantrel::Unit> Unit;
        MovingGroupType GroupType{};
        bool IsFirst = false;
        int32_t Count = 0;  // in the group
        Action<> LoadLocations;
    };

    /// The first one of its group has its number.
    BoolProperty IsFirst;
    StringProperty GroupCount;
    StringProperty GroupTitle;

    /// "Raid to Northport".
    StringProperty DirectionInfoText;
    /// A `UnitOrderId`
    IntProperty UnitOrderIdIndex;
    /// 1 when it comes toward the player.
    IntProperty DirectionTypeId;
    StringProperty Way;
    BoolProperty IsCurrentUserATartget, CanUseAllianceHelp;
    /// There is more to see of them than stands here.
    BoolProperty HasTroops;
    /// Robbers, on their way there or back.
    BoolProperty IsRobberyWarning;
    BoolProperty IsAboutToRob;
    BoolProperty IsHeldOff;  // by a shield that will still be up then
    /// It travels hidden, for so long.
    StringProperty AbilityDuration;
    /// The other player, or the place.
    Child<AvatarExtendedContext> TargetAvatarContext;
    /// The general who fights a monster, as his picture is called.
    IntProperty GeneralType;
    Child<UserNoteContext> CurrUser;
    Child<UnitMoveProgressContext> MoveProgress;
    /// What a caravan or the player's troops have with them.
    Child<ResourcesContext> TradingResources;

    static int64_t KeyOf(const State& state);
    void Set(const UserReadGuard& user, const State& state);

    void OpenTroopsInfo();
    void CreateAllianceHelpRequest();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    /// `title` has a place for the name.
    void SetTarget(const String& title, const String& name) { DirectionInfoText.SetFormat(title, name); }
    void SetTroopsUnitInfo(const UserReadGuard& user, const Action<>& loadLocations);
    void SetPlayerTarget(const UserReadGuard& user);
    void ShowAbility();
    bool IsMonsterAttack() const;

    Ref<Unit> _unit;
};

/// Every march that concerns the player: his own, joint attacks, and those of others toward him.
class MovingUnitsContext : public RefreshableContext {
    VANTREL_OBJECT(MovingUnitsContext)
public:
    Child<TroopsCommonInformationContext> TroopsCommonInformation;
    Child<ContextList<MovingUnitItemContext>> MovingUnitsList;
    BoolProperty IsEmpty, IsLoading;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
