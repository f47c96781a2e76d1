#pragma once

#include "screens/alliance/AllianceMembersContexts.h"
#include "screens/alliance/ChangeRankContext.h"
#include "screens/forms/AllianceStates.h"

namespace vantrel {

enum class AlliancePermissionType : int32_t;

/// Whether members of a rank may do something.
class PermissionContext : public SimpleContext {
    VANTREL_OBJECT(PermissionContext)
public:
    struct State {
        AlliancePermissionType PermissionType{};
        bool HasPermission = false;
        /// The player may change it.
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

/// A rank, with its rights when it is opened.
class RankPermissionsItemContext : public SimpleContext {
    VANTREL_OBJECT(RankPermissionsItemContext)
public:
    struct Params {
        AllianceMemberRankId RankId{};
        List<PermissionContext::State> Permissions;
        /// The player has opened it.
        Action<AllianceMemberRankId> OnOpened;
    };
    StringProperty Rank;
    BoolProperty ShowPermissions;
    Child<ContextList<PermissionContext>> Permissions;

    void Set(const Params& params);
    AllianceMemberRankId RankId() const noexcept { return _params.RankId; }
    void OnItemClickHandler();
    /// All of them as the server has them.
    int32_t GetMask() const;

private:
    Params _params;
};

/// What members may do, by their ranks. Each change is saved at once.
class RankPermissionsListContext : public FormContextBase {
    VANTREL_OBJECT(RankPermissionsListContext)
public:
    Child<ContextList<RankPermissionsItemContext>> PermissionsItems;
    /// The rank that was opened, which goes to the top.
    IntProperty ScrollToIndex{-1};
    TriggerProperty Trigger;

    void OnShowHelperWizardClick();

    RankPermissionsListContext() { IsBusy.OnChange.Subscribe(_onSaved); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// The others are closed.
    void OnOpened(AllianceMemberRankId rank);
    void Save();
    void OnSaved();

    bool _hasChanged = false;  // since the rights were sent that are being saved
    const Action<> _onSaved{this, &RankPermissionsListContext::OnSaved};
};

class MemberPermissionListItemContext : public AllianceMembersListItemContext {
    VANTREL_OBJECT(MemberPermissionListItemContext)
public:
    struct Params {
        AllianceMembersListItemContext::Params Member;
        bool HasPermission;
    };
    BoolProperty PermissiontSet, ShowPermissionChecker;

    static int64_t KeyOf(const Params& params);
    using AllianceMembersListItemContext::Set;
    void Set(const UserReadGuard& user, const Params& params);
    int64_t MemberId() const;
    void OnCheckClick() {
        if (ShowPermissionChecker) PermissiontSet.Set(!PermissiontSet);
    }
};

/// Who may call troops of others back from the alliance's towers.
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
