#include "screens/alliance/AllianceMembersContexts.h"

#include <limits>
#include <tuple>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/input/TapGuard.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceJoinCommands.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceVisitCommands.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/MapPos.h"
#include "model/map/UserNoteManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/AllianceSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/alliance/AllianceHelper.h"
#include "screens/alliance/AllianceInfoHelper.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(AllianceMembersListItemContext, Context,
    FIELD(User), FIELD(RankName), FIELD(WereConnected), FIELD(RankId), FIELD(ColorIndex), FIELD(IsYou), FIELD(IsAdmin),
    FIELD(IsActiveMember), FIELD(IsAllianceInactiveMember), FIELD(UserNotFound), FIELD(IsMenuOpened), FIELD(IsShowMenu),
    FIELD(IsObserverAdmin), FIELD(IsShowRemove), METHOD(OnToggleMenu), METHOD(OnSendMessage),
    METHOD(OnSendResources), METHOD(OnSendUnits), METHOD(OnSetRank), METHOD(OnRemove),
    METHOD(OnOpenRanksSetting))
VANTREL_TYPE(AllianceMembersContext, RefreshableContext,
    FIELD(Members), FIELD(DropDown), FIELD(ResetVloc), FIELD(FilterString), FIELD(Countdown), FIELD(CanCancelDeletion),
    FIELD(ButtonWriteToAllText), FIELD(ButtonShowMeText), FIELD(IsYourAlliance), FIELD(ShowCountdown),
    FIELD(ButtonWriteToAll), FIELD(ButtonShowMe), FIELD(IsLoading), FIELD(NoMembers), FIELD(MembersCount),
    METHOD(OnSearchClick),
    METHOD(OnWriteToAll), METHOD(OnShowMe), METHOD(OnCancelClanDeletion))
VANTREL_TYPE(AllianceRequestsListItemContext, Context,
    FIELD(User), FIELD(HasPermissions), METHOD(OnAccept), METHOD(OnDecline))
VANTREL_TYPE(AllianceRequestsContext, RefreshableContext,
    FIELD(Requests), FIELD(IsEmptyList), FIELD(ShowDiscardButton), METHOD(OnDeclineAllClick))
VANTREL_TYPE(AllianceInvitesListItemContext, Context,
    FIELD(Name), FIELD(InviteDate), FIELD(InviterName), FIELD(HasPermissions), FIELD(AvatarContext),
    METHOD(OnDecline))
VANTREL_TYPE(AllianceInvitesContext, RefreshableContext, FIELD(Invites), FIELD(IsEmptyList))
VANTREL_TYPE(AllianceMembersFormContext, FormContextBase,
    FIELD(Members), FIELD(PlayersRequests), FIELD(InvitedPlayers), FIELD(Tabs), FIELD(IsYourAlliance),
    FIELD(JoinRequestsCount))

static Ref<IFormManager> Forms() { return AppViewModel::Forms(); }
static Ref<const UserNote> GetNote(const AllianceMember& member) { return AppModel::UserNotes()[member.UserId]; }

static bool IsLeaderOrDeputy(std::optional<AllianceMemberRankId> rank) {
    return rank == AllianceMemberRankId::Leader || rank == AllianceMemberRankId::Deputy;
}

/// Returns true if the player may remove an inactive member who has this rank. The player needs a higher rank than the
/// member.
static bool MayRemoveInactiveMember(const UserReadGuard& user, AllianceMemberRankId rank) {
    const auto ownRank = user.Alliance().UserRankId();
    if (!ownRank || *ownRank >= rank || !user.Alliance().Activity().IsEnabled()) return false;
    const auto& allowedRanks = Features()->AllianceActivity->RightsDeleteInactiveMembers;
    return allowedRanks && allowedRanks.Contains(static_cast<int32_t>(*ownRank));
}

int64_t AllianceMembersListItemContext::KeyOf(const Params& params) { return params.Member->UserId; }

