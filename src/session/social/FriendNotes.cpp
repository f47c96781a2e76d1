/*
 * Fills the cached notes of Facebook friends and Viber contacts with data from the social networks
 * and the authentication service. Account ids are stored by world, and the lookup picks the
 * current world at each call. Notes must be in the cache before accounts or invitation times are
 * applied to them.
 */
#include "session/social/FriendNotes.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "services/accounts/AuthManager.h"
#include "session/social/FacebookAccountInfo.h"

namespace vantrel {

VANTREL_TYPE(ClusterUserId, Object,
    FIELD(SocialId, "i"),
    FIELD(Cluster, "c"))
VANTREL_TYPE(FriendNote, Object,
    FIELD(Name, "name"),
    HIDDEN(SocialIds))
VANTREL_TYPE(FacebookNote, FriendNote,
    FIELD(Id, "id"))
VANTREL_TYPE(ViberNote, FriendNote,
    HIDDEN(Id),
    HIDDEN(PhotoId),
    HIDDEN(Has),
    HIDDEN(NextInvitationAvailable))
VANTREL_TYPE(ViberSentInvitationData, Object,
    FIELD(ViberId, "i"),
    FIELD(AvailableToSendTime, "d"))

String FriendNote::SocialId() const {
    const auto cluster = AppModel::Auth().GetCurrentClusterId();
    // Null also if the current world is unknown.
    return SocialIds && cluster ? SocialIds.GetValueOrDefault(*cluster) : String();
}

// Replaces all earlier ids. With accounts 123 in world 3 and 456 in world 5, SocialId() finds the
// first while the player is in world 3.
void FriendNote::SetAccounts(const List<Ref<ClusterUserId>>& accounts) {
    SocialIds = Dictionary<int32_t, String>::New();
    for (const auto& account : accounts)
        SocialIds.TryAdd(account->Cluster, AuthManager::CreateSocialId(account->SocialId));
}

/// Senders who are already in the cache stay unchanged, because Update() would replace their notes and lose their
/// accounts in the game.
void FacebookNoteManager::Update(const FacebookAccountInfo& info) {
    auto notes = List<Ref<FacebookNote>>::New();
    notes.Add(New<FacebookNote>());
    notes.Last()->Id = info.Id;
    notes.Last()->Name = info.Name;
    if (info.Requests && info.Requests->Data)
        for (const auto& request : info.Requests->Data)
            if (request->From && !Contains(request->From->Id)) notes.Add(request->From);
    // Calls the inherited overload for lists, which the using declaration in the header keeps
    // visible.
    Update(notes);
}

void FacebookNoteManager::Update(const Dictionary<int64_t, List<Ref<ClusterUserId>>>& accounts) {
    // A null list leaves the friend's accounts unchanged, but an empty one clears them.
    for (const auto& [id, users] : accounts)
        if (users) Update(id, [&](FacebookNote& note) { note.SetAccounts(users); });
}

// Call this after Update() with new notes, because their times have the default value.
void ViberNoteManager::UpdateInvitationData(const List<Ref<ViberSentInvitationData>>& invitations) {
    if (!invitations) return;
    for (const auto& invitation : invitations)
        Update(invitation->ViberId,
               [&](ViberNote& note) { note.NextInvitationAvailable = invitation->AvailableToSendTime; });
}

}
