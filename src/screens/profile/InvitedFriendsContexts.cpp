#include "screens/profile/InvitedFriendsContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceMemberCommands.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/army/TroopsOrderId.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticData.h"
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
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(InvitedFriendItemContext, Context,
    FIELD(UserNote), FIELD(Name), FIELD(GroupItemTitle), FIELD(WhenInvited), FIELD(IsMenuOpened),
    FIELD(ShowInvitationButton), FIELD(ShowSendResourcesButton), METHOD(OnToggleMenu), METHOD(OnSendMessage),
    METHOD(OnInviteToAlliance), METHOD(OnSendUnits), METHOD(OnSendResources))
VANTREL_TYPE(InvitedFriendsTabContext, RefreshableContext,
    FIELD(TabIndex), FIELD(ViberAvailable), FIELD(ShowWaitingView), FIELD(Friends), FIELD(ServerInfo),
    FIELD(HasServers), METHOD(OnFbFriends), METHOD(OnViberFriends), METHOD(OnInvitedFriends))

static constexpr int32_t TargetLevel = 15;

/// Returns true if the player can invite this friend to the player's alliance. Only its leader and the deputies may
/// invite others. The friend needs a minimum level, and must not be a member or already invited.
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

/// Shows a friend, with a button for inviting the friend to the player's alliance, if this is possible. Players can
/// send resources only within their alliance, so a friend who is a member gets a button for this instead.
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
    AppViewModel::Forms()->Open(New<MailDialogState>(UserNote->UserId()));
}

void InvitedFriendItemContext::OnInviteToAlliance() {
    Do(New<AllianceInviteUserCmd>(UserNote->UserId()), {this, &InvitedFriendItemContext::HideInvitation});
}

/// Opens the screen where the player selects troops that reinforce this friend's base.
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
    Subscriber.Enable(Service<ViberHelper>()->LoggedInEvent);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

/// Adds a row for each friend who plays in the current game world. `notes` contains the player's friends on Facebook or
/// Viber, and some of them may not play.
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

/// Lists the friends of the selected subtab: those on Facebook, those on Viber, or those that the player has invited.
/// If the game can't read the friends on Facebook or Viber, shows a message and opens the subtab of invited friends.
void InvitedFriendsTabContext::Refresh(const UserReadGuard& user) {
    ViberAvailable.Set(ViberHelper::IsAvailable());
    const auto clusters = AppModel::Auth().GetClusters();
    HasServers.Set(clusters && clusters.Count() > 1);  // a cluster is a game world
    // Show the current game world. Friends can also invite the player to other game worlds, so show these invitations,
    // too.
    ServerInfo->Set();
    constexpr std::optional<int32_t> AllWorlds;
    ServerInfo->SetInvitesList(AllWorlds);
    auto items = Items::New();
    const auto friends = AppModel::Social().Facebook->Friends();
    ShowWaitingView.Set(TabIndex == 0 && FacebookHelper::IsConnected() && !friends);
    // Change the subtab without waiting until the player closes the message. Otherwise the next refresh of this subtab
    // would show the message again.
    const auto showInvitedFriends = [this] {
        AppViewModel::CallOnNextFrame({this, &InvitedFriendsTabContext::OnInvitedFriends}, "InvitedFriendsTabContext");
    };
    switch (Tab{TabIndex.Value()}) {
    case Tab::FbFriends:
        if (!Service<FacebookHelper>()->CheckFacebookPermissions(nullptr)) return showInvitedFriends();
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
