#pragma once

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

class FacebookAccountInfo;

/// The id of an account in the game and its world (cluster), as the authentication service sends them.
class ClusterUserId : public Object {
    VANTREL_OBJECT(ClusterUserId)
    int64_t SocialId = 0;
    int32_t Cluster = 0;
};

/// A person that the player knows from a social network.
class FriendNote : public Object {
    VANTREL_OBJECT(FriendNote)
    String Name;
    /// The person's account ids in the game, by world (cluster). Null if there are none or they aren't loaded yet.
    Dictionary<int32_t, String> SocialIds;

    /// Returns the person's account id in the player's current world, or null if there is none.
    String SocialId() const;
    void SetAccounts(const List<Ref<ClusterUserId>>& accounts);
};

class FacebookNote : public FriendNote {
    VANTREL_OBJECT(FacebookNote)
    int64_t Id = 0;

    int64_t Key() const noexcept { return Id; }
};

/// A contact from Viber's address book.
class ViberNote : public FriendNote {
    VANTREL_OBJECT(ViberNote)
    String Id;
    String PhotoId;
    /// True if the contact uses the game.
    bool Has = false;
    /// The player can't invite this contact before this time. It has the default value if an invitation is possible
    /// now.
    DateTime NextInvitationAvailable;

    const String& Key() const noexcept { return Id; }
};

template <class TKey, class TNote>
class FriendNoteManager : public NoteManager<TKey, TNote> {
public:
    /// Returns the friend who has this account id in the player's current world, or null if there is none.
    typename NoteManager<TKey, TNote>::Note GetBySocialId(const String& socialId) const {
        if (String::IsNullOrEmpty(socialId)) return nullptr;
        return this->Find([&](const auto& note) { return note->SocialId() == socialId; });
    }
};

class FacebookNoteManager : public FriendNoteManager<int64_t, FacebookNote> {
public:
    using NoteManager::Update;

    /// Adds the player, and everybody who has sent the player an invitation or a gift on Facebook, to the cache.
    void Update(const FacebookAccountInfo& info);
    /// Sets the accounts of friends. Friends without an entry in the cache are ignored.
    void Update(const Dictionary<int64_t, List<Ref<ClusterUserId>>>& accounts);
};

/// An invitation that the player has already sent to a Viber contact.
class ViberSentInvitationData : public Object {
    VANTREL_OBJECT(ViberSentInvitationData)
    String ViberId;
    DateTime AvailableToSendTime;
};

class ViberNoteManager : public FriendNoteManager<String, ViberNote> {
public:
    /// Stores when the player can invite the contacts again. `invitations` can be null.
    void UpdateInvitationData(const List<Ref<ViberSentInvitationData>>& invitations);
};

}