/// Shows a member of an alliance. The buttons depend on the ranks of the player and of the member.
void AllianceMembersListItemContext::Set(const UserReadGuard& user, const Params& params) {
    _member = params.Member;
    _allianceId = params.AllianceId;
    const auto note = _member ? GetNote(*_member) : nullptr;
    UserNotFound.Set(!note);
    User->Set(note);
    const auto rank = _member ? _member->RankId : AllianceMemberRankId::Trainee;
    RankId.Set(rank);
    RankName.Set(AllianceInfoHelper::GetRankName(rank));

    const auto& alliance = user.Alliance();
    const auto ownRank = alliance.UserRankId();
    const bool isOwn = AllianceInfoHelper::IsOwn(user, _allianceId);
    const bool isMe = note && user.Id() == _member->UserId;
    // Higher ranks have lower numbers, so `*ownRank < rank` means that the player's rank is higher than the member's.
    const bool isSubordinate = note && isOwn && IsLeaderOrDeputy(ownRank) && *ownRank < rank;
    // There are two kinds of activity. `isActive` is true if the member has recently done something for the alliance.
    // `IsActiveMember` is true if the member's base is on the map, which doesn't show the bases of inactive players.
    const bool isActive = note && alliance.Activity().IsActiveAllianceMember(*_member);
    // If `IsYou` is true, the row has a button for leaving the alliance. When a leader taps it, the alliance will be
    // dissolved after some time. Hide the button during that time, because the leader can't do this twice.
    const bool isDissolving = rank == AllianceMemberRankId::Leader && isOwn && alliance.DeletionInProgress();
    IsYou.Set(isMe && !isDissolving);
    IsAdmin.Set(note && !isMe && rank == AllianceMemberRankId::Leader);
    IsActiveMember.Set(note && !note->IsInactiveV2());
    IsAllianceInactiveMember.Set(note && !isActive);
    IsObserverAdmin.Set(isSubordinate);
    const bool isRemovable = isSubordinate || (note && isOwn && !isActive && MayRemoveInactiveMember(user, rank));
    // Deputies need a permission to remove members.
    const bool isForbidden =
        ownRank == AllianceMemberRankId::Deputy &&
        !alliance.Permissions().HasPermission(AllianceMemberRankId::Deputy, AlliancePermissionType::RemoveMembers);
    IsShowRemove.Set(isRemovable && !isForbidden);
    // Show the menu if it contains at least one useful button. Some buttons change the member's rank or remove the
    // member. The others send troops or resources, which is only possible if the member's base is on the map.
    IsShowMenu.Set(note && !isMe && isOwn && (isSubordinate || IsShowRemove || note->IsActiveOrMovingOnMap()));
    if (note && isOwn)
        ShowLastVisit(user);
    else
        WereConnected.Set("");
}

/// Shows how long ago the member was last online, for example "3d ago". The colour is green on the first day, then
/// yellow, and red after three days. If the time isn't known, shows "A long time ago" in red.
void AllianceMembersListItemContext::ShowLastVisit(const UserReadGuard& user) {
    if (!_member->LastVisitDate) {
        ColorIndex.Set(Colors::Red);
        return void(WereConnected.SetLocalizedValue("forms-allianceMembers-lost"));
    }
    const bool isMe = _member->UserId == user.Id();  // the player is online now
    const TimeSpan absence = isMe ? TimeSpan() : user.Normalization().Time() - *_member->LastVisitDate;
    const auto show = [&](Colors color, int32_t count, const char* unit) {
        ColorIndex.Set(color);
        // `count` is only 0 after exactly 24 hours, because `Hours()` doesn't contain whole days. Then show 1.
        WereConnected.SetLocalizedValue("forms-allianceMembers-wereConnected",
                                        Format("{0}{1}", std::max(count, 1), Localized(unit)));
    };
    if (absence.TotalDays() > 1)
        return show(absence.TotalDays() >= 3 ? Colors::Red : Colors::Yellow, absence.Days(), "command_timeString_days");
    if (absence.TotalHours() >= 1) return show(Colors::Green, absence.Hours(), "command_timeString_hours");
    if (absence.TotalMinutes() >= 1) return show(Colors::Green, absence.Minutes(), "command_timeString_minutes");
    ColorIndex.Set(Colors::Green);
    WereConnected.SetLocalizedValue("forms-allianceMembers-online");
}

