#pragma once

#include <atomic>

#include "core/EventNoExcept.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

class FacebookAccountInfo;
class FacebookCredentials;
class FacebookPermissions;
class FacebookRequest;

/// Somebody invited the player into a world that he has no account in.
struct ViralityInvite {
    int32_t ToCluster = 0;
    // Who it was, by the network that the invitation came through.
    std::optional<int64_t> FromFacebookId;
    String FromViberId;
};

/// What the game knows of the player in the network, for the main thread.
class FacebookManager : public Object {
public:
    FacebookManager() noexcept;
    ~FacebookManager() override;

    const EventNoExcept<> OnLogInOut{"FacebookManager.LogInOutEvent"};
    const EventNoExcept<> OnInfoUpdate{"FacebookManager.OnInfoUpdateEvent"};
    const EventNoExcept<> OnInit{"FacebookManager.Init"};

    const Ref<FacebookNoteManager> Notes = New<FacebookNoteManager>();

    /// The network's library is ready. From any thread.
    bool IsInited() const noexcept { return _isInited; }
    void SetIsInited();
    /// Runs it now or as soon as the library is ready.
    void PerformAfterInit(const Action<>& action);

    /// As the game sees it: not while an account is being bound for the first time.
    bool IsLoggedIn() const noexcept { return _isLoggedIn; }
    void SetLoginState(bool isLoggedIn);
    /// Absent while nobody is logged in.
    String UserId() const;
    /// Whether the game's account is bound to the one that is logged in to the network.
    bool IsConnected() const;
    /// Of who is logged in; absent for nobody. From any thread.
    Ref<FacebookCredentials> CreateCredentials() const;

    /// Absent until it is loaded.
    const Ref<FacebookAccountInfo>& AccountInfo() const noexcept { return _accountInfo; }
    void UpdateAccount(const Ref<FacebookAccountInfo>& info);
    Ref<FacebookPermissions> Permissions() const;
    void SetPermissions(const Ref<FacebookPermissions>& permissions);
    bool HasPermission(const String& key) const;
    List<String> GetPermissionsList() const;

    /// As their notes are now; absent until they are loaded.
    List<Ref<const FacebookNote>> Friends() const;
    void SetFriends(const List<Ref<FacebookNote>>& friends);
    /// Received ones; absent until they are loaded.
    List<ViralityInvite> Invites;
    /// By the world they invite to.
    void SetInvitesList(const Dictionary<int32_t, Ref<FacebookRequest>>& requests);

    // The day of the last invitation that the player sent is over: he may be asked to send more.
    bool CheckInvitationDate() const;
    void SetInvitationDate();

    /// Forgets the account and its friends.
    void Clear();

private:
    std::atomic<bool> _isLoggedIn = false;
    std::atomic<bool> _isInited = false;
    Action<> _afterInit;
    Ref<FacebookAccountInfo> _accountInfo;
    List<int64_t> _friendIds;
};

}
