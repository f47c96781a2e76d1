#pragma once

#include <atomic>

#include "core/EventNoExcept.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

class FacebookAccountInfo;
class FacebookCredentials;
class FacebookPermissions;
class FacebookRequest;

/// An invitation to a world (cluster) in which the player has no account.
struct ViralityInvite {
    int32_t ToCluster = 0;
    // The sender's id. The first field is set if the invitation came through Facebook, the second if it came through
    // Viber.
    std::optional<int64_t> FromFacebookId;
    String FromViberId;
};

/// Manages the player's Facebook account. Use this class only on the main thread, unless a function says
/// otherwise.
class FacebookManager : public Object {
public:
    FacebookManager() noexcept;
    ~FacebookManager() override;

    const EventNoExcept<> OnLogInOut{"FacebookManager.LogInOutEvent"};
    const EventNoExcept<> OnInfoUpdate{"FacebookManager.OnInfoUpdateEvent"};
    const EventNoExcept<> OnInit{"FacebookManager.Init"};

    const Ref<FacebookNoteManager> Notes = New<FacebookNoteManager>();

    /// Returns true if the Facebook SDK is ready. Thread-safe.
    bool IsInitialized() const noexcept { return _isInitialized; }
    void SetIsInitialized();
    /// Calls `action` when the SDK is ready. If it is already ready, calls `action` at once.
    void PerformAfterInit(const Action<>& action);

    /// Returns true if the player is logged in to Facebook and the game can use this Facebook account. Returns false
    /// while the Facebook account is being linked to the player's game account for the first time.
    bool IsLoggedIn() const noexcept { return _isLoggedIn; }
    void SetLoginState(bool isLoggedIn);
    /// Returns the Facebook id of the player, or null if nobody is logged in.
    String UserId() const;
    /// Returns true if the current account of the game is linked to the Facebook account that is logged in.
    bool IsConnected() const;
    /// Returns the credentials of the logged-in player, or null. Thread-safe.
    Ref<FacebookCredentials> CreateCredentials() const;

    /// Returns the player's Facebook profile, or null until it is loaded.
    const Ref<FacebookAccountInfo>& AccountInfo() const noexcept { return _accountInfo; }
    void UpdateAccount(const Ref<FacebookAccountInfo>& info);
    Ref<FacebookPermissions> Permissions() const;
    void SetPermissions(const Ref<FacebookPermissions>& permissions);
    bool HasPermission(const String& key) const;
    List<String> GetPermissionsList() const;

    /// Returns the current data of the friends, or null if they aren't loaded yet.
    List<Ref<const FacebookNote>> Friends() const;
    void SetFriends(const List<Ref<FacebookNote>>& friends);
    /// Received invitations, or null if they aren't loaded yet.
    List<ViralityInvite> Invites;
    /// Sets the received invitations. The keys are the ids of the worlds to which the player is invited.
    void SetInvitesList(const Dictionary<int32_t, Ref<FacebookRequest>>& requests);

    // CheckInvitationDate() returns true if the player hasn't sent invitations today, so that the game can suggest it
    // again. SetInvitationDate() stores the current time.
    bool CheckInvitationDate() const;
    void SetInvitationDate();

    /// Forgets the account and its friends.
    void Clear();

private:
    std::atomic<bool> _isLoggedIn = false;
    std::atomic<bool> _isInitialized = false;
    Action<> _afterInit;
    Ref<FacebookAccountInfo> _accountInfo;
    List<int64_t> _friendIds;
};

}