void AllianceMembersListItemContext::OnSendMessage() {
    IsMenuOpened.Set(false);
    Forms()->Open(New<MailDialogState>(_member->UserId));
}

void AllianceMembersListItemContext::OnSendResources() {
    IsMenuOpened.Set(false);
    SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(_member->UserId));
}

void AllianceMembersListItemContext::OnSendUnits() {
    IsMenuOpened.Set(false);
    if (!TroopsSendingHelper::IfUserOnMap()) return;
    TroopsSendingHelper::Open(New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(_member->UserId, std::nullopt, TroopsOrderId::Reinforcement),
        TroopsFilterCategories::ThisUserAll));
}

void AllianceMembersListItemContext::OnSetRank() {
    IsMenuOpened.Set(false);
    if (!IsYou) AppViewModel::Popups()->Open(New<ChangeRankState>(_member->UserId, _member->RankId));
}

/// Members of an alliance can attack together. They first send their troops to the base of the member who starts the
/// attack. Returns how many of the player's troops are there or on their way there. They return home if the player
/// leaves the alliance. Troops that have already left for the enemy aren't counted.
static int64_t CountTroopsInJointAttacks(const UserReadGuard& user) {
    const auto units = user.Units().Get().Where(UnitIs::ThisUser && UnitIs::Troops && UnitIs::InCooperativeAttack() &&
                                                !UnitIs::MovingBack);
    return units.Sum([&](const Ref<Unit>& unit) {
        const bool isTargetMember = unit->TargetIsUser() && user.Alliance().Membership().HasMember(unit->TargetUserId);
        return isTargetMember ? unit->TroopsPayload->Troops->Capacity() : 0;
    });
}

/// If the leader leaves, the alliance is dissolved.
void AllianceMembersListItemContext::OnRemove() {
    IsMenuOpened.Set(false);
    // The list may still be visible for a moment after the player has left the alliance. A tap then does nothing.
    if (!_member || !AllianceInfoHelper::IsOwn(AppModel::ReadUser(), _allianceId)) return;
    if (!IsYou)
        return Ask(Warning(Localized("popups-allianceMembers-removeMemberConfirm", User->SectorName.Value())),
                   New<RemoveFromAllianceCmd>(_member->UserId));
    const bool isLeader = _member->RankId == AllianceMemberRankId::Leader;
    auto question = Localized(isLeader ? "popups-allianceMembers-removeAllianceConfirm"
                                       : "popups-allianceMembers-removeYourselfConfirm");
    if (const auto troops = CountTroopsInJointAttacks(AppModel::ReadUser()))
        question = Format("{0} {1}", question,
                          Localized("popups-allianceMembers-jointAttackTroops", FormatHelper::Amount(troops)));
    Ask(Warning(question), New<LeaveAllianceCmd>(_allianceId));
}

void AllianceMembersListItemContext::OnOpenRanksSetting() {
    IsMenuOpened.Set(false);
    if (AllianceInfoHelper::IsOwn(AppModel::ReadUser(), _allianceId)) Forms()->Open(FormType::RankPermissionsListForm);
}

void AllianceMembersContext::SetAllianceId(int64_t allianceId) {
    if (_allianceId == allianceId) return;
    _allianceId = allianceId;
    _sorting.Clear();
    MarkAsDirtyAndResubscribe();
}

void AllianceMembersContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    if (AllianceInfoHelper::IsOwn(user, _allianceId)) Subscriber.Enable(user.Alliance().Membership().MembersChanged);
    // The server may send the names of new members later. So refresh the list when names arrive, but only if some are
    // missing.
    Subscriber.Enable(AppModel::UserNotes().NotesChanged, [this] { return _hasUnknownNames; });
    if (ShowCountdown) Subscriber.EnableOnNormalized(user);
}

/// Returns the key of the translated text that the drop-down list shows for a sort order, for example "By rank".
static const char* GetSortingKey(AllianceMembersContext::SortingType type) {
    using enum AllianceMembersContext::SortingType;
    switch (type) {
    case Rank: return "forms-allianceMembers-sort-byRank";
    case Name: return "forms-allianceMembers-sort-byName";
    case Level: return "forms-allianceMembers-sort-byLevel";
    case Length: return "forms-allianceMembers-sort-byLength";  // the distance from the player's base
    case LastAccess: return "forms-allianceMembers-sort-byLastAccess";
    }
    return "";
}

