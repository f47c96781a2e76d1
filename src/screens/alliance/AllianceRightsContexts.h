#pragma once

#include "screens/alliance/AllianceMembersContexts.h"
#include "screens/alliance/ChangeRankContext.h"
#include "screens/forms/AllianceStates.h"

namespace vantrel {

enum class AlliancePermissionType : int32_t;

/// A permission of a rank, which the player can switch on and off.
class PermissionContext : public Context {
    VANTREL_OBJECT(PermissionContext)
public:
    struct State {
        AlliancePermissionType PermissionType{};
        bool HasPermission = false;
        /// True if the player may change this permission.
        bool IsModifier = false;
        Action<> OnChange;
    };
    StringProperty PermissionName;
    BoolProperty HasPermission, IsModifier;

    void Set(const State& state);
    AlliancePermissionType Type() const noexcept { return _state.PermissionType; }
    void OnClick();

private:
    State _state;
};

/// A rank in the list. The player can expand it to see its permissions.
class RankPermissionsItemContext : public Context {
    VANTREL_OBJECT(RankPermissionsItemContext)
public:
    struct Params {
        AllianceMemberRankId RankId{};
        List<PermissionContext::State> Permissions;
        /// Called when the player expands the rank.
        Action<AllianceMemberRankId> OnOpened;
    };
    StringProperty Rank;
    BoolProperty ShowPermissions;
    Child<ContextList<PermissionContext>> Permissions;

    void Set(const Params& params);
    AllianceMemberRankId RankId() const noexcept { return _params.RankId; }
    void OnItemClickHandler();
    /// Returns all permissions as a bit mask, which is the format of the server.
    int32_t GetMask() const;

private:
    Params _params;
};

/// The screen where members' permissions are set by rank. Each change is saved immediately.
class RankPermissionsListContext : public FormContextBase {
    VANTREL_OBJECT(RankPermissionsListContext)
public:
    Child<ContextList<RankPermissionsItemContext>> PermissionsItems;
    /// The index of the expanded rank. `Trigger` makes the list scroll until this rank is at the top.
    IntProperty ScrollToIndex{-1};
    TriggerProperty Trigger;

    void OnShowHelperWizardClick();

    RankPermissionsListContext() { IsBusy.OnChange.Subscribe(_onSaved); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Called when the player has expanded a rank. Scrolls to this rank and collapses the others.
    void OnOpened(AllianceMemberRankId rank);
    void Save();
    void OnSaved();

    bool _mustSaveAgain = false;  // true if the player has changed something while the permissions were being saved
    const Action<> _onSaved{this, &RankPermissionsListContext::OnSaved};
};

class MemberPermissionListItemContext : public AllianceMembersListItemContext {
    VANTREL_OBJECT(MemberPermissionListItemContext)
public:
    struct Params {
        AllianceMembersListItemContext::Params Member;
        bool HasPermission;
    };
    BoolProperty HasPermission, ShowPermissionChecker;

    static int64_t KeyOf(const Params& params);
    using AllianceMembersListItemContext::Set;
    void Set(const UserReadGuard& user, const Params& params);
    int64_t MemberId() const;
    void OnCheckClick() {
        if (ShowPermissionChecker) HasPermission.Set(!HasPermission);
    }
};

/// The screen where the player selects the members who may send troops of others home from the alliance's towers.
class TowerTroopsPermissionsContext : public FormContext<TowerTroopsPermissionsState> {
    VANTREL_OBJECT(TowerTroopsPermissionsContext)
public:
    Child<ContextList<MemberPermissionListItemContext>> Members;

    void OnSaveChanges();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
