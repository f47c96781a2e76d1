#include "screens/profile/InvitedFriendsContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/InvitationWrapper.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/messages/UserInvitationData.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MailStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/login/FacebookHelper.h"
#include "screens/login/ViberHelper.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(InvitedFriendItemContext, SimpleContext,
             "Assets.Mobile.ViewModel.Base.Forms.Virality.InvitedFriendItemContext", FIELD(UserNote), FIELD(Name),
             FIELD(GroupItemTitle), FIELD(WhenInvited), FIELD(IsMenuOpened), FIELD(ShowInvitationButton),
             FIELD(ShowSendResourcesButton), METHOD(OnToggleMenu), METHOD(OnSendMessage), METHOD(OnInviteToAlliance),
             METHOD(OnSendUnits), METHOD(OnSendResources))
VANTREL_TYPE(InvitedFriendsTabContext, RefreshableContext,
    "Assets.Mobile.ViewModel.Base.Forms.Virality.InvitedFriendsTabContext",
    FIELD(TabIndex), FIELD(ViberAvailable), FIELD(ShowWaitinView), FIELD(Friends), FIELD(ServerInfo), FIELD(HasServers),
    METHOD(OnFbFriends), METHOD(OnViberFriends), METHOD(OnInvitedFriends))

static constexpr int32_t TargetLevel = 15;

/// Returns true if the player may invite this friend to the alliance now. Only the leader and the deputies can invite
/// players.
static bool CanInvite(const UserReadGuard& user, const UserNote& note) {
    const auto rank = user.Alliance().UserRankId();
    if (rank != AllianceMemberRankId::Leader && rank != AllianceMemberRankId::Deputy) return false;
    const auto& members = user.Alliance().Membership();
    const int32_t requiredLevel =
        members.RequiredMemberLevel().value_or(StaticData::Current()->AllianceData->MinimumMemberLevel);
    const auto invitations = members.Invitations();
    const bool isInvited = invitations && invitations.Any([&](const auto& each) { return each->UserId == note.Id; });
    return note.Level >= requiredLevel && !isInvited && !members.HasMember(note.Id);
}

/// Shows a friend. If the friend can join the player's alliance, also shows a button that invites them. If they are
/// already a member, shows a button that sends them resources.
void InvitedFriendItemContext::Set(const UserReadGuard& user, const Parameters& parameters) {
    const auto& note = parameters.Note;
    UserNote->Set(note);
    Name.Set(parameters.Name);
    GroupItemTitle.Set(parameters.GroupTitle);
    WhenInvited.Set(parameters.WhenInvited);
    const bool hasAlliance = note && user.Alliance().HasAlliance();
    ShowInvitationButton.Set(hasAlliance && CanInvite(user, *note));
    ShowSendResourcesButton.Set(hasAlliance && note->AllianceId &&
                                note->AllianceId == user.Alliance().UserAllianceId());
}

void InvitedFriendItemContext::OnSendMessage() {
    AppViewModel::Forms()->Open(FormType::MailDialogForm, New<MailDialogState>(UserNote->UserId()));
}

void InvitedFriendItemContext::OnInviteToAlliance() {
    Do(New<AllianceInviteUserCmd>(UserNote->UserId()), {this, &InvitedFriendItemContext::HideInvitation});
}

/// Opens the screen that sends troops to this friend.
void InvitedFriendItemContext::OnSendUnits() {
    const auto note = AppModel::UserNotes()[UserNote->UserId()];
    if (!note || !note->MapPos) return ShowMessage("controls-messageBox-playerIsNotOnMap");
    if (!TroopsSendingHelper::IfUserOnMap()) return;  // a message says that the player's own base isn't on the map
    TroopsSendingHelper::Open(New<TroopsSendingState>(
        TroopsFilterSettings::ThisUserOnSectorOrLocation(note->Id, {}, TroopsOrderId::Reinforcement),
        TroopsFilterCategories::ThisUserAll));
}

void InvitedFriendItemContext::OnSendResources() {
    SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(UserNote->UserId()));
}

void InvitedFriendsTabContext::SetUp() { TabIndex.OnChange.Subscribe({this, &InvitedFriendsTabContext::MarkAsDirty}); }

void InvitedFriendsTabContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(AppModel::Social().Facebook->OnLogInOut);
    Subscriber.Enable(AppViewModelOf<ViberHelper>::Impl()->LoggedInEvent);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

/// Adds the friends who play in the current game world. `notes` contains all friends from a social network.
template <class Notes, class Items>
static void AddPlaying(Items& items, const Notes& notes) {
    if (!notes) return;
    for (const auto& each : notes) {
        const auto id = each->SocialId();
        const auto note = String::IsNullOrEmpty(id) ? nullptr : AppModel::UserNotes().GetBySocialId(id);
        if (note) items.Add({note, each->Name});
    }
}

/// Adds a group of invited friends to the list, the latest invitations first. Only the first row shows the title of the
/// group.
void InvitedFriendsTabContext::AddInvited(Items& items, const List<Ref<SocialInvitation>>& invitations,
                                          const String& title) {
    if (!invitations) return;
    String titleOfRow = title;
    for (const auto& each :
         invitations.OrderByDescending([](const auto& one) { return one->Date.value_or(DateTime()); })) {
        const auto note = each->UserId ? AppModel::UserNotes()[*each->UserId] : nullptr;
        items.Add({note, each->Name.IsNull() ? String("") : each->Name, titleOfRow,
                   each->Date ? Localizer::GetLocalDateString(*each->Date) : String("")});
        titleOfRow = "";
    }
}

/// Lists the friends from a social network, or the friends that the player has invited. If the player isn't connected
/// to the network, shows a message and the invited friends instead.
void InvitedFriendsTabContext::Refresh(const UserReadGuard& user) {
    ViberAvailable.Set(ViberHelper::IsAvailable());
    const auto clusters = AppModel::Auth().GetClusters();
    HasServers.Set(clusters && clusters.Count() > 1);  // a cluster is a game world
    // Show the current game world. Also show the invitations to all game worlds that the player has received from
    // friends.
    ServerInfo->Set();
    constexpr std::optional<int32_t> AllWorlds;
    ServerInfo->SetInvitesList(AllWorlds);
    auto items = Items::New();
    const auto friends = AppModel::Social().Facebook->Friends();
    ShowWaitinView.Set(TabIndex == 0 && FacebookHelper::IsConnected() && !friends);
    // Change the tab in the next frame, after this refresh. Otherwise the message could appear twice.
    const auto showInvitedFriends = [this] {
        AppViewModel::CallOnNextFrame({this, &InvitedFriendsTabContext::OnInvitedFriends}, "InvitedFriendsTabContext");
    };
    switch (Tab{TabIndex.Value()}) {
        case Tab::FbFriends:
            if (!AppViewModelOf<FacebookHelper>::Impl()->CheckFacebookPermissions(nullptr)) return showInvitedFriends();
            AddPlaying(items, friends);
            break;
        case Tab::ViberFriends:
            if (!ViberHelper::IsConnected()) {
                ShowMessage("controls-viberFriends-viberNotConnected");
                return showInvitedFriends();
            }
            AddPlaying(items, AppModel::Social().Viber->Notes->Get());
            break;
        case Tab::InvitedFriends:
            if (!user.Invitation().HasData()) break;
            AddInvited(items, user.Invitation().AcceptedInvitations(), Localized("forms-viralityForm-invitedFriends"));
            AddInvited(items, user.Invitation().ReachedLevelInvitations(),
                       Localized("forms-viralityForm-friendsReachedTargetLevelTitle", TargetLevel));
            break;
    }
    Friends->Set(user, items);
}

}