/// Fills the drop-down list with the ways to sort the members. Only a player whose base is on the map can sort by
/// distance. Only members of the alliance know when the others were last online.
void AllianceMembersContext::FillSorting(const UserReadGuard& user) {
    _sorting = {SortingType::Rank, SortingType::Name, SortingType::Level};
    if (user.MapPos()) _sorting.Add(SortingType::Length);
    if (IsYourAlliance) _sorting.Add(SortingType::LastAccess);
    DropDown->SetLocalized(_sorting.Select([](SortingType type) { return String(GetSortingKey(type)); }));
}

/// Shows the members. The client knows only the members of the player's own alliance, so it requests the members of
/// other alliances.
void AllianceMembersContext::Refresh(const UserReadGuard& user) {
    if (_allianceId < 0) return;  // `SetAllianceId` wasn't called yet
    const bool wasOwn = IsYourAlliance;
    IsYourAlliance.Set(AllianceInfoHelper::IsOwn(user, _allianceId));
    // If the player has left the alliance, or if the alliance was dissolved, return to the previous screen.
    if (wasOwn && !IsYourAlliance) return Forms()->OpenPrevious();
    if (_sorting.Count() == 0) {
        FillSorting(user);
    } else if (IsYourAlliance && !wasOwn) {
        // The player has just joined the alliance. Now the members can also be sorted by their last visit, and the
        // screen must subscribe to changes of the members.
        FillSorting(user);
        MarkAsDirtyAndResubscribe();
    }
    if (IsYourAlliance) return ShowOwn(user);
    ShowCountdown.Set(false);
    ButtonWriteToAll.Set(false);
    ButtonShowMe.Set(false);
    RequestMembers();
}

/// Requests the members of another alliance from the server and then shows them. Does nothing if they were already
/// requested.
void AllianceMembersContext::RequestMembers() {
    const bool isAlreadyRequested = _visitedId == _allianceId;
    if (isAlreadyRequested) return;
    _visitedId = _allianceId;
    IsLoading.Set(true);
    New<AllianceVisitCmd>(_allianceId)
        ->IfError([self = Ref(this)] {
            self->IsLoading.Set(false);
            self->_visitedId = -1;  // try again at the next refresh
        })
        ->IfOk([self = Ref(this), id = _allianceId](const Ref<AllianceVisitCmd>& cmd) {
            self->IsLoading.Set(false);
            const auto& visited = cmd->ResultDto;
            const auto membership = visited && visited->GameData ? visited->GameData->MembershipData : nullptr;
            const bool showsOtherAlliance = id != self->_allianceId;
            if (!membership || !membership->Members || showsOtherAlliance) return;
            self->_members = membership->Members.ToList();
            self->ShowRows(AppModel::ReadUser());
        })
        ->Execute();
}

/// Shows the members of the player's own alliance. The leader and the deputies get a button to write to all members,
/// and the others get a button to find their own row.
void AllianceMembersContext::ShowOwn(const UserReadGuard& user) {
    const auto& alliance = user.Alliance();
    _members = alliance.Membership().Members().ToList();
    // When the leader dissolves the alliance, it still exists for some time. A countdown shows this time. It needs
    // regular updates, so `Subscribe` must be called again when the countdown appears or disappears.
    const bool hasCountdownChanged = ShowCountdown.Set(alliance.DeletionInProgress());
    if (hasCountdownChanged) MarkAsDirtyAndResubscribe();
    CanCancelDeletion.Set(ShowCountdown && alliance.UserRankId() == AllianceMemberRankId::Leader);
    ShowTimeLeft(user);
    _messagesLeft = AllianceInfoHelper::GetMessagesLeft(user);
    const bool isAlone = alliance.Membership().Members().Count() == 1;
    ButtonWriteToAll.Set(!isAlone && IsLeaderOrDeputy(alliance.UserRankId()));
    ButtonShowMe.Set(_members.Count() > 1 && !ButtonWriteToAll);
    ButtonWriteToAllText.SetLocalizedValue("forms-allianceMembersForm-writeToAlliance", _messagesLeft);
    ShowRows(user);
}

