#pragma once

#include "screens/controls/InputControls.h"
#include "screens/controls/UserNoteContext.h"
#include "screens/forms/PlayerStates.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceInvitation;
class AllianceMember;
class AllianceRequest;
enum class AllianceMemberRankId : int32_t;

/// A row for a member of an alliance, with a menu of actions.
class AllianceMembersListItemContext : public Context {
    VANTREL_OBJECT(AllianceMembersListItemContext)
public:
    struct Params {
        Ref<AllianceMember> Member;
        int64_t AllianceId = 0;
    };
    /// The colour shows how long the member has been absent.
    VANTREL_NESTED_ENUM(Colors, int32_t, Green = 0, Yellow = 1, Red = 2)

    Child<UserNoteContext> User;
    StringProperty RankName, WereConnected;
    IntProperty RankId, ColorIndex;
    BoolProperty IsYou, IsAdmin, IsActiveMember, IsAllianceInactiveMember, UserNotFound;
    // `IsObserverAdmin` is true if the player may change this member's rank and permissions. `IsShowRemove` is true if
    // the player may remove this member from the alliance.
    BoolProperty IsMenuOpened, IsShowMenu, IsObserverAdmin, IsShowRemove;

    static int64_t KeyOf(const Params& params);
    virtual void Set(const UserReadGuard& user, const Params& params);

    void OnToggleMenu() { IsMenuOpened.Set(!IsMenuOpened); }
    void OnSendMessage();
    void OnSendResources();
    void OnSendUnits();
    void OnSetRank();
    /// Removes the member from the alliance. If the member is the current player, the player leaves the alliance.
    void OnRemove();
    void OnOpenRanksSetting();

protected:
    Ref<AllianceMember> _member;

private:
    void ShowLastVisit(const UserReadGuard& user);

    int64_t _allianceId = 0;
};

/// The members of an alliance. The player can sort and search them.
class AllianceMembersContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceMembersContext)
public:
    VANTREL_NESTED_ENUM(SortingType, int32_t, Rank = 0, Name = 1, Level = 2, Length = 3, LastAccess = 4)

    Child<ContextList<AllianceMembersListItemContext>> Members;
    Child<DropDownContext> DropDown;
    TriggerProperty ResetVloc;
    StringProperty FilterString{""}, Countdown, ButtonWriteToAllText, ButtonShowMeText;
    BoolProperty IsYourAlliance, ShowCountdown, CanCancelDeletion, ButtonWriteToAll, ButtonShowMe, IsLoading, NoMembers;
    IntProperty MembersCount;

    AllianceMembersContext() { DropDown->OnItemSelected.Subscribe(_onSorted); }
    void SetAllianceId(int64_t allianceId);

    void OnSearchClick();
    void OnWriteToAll();
    /// Switches between the player's own row and all rows.
    void OnShowMe();
    void OnCancelClanDeletion();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { ShowTimeLeft(user); }

private:
    void ShowOwn(const UserReadGuard& user);
    void RequestMembers();
    void ShowRows(const UserReadGuard& user);
    void ShowTimeLeft(const UserReadGuard& user);
    void FillSorting(const UserReadGuard& user);

    int64_t _allianceId = -1;  // -1 until `SetAllianceId` is called
    int64_t _visitedId = -1;   // the alliance whose members were requested from the server, or -1
    List<Ref<AllianceMember>> _members = List<Ref<AllianceMember>>::New();
    List<SortingType> _sorting = List<SortingType>::New();  // in the order of the drop-down list
    String _searched = "";  // set when the search button is tapped, not while the player is typing
    int32_t _messagesLeft = 0;
    bool _showsMe = false;
    bool _hasUnknownNames = false;  // true if the names of some members aren't loaded yet
    const Action<> _onSorted{this, &AllianceMembersContext::OnSearchClick};
};

/// A row for a player who wants to join the alliance.
class AllianceRequestsListItemContext : public Context {
    VANTREL_OBJECT(AllianceRequestsListItemContext)
public:
    Child<UserNoteContext> User;
    BoolProperty HasPermissions;

    static int64_t KeyOf(const Ref<AllianceRequest>& request);
    void Set(const UserReadGuard& user, const Ref<AllianceRequest>& request);
    void OnAccept();
    void OnDecline();

private:
    int64_t _userId = 0;
};

class AllianceRequestsContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceRequestsContext)
public:
    Child<ContextList<AllianceRequestsListItemContext>> Requests;
    BoolProperty IsEmptyList, ShowDiscardButton;

    void OnDeclineAllClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// A row for a player that the alliance has invited.
class AllianceInvitesListItemContext : public Context {
    VANTREL_OBJECT(AllianceInvitesListItemContext)
public:
    StringProperty Name, InviteDate;
    /// The name of the member who has invited the player.
    StringProperty InviterName;
    BoolProperty HasPermissions;
    Child<vantrel::AvatarContext> AvatarContext;

    static int64_t KeyOf(const Ref<AllianceInvitation>& invitation);
    void Set(const UserReadGuard& user, const Ref<AllianceInvitation>& invitation);
    void OnDecline();

private:
    int64_t _userId = 0;
};

class AllianceInvitesContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceInvitesContext)
public:
    Child<ContextList<AllianceInvitesListItemContext>> Invites;
    BoolProperty IsEmptyList;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen with the members of an alliance. For the player's own alliance, it also lists the players who want to
/// join and the players who were invited.
class AllianceMembersFormContext : public FormContext<AllianceMembersState> {
    VANTREL_OBJECT(AllianceMembersFormContext)
public:
    Child<AllianceMembersContext> Members;
    Child<AllianceRequestsContext> PlayersRequests;
    Child<AllianceInvitesContext> InvitedPlayers;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Members, PlayersRequests, InvitedPlayers}};
    BoolProperty IsYourAlliance;
    IntProperty JoinRequestsCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
