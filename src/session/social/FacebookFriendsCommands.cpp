#include "session/social/FacebookFriendsCommands.h"

#include "base/Number.h"
#include "model/commands/WaitForUser.h"
#include "model/map/UserNote.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/messages/UserGetNotesCmd.h"
#include "model/player/FreeGiftCommands.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "services/accounts/AuthManager.h"
#include "services/game/GameCmd.h"
#include "session/social/FacebookAnswer.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookRequestCommands.h"
#include "session/social/GetUsersCommands.h"

namespace vantrel {

static constinit Logger Log("FacebookManager");

/// Loads the player's friends from Facebook. Fails if the player isn't logged in or hasn't allowed this. Otherwise
/// always succeeds, even if the call fails, because the game then keeps the friends that it already knows.
void RequestFacebookFriendsCmd::Execute() {
    const bool isLoggedIn = FacebookPlugin()->Sdk().IsLoggedIn();
    const bool isAllowed = Facebook().HasPermission(FacebookPermissionStrings::Friends);
    if (isLoggedIn && !isAllowed) Log.Warn("Unable to load friends. No 'user_friends' permission.");
    if (!Begin(isLoggedIn && isAllowed)) return;
    Log.Info("Call LoadFriends");
    const auto onAnswer = [held = Ref(this)](const FbGraphResult& result) {
        Ref<FacebookNotes> friends;
        TryRead<FacebookNotes>(result, "LoadFriends", friends);
        if (friends && friends->Data) Facebook().SetFriends(friends->Data);
        held->End(/*isOk=*/true);
    };
    String error;
    if (!TryCall(Log, "Failed to load friends", error, [&](auto& plugin) { plugin.GetFriends(onAnswer); }))
        End(/*isOk=*/true);
}

namespace {

class RealSetFriendUserIdsCmd : public GameCmd<RealSetFriendUserIdsCmd, List<String>, Void> {
public:
    explicit RealSetFriendUserIdsCmd(const List<String>& userIds) : GameCmd("SetFriendUserIds", userIds) {}
};

}

/// Sends the friends' account ids, such as "um123", to the game server. But the player's state contains other ids: the
/// numbers that the friends have in the current game world. So this command then loads the friends' public data
/// (`UserNote`), which contains these numbers, and stores them.
void SetFriendUserIdsCmd::Execute() {
    Begin();
    Await(New<RealSetFriendUserIdsCmd>(_userIds)->DisableErrorPopup(), [this](const auto&) {
        Await(New<UserGetNotesCmd>(_userIds, /*updateNotes=*/true)->DisableErrorPopup(),
              [this](const Ref<UserGetNotesCmd>& cmd) {
                  const auto notes = cmd->Notes();
                  if (!notes.IsNullOrEmpty()) WaitForUser().KnownUsers().SetFriendUserIds(notes.Select(&UserNote::Id));
                  End(/*isOk=*/true);
              });
    });
}

void SendFacebookFriendsCmd::Execute() {
    List<String> ids;
    if (const auto friends = Facebook().Friends(); friends && AppModel::IsActive())
        ids = friends.Select(&FacebookNote::SocialId).Where([](const auto& id) { return !String::IsNullOrEmpty(id); });
    if (!Begin(!ids.IsNullOrEmpty())) return;
    EndWith(New<SetFriendUserIdsCmd>(ids));
}

template <class TCmd>
void UpdateFacebookFriendsCmd::ExecuteCounted(const Ref<TCmd>& cmd) {
    ++_expectedCommands;
    cmd->FollowToEnd([held = Ref(this)] { held->OnCommandFinished(); })->Execute();
}

void UpdateFacebookFriendsCmd::OnCommandFinished() {
    if (--_expectedCommands == 0) End(/*isOk=*/true);
}

void UpdateFacebookFriendsCmd::Execute() {
    Begin();
    New<RequestFacebookFriendsCmd>()
        ->IfOk([held = Ref(this)] { held->OnFriendsLoaded(); })
        ->IfError([held = Ref(this)] { held->End(/*isOk=*/false); })
        ->Execute();
}

/// Starts the parts of the update that need the list of friends: their accounts in the game, the invitations and gifts,
/// and the player's ids in other applications. The parts run at the same time.
void UpdateFacebookFriendsCmd::OnFriendsLoaded() {
    if (!Facebook().IsConnected()) return End(/*isOk=*/false);
    ++_expectedCommands;  // counts this function, so that the command can't finish before all parts were started
    const auto unknown = Facebook().Notes->Get(
        [](const auto& note) { return String::IsNullOrEmpty(note->SocialId()); });
    if (unknown.IsNullOrEmpty()) {
        ProcessRequests();
    } else {
        // The gifts need the senders' accounts in the game, so load the unknown accounts first.
        const auto cmd = New<GetFacebookUsersCmd>(unknown.Select(&FacebookNote::Id));
        ExecuteCounted(cmd->IfOk([held = Ref(this)] { held->ProcessRequests(); }));
    }
    ExecuteCounted(New<RequestFacebookBusinessIdsCmd>());
    OnCommandFinished();
}

/// Processes the invitations and gifts that friends have sent to the player. Then sends the list of friends to the game
/// server.
void UpdateFacebookFriendsCmd::ProcessRequests() {
    const auto& info = Facebook().AccountInfo();
    if (AppModel::IsActive() && info && info->Requests) {
        ProcessInvites(
            info->Requests->GetByContainsData({FacebookRequestData::InviteTag, FacebookRequestData::InvitePrefix}));
        ProcessGifts(info->Requests->GetByContainsData({FacebookRequestData::GiftTag}));
    }
    ExecuteCounted(New<SendFacebookFriendsCmd>());
}

/// Returns the newest invitation to this world (cluster), or null if there is none. Invitations without a world are for
/// all worlds.
static Ref<FacebookRequest> FindNewestInvite(const List<Ref<FacebookRequest>>& invites, std::optional<int32_t> world) {
    const auto fitting = invites.Where([&](const auto& invite) {
        const auto invitedTo = FacebookRequestData::TryGetInviteClusterId(invite->Data);
        return !invitedTo || invitedTo == world;
    });
    return fitting.FindMax(&FacebookRequest::CreationTime);
}

/// The inviter is the friend who has invited the player to the game. If the player has no inviter yet, reports the
/// sender of the newest invitation to the current world as the inviter, and then deletes this invitation on Facebook.
/// ProcessInvitesList() handles the other invitations.
void UpdateFacebookFriendsCmd::ProcessInvites(Requests invites) {
    if (String::IsNullOrEmpty(AppModel::ReadUser().RawGameData()->CommonData->InviterSocialId)) {
        const auto newest = FindNewestInvite(invites, AppModel::Auth().GetCurrentClusterId());
        if (newest && newest->From) {
            invites.Remove(newest);
            ExecuteCounted(New<SetFacebookInviterCmd>(vantrel::ToString(newest->From->Id),
                                                      FacebookRequestData::TryGetInviterDeviceType(newest->Data))
                               ->IfOk([held = Ref(this), newest] { held->CloseRequests({newest->Id}); }));
        }
    }
    ProcessInvitesList(invites);
}

/// The list of game worlds (clusters) shows to which worlds friends have invited the player. Keeps the newest
/// invitation to each world in which the player has no account yet. Deletes all other invitations on Facebook, because
/// the player doesn't need them.
void UpdateFacebookFriendsCmd::ProcessInvitesList(const Requests& invites) {
    const auto ownWorlds = AppModel::Auth().GetUserClusterIds();
    auto kept = Dictionary<int32_t, Ref<FacebookRequest>>::New();
    auto closed = List<String>::New();
    for (const auto& invite : invites) {
        const auto cluster = FacebookRequestData::TryGetInviteClusterId(invite->Data);
        const bool isUseless = !cluster || ownWorlds.Contains(*cluster) || !invite->From;
        if (isUseless) {
            closed.Add(invite->Id);
            continue;
        }
        auto& newest = kept.GetOrAdd(*cluster);
        const bool isNewer = !newest || newest->CreationTime() < invite->CreationTime();
        if (newest) closed.Add(isNewer ? newest->Id : invite->Id);
        if (isNewer) newest = invite;
    }
    Facebook().SetInvitesList(kept);
    CloseRequests(closed);
}

/// Hands the gifts for the player's current world to the game server, which lets the player accept them. Skips gifts
/// whose sender isn't in the cache of people that the player knows from Facebook (`FacebookManager::Notes`).
void UpdateFacebookFriendsCmd::ProcessGifts(const Requests& gifts) {
    auto received = List<Ref<ClientGiftRequest>>::New();
    const auto currentWorld = AppModel::Auth().GetCurrentClusterId();
    for (const auto& gift : gifts) {
        const auto cluster = FacebookRequestData::TryGetGiftsClusterId(gift->Data);
        if (!gift->From || !cluster || !currentWorld) continue;
        const int32_t world = *cluster == 0 ? 1 : *cluster;  // in gifts, 0 also stands for world 1
        if (world != *currentWorld) continue;
        const auto sender = (*Facebook().Notes)[gift->From->Id];
        if (!sender) continue;
        auto request = New<ClientGiftRequest>();
        request->RequestId = gift->Id;
        request->CreatedTime = gift->CreationTimeStr;
        request->From = vantrel::ToString(gift->From->Id);
        request->FromSocialId = sender->SocialId();
        received.Add(request);
    }
    if (!received.IsNullOrEmpty()) ExecuteCounted(New<InitializeGiftsCmd>(received));
}

void UpdateFacebookFriendsCmd::CloseRequests(const List<String>& ids) {
    if (!ids.IsNullOrEmpty()) ExecuteCounted(New<CloseFacebookRequestsCmd>(ids));
}

}
