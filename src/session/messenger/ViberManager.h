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

/// What the game knows of the player in the messenger. This build has the messenger switched off: then nobody is logged
/// in, and screens offer no login. For the main thread.
class ViberManager : public Object {
public:
    ViberManager() noexcept;
    ~ViberManager() override;

    /// Gets whether the player is in, and what to tell him, which may be absent.
    using LoginCallback = Action<bool, const String&>;

    const Ref<ViberNoteManager> Notes = New<ViberNoteManager>();
    /// Received ones; absent until they are loaded.
    List<ViralityInvite> Invites;
    /// Those that the player sent, as the login told them. May be absent.
    List<Ref<ViberSentInvitaionData>> InvitationsData;

    /// Brings back the login of the last time.
    void Init();
    /// Runs it now or as soon as that is done.
    void PerformAfterInit(const Action<>& action);
    /// The player leaves the game.
    void Clear() { Notes->Clear(); }

    static bool IsViberEnabled();
    /// Whether the device has the messenger.
    bool IsInstalled() const;
    /// Whether the servers let players use it.
    bool IsAvailableFeature() const;
    bool IsViberUser() const;
    /// As the tracking service says.
    void SetConfig(bool isViberUser, bool enabled);
    /// As the sign-in said.
    void SetConfig();

    bool IsLoggedIn() const { return static_cast<bool>(CreateCredentials()); }
    /// Absent while nobody is logged in.
    const Ref<ViberAccountInfo>& AccountInfo() const noexcept { return _accountInfo; }
    const String& AcessToken() const noexcept { return _acessToken; }
    /// Of who is logged in; absent for nobody. From any thread.
    Ref<ViberCredentials> CreateCredentials() const { return _credentials.Load(); }

    void Login(const LoginCallback& callback, bool needLoadFriends);
    void Logout();
    /// Does nothing while nobody is logged in; the next one likewise.
    void LoadFriends();
    void ProcessInvites();

private:
    void LoadProfile(const String& token, const Action<bool>& done);
    void SetUser(const String& token, const Ref<ViberAccountInfo>& info);
    void ClearUser();
    void OnInited();

    Ref<ViberAccountInfo> _accountInfo;
    String _acessToken;
    AtomicRef<ViberCredentials> _credentials;  // of the two
    bool _isInited = false;
    Action<> _initCallbacks;
};

}
