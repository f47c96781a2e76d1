#pragma once

#include "base/Action.h"
#include "base/AtomicRef.h"
#include "session/social/FacebookManager.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

class ViberCredentials;

class ViberAccountInfo : public Object {
public:
    String Id;
    String Name;
    String PhotoId;
};

/// Manages the player's account in the messenger Viber. `ViberConfig` can disable Viber. Then nobody is logged in, and
/// screens don't offer the login. Use this class only on the main thread.
class ViberManager : public Object {
public:
    ViberManager() noexcept;
    ~ViberManager() override;

    /// The first argument is true if the login was successful. The second one is a message for the player, or null.
    using LoginCallback = Action<bool, const String&>;

    const Ref<ViberNoteManager> Notes = New<ViberNoteManager>();
    /// The invitations that the player has received. Null before ProcessInvites() is called, and empty until the
    /// response arrives.
    List<ViralityInvite> Invites;
    /// The invitations that the player has sent. The login to the game sets this list. Null if the authentication
    /// service hasn't sent it.
    List<Ref<ViberSentInvitationData>> InvitationsData;

    /// Restores the previous login.
    void Init();
    /// Calls `action` after Init() has finished. If it has already finished, calls `action` at once.
    void PerformAfterInit(const Action<>& action);
    /// Removes the loaded contacts from memory. Called when the player's session in the game ends.
    void Clear() { Notes->Clear(); }

    static bool IsViberEnabled();
    /// Returns true if Viber is installed on the device.
    bool IsInstalled() const;
    /// Returns true if the game may offer Viber. SetConfig() stores this, because the servers decide it.
    bool IsAvailableFeature() const;
    bool IsViberUser() const;
    /// Stores whether the owner of the device uses Viber, and whether the game offers Viber. Called before the login,
    /// with the response of the tracking service.
    void SetConfig(bool isViberUser, bool enabled);
    /// Stores whether the game offers Viber. Called after the login. Uses the settings that the game server has sent.
    void SetConfig();

    bool IsLoggedIn() const { return static_cast<bool>(CreateCredentials()); }
    // The account and the token are null if the player isn't logged in to Viber.
    const Ref<ViberAccountInfo>& AccountInfo() const noexcept { return _accountInfo; }
    const String& AccessToken() const noexcept { return _accessToken; }
    /// Returns the credentials of the logged-in player, or null. Thread-safe.
    Ref<ViberCredentials> CreateCredentials() const { return _credentials.Load(); }

    void Login(const LoginCallback& callback, bool needLoadFriends);
    void Logout();
    // LoadFriends() and ProcessInvites() do nothing if nobody is logged in.
    void LoadFriends();
    void ProcessInvites();

private:
    void LoadProfile(const String& token, const Action<bool>& done);
    void SetUser(const String& token, const Ref<ViberAccountInfo>& info);
    void ClearUser();
    void OnInitialized();

    Ref<ViberAccountInfo> _accountInfo;
    String _accessToken;
    AtomicRef<ViberCredentials> _credentials;  // created from the two fields above
    bool _isInitialized = false;
    Action<> _initCallbacks;
};

}