void AllianceMembersContext::ShowTimeLeft(const UserReadGuard& user) {
    const auto deletionTime =
        ShowCountdown && user.Alliance().HasAlliance() ? user.Alliance().DeletionTime() : std::nullopt;
    const TimeSpan remainingTime = deletionTime ? *deletionTime - user.Normalization().Time() : TimeSpan();
    if (remainingTime > TimeSpan())
        Countdown.Set(FormatHelper::GetDateTimeString(remainingTime, DateFormatModes::Full));
}

/// Returns the sort key of a member: a number, and for `Name` also the member's name. Smaller keys come first. If the
/// client doesn't know the value yet, for example the level, the member comes last.
static std::tuple<double, String> GetSortKey(const UserReadGuard& user, AllianceMembersContext::SortingType type,
                                             const AllianceMember& member) {
    using enum AllianceMembersContext::SortingType;
    constexpr double Last = std::numeric_limits<double>::max();
    const auto note = GetNote(member);
    switch (type) {
    case Name: return {note ? 0 : Last, note ? note->SectorName.ToLower() : ""};
    case Level: return {note ? -note->Level : Last, ""};
    case Length: {  // the distance from the player's base
        const bool isOnMap = note && note->MapPos && note->IsActiveOrMovingOnMap();
        return {isOnMap ? user.MapPos()->DistanceTo(*note->MapPos) : Last, ""};
    }
    // Members who have been absent for the longest time are first.
    case LastAccess: return {member.LastVisitDate ? static_cast<double>(member.LastVisitDate->Ticks()) : Last, ""};
    default: return {static_cast<double>(member.RankId), ""};  // the leader has the smallest `RankId`
    }
}

/// Shows the members that match the search, in the selected order. If the player has tapped the button for the player's
/// own row, shows only this row.
void AllianceMembersContext::ShowRows(const UserReadGuard& user) {
    const auto type = _sorting[DropDown->Index()];
    const auto isShown = [&](const Ref<AllianceMember>& member) {
        if (_showsMe) return member->UserId == user.Id();
        if (_searched == "") return true;
        const auto note = GetNote(*member);
        return note && note->SectorName.ToLower().Contains(_searched);
    };
    const auto shownMembers =
        _members.Where(isShown).OrderBy([&](const auto& member) { return GetSortKey(user, type, *member); });
    const auto rows = shownMembers.Select([&](const auto& member) {
        return AllianceMembersListItemContext::Params{member, _allianceId};
    });
    Members->Set(user, rows);
    // If some names are still unknown, the list is shown again when they arrive.
    _hasUnknownNames = _members.Any([](const auto& member) { return !GetNote(*member); });
    MembersCount.Set(rows.Count());
    NoMembers.Set(rows.Count() == 0);
    ButtonShowMeText.SetLocalizedValue(_showsMe ? "forms-allianceMissionForm-showAll"
                                                : "forms-allianceMembersForm-showMe");
}

void AllianceMembersContext::OnSearchClick() {
    _searched = FilterString.Value().Trim().ToLower();
    _showsMe = false;
    ResetVloc.Set();  // scrolls the list back to its start
    ShowRows(AppModel::ReadUser());
}

void AllianceMembersContext::OnShowMe() {
    _showsMe = !_showsMe;
    ResetVloc.Set();  // scrolls the list back to its start
    ShowRows(AppModel::ReadUser());
}

void AllianceMembersContext::OnWriteToAll() {
    if (_messagesLeft > 0)
        AppViewModel::Popups()->Open(PopupType::AllianceMessageRecipientsPopup);
    else
        ShowMessage("forms-allianceMembersForm-globalMessagesAmountInsufficient");
}

void AllianceMembersContext::OnCancelClanDeletion() { Do(New<CancelDeleteAllianceCmd>(_allianceId)); }

int64_t AllianceRequestsListItemContext::KeyOf(const Ref<AllianceRequest>& request) { return request->UserId; }

