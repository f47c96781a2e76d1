#pragma once

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

class FacebookAccountInfo;

/// An account of the game, as the authentication service names it.
class ClusterUserId : public Object {
    VANTREL_OBJECT(ClusterUserId)
    int64_t SocialId = 0;
    int32_t Cluster = 0;
};

/// Somebody whom the player knows from a social network.
class FriendNote : public Object {
    VANTREL_OBJECT(FriendNote)
    String Name;
    /// His accounts in the game, by world; absent when there are none, or nobody has asked yet.
    Dictionary<int32_t, String> SocialIds;

    /// The one in the world that the player is in; absent when there is none.
    String SocialId() const;
    void SetAccounts(const List<Ref<ClusterUserId>>& accounts);
};

class FacebookNote : public FriendNote {
    VANTREL_OBJECT(FacebookNote)
    int64_t Id = 0;

    int64_t Key() const noexcept { return Id; }
};

/// Somebody of the messenger's address book.
class ViberNote : public FriendNote {
    VANTREL_OBJECT(ViberNote)
    String Id;
    String PhotoId;
    /// Whether he uses the game.
    bool Has = false;
    /// Before this time he may not be invited again; not set when he may.
    DateTime NextInvitationAvaliable;

    const String& Key() const noexcept { return Id; }
};

template <class TKey, class TNote>
class FriendNoteManager : public NoteManager<TKey, TNote> {
public:
    /// By his account in the world that the player is in.
    typename NoteManager<TKey, TNote>::Note GetBySocialId(const String& socialId) const {
        if (String::IsNullOrEmpty(socialId)) return nullptr;
        return this->Find([&](const auto& note) { return note->SocialId() == socialId; });
    }
};

class FacebookNoteManager : public FriendNoteManager<int64_t, FacebookNote> {
public:
    using NoteManager::Update;

    /// The player himself, and those whose requests wait for him.
    void Update(const FacebookAccountInfo& info);
    /// Which accounts these friends have; those without a note stay without one.
    void Update(const Dictionary<int64_t, List<Ref<ClusterUserId>>>& accounts);
};

/// An invitation that the player sent earlier.
class ViberSentInvitaionData : public Object {
    VANTREL_OBJECT(ViberSentInvitaionData)
    String ViberId;
    DateTime AvaliableToSendTime;
};

class ViberNoteManager : public FriendNoteManager<String, ViberNote> {
public:
    /// May be absent.
    void UpdateInvitationData(const List<Ref<ViberSentInvitaionData>>& invitations);
};

}