void AllianceRequestsListItemContext::Set(const UserReadGuard& user, const Ref<AllianceRequest>& request) {
    _userId = request->UserId;
    User->Set(_userId);
    HasPermissions.Set(IsLeaderOrDeputy(user.Alliance().UserRankId()));
}

void AllianceRequestsListItemContext::OnAccept() {
    if (AllianceHelper::IsFull(AppModel::ReadUser())) return ShowMessage("popups-inviteUser-allianceFull");
    Do(New<AcceptAllianceRequestCmd>(_userId), &TapGuard::IgnoreRepeatedTap);
}
void AllianceRequestsListItemContext::OnDecline() {
    Do(New<DeclineAllianceRequestCmd>(_userId), &TapGuard::IgnoreRepeatedTap);
}

void AllianceRequestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().RequestsChanged);
}

void AllianceRequestsContext::Refresh(const UserReadGuard& user) {
    const auto requests = user.Alliance().Membership().Requests();
    Requests->Set(user, requests);
    IsEmptyList.Set(requests.IsNullOrEmpty());
    ShowDiscardButton.Set(!IsEmptyList && IsLeaderOrDeputy(user.Alliance().UserRankId()));
}

void AllianceRequestsContext::OnDeclineAllClick() {
    Ask(Warning(Localized("popups-allianceMembers-declineAllConfirm")), New<DeclineAllAllianceRequestsCmd>());
}

int64_t AllianceInvitesListItemContext::KeyOf(const Ref<AllianceInvitation>& invitation) { return invitation->UserId; }

/// Shows an invited player, and the member who has sent the invitation.
void AllianceInvitesListItemContext::Set(const UserReadGuard& user, const Ref<AllianceInvitation>& invitation) {
    _userId = invitation->UserId;
    const auto nameOf = [](const Ref<const UserNote>& note) { return note ? note->SectorName : String(""); };
    const auto invited = AppModel::UserNotes()[_userId];
    Name.Set(nameOf(invited));
    const auto inviter = AppModel::UserNotes()[invitation->InviterUserId];
    InviterName.Set(nameOf(inviter));
    InviteDate.Set(Localizer::GetLocalDateTimeString(invitation->Date, /*addSeconds=*/false, /*separator=*/" "));
    if (invited)
        AvatarContext->Set(user, invited);
    else
        AvatarContext->SetUnknown();
    HasPermissions.Set(IsLeaderOrDeputy(user.Alliance().UserRankId()));
}

void AllianceInvitesListItemContext::OnDecline() {
    Do(New<CancelAllianceInvitationCmd>(_userId), &TapGuard::IgnoreRepeatedTap);
}

void AllianceInvitesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().InvitationsChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

/// Lists the players who were invited to the alliance. Requests the names that the client doesn't know yet.
void AllianceInvitesContext::Refresh(const UserReadGuard& user) {
    const auto invitations = user.Alliance().Membership().Invitations();
    Invites->Set(user, invitations);
    IsEmptyList.Set(invitations.IsNullOrEmpty());
    if (!invitations) return;
    auto ids = invitations.Select(&AllianceInvitation::UserId);
    ids.AddRange(invitations.Select(&AllianceInvitation::InviterUserId));
    if (const auto cmd = GetNotesCmd::ForUnknown(ids, /*allianceIds=*/nullptr)) cmd->Execute();
}

void AllianceMembersFormContext::Initialize(const UserReadGuard&) {
    TitleText.SetLocalizedValue("forms-allianceMembers-headerTitle");
}

void AllianceMembersFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(user.Alliance().Membership().RequestsChanged);
}

void AllianceMembersFormContext::Refresh(const UserReadGuard& user) {
    IsYourAlliance.Set(AllianceInfoHelper::IsOwn(user, CurrentState->AllianceId));
    JoinRequestsCount.Set(AllianceHelper::GetJoinRequestsCount(user));
    Members->SetAllianceId(CurrentState->AllianceId);
    if (!IsYourAlliance || Tabs->Index() < 0) Tabs->SetTab(AllianceMembersTab::Members);
}

}
