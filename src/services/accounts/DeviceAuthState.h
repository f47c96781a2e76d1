#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class GameCluster;

// The accounts on this device, in the form that the authentication service and the preferences use. They contain keys,
// tokens and passwords, so never log them.

/// The account's id and key.
class PrimaryCredentials : public Object {
    VANTREL_OBJECT(PrimaryCredentials)
    int64_t Id = 0;
    String AuthKey;
};

class GlobalAuthCredentials : public Object {
    VANTREL_OBJECT(GlobalAuthCredentials)
    String Email;
    /// The hash of the password. Null if the player must enter the password again.
    String Password;
};

class GlobalAuthPortalCredentials : public Object {
    VANTREL_OBJECT(GlobalAuthPortalCredentials)
    int64_t PortalAppId = 0;
    String PortalToken;
    String PortalLogin;
};

class FacebookCredentials : public Object {
    VANTREL_OBJECT(FacebookCredentials)
    String UserId;
    String AccessToken;
};

class ViberCredentials : public Object {
    VANTREL_OBJECT(ViberCredentials)
    String UserId;
    String AccessToken;
};

class AppleCredentials : public Object {
    VANTREL_OBJECT(AppleCredentials)
    String PlayerId;
    String IdToken;
};

/// An account with all credentials that can be used to log in.
class DeviceUser : public Object {
    VANTREL_OBJECT(DeviceUser)
    Ref<PrimaryCredentials> Credentials;
    Ref<GlobalAuthCredentials> GlobalCredentials;
    Ref<vantrel::FacebookCredentials> FacebookCredentials;
    Ref<vantrel::ViberCredentials> ViberCredentials;
    Ref<GlobalAuthPortalCredentials> GlobalCredentialsPortal;
    Ref<vantrel::AppleCredentials> AppleCredentials;

    /// Returns true if the account is linked only to this device.
    bool IsGuest() const noexcept {
        return Credentials && !GlobalCredentials && !FacebookCredentials && !ViberCredentials &&
               !GlobalCredentialsPortal && !AppleCredentials;
    }
    bool IsGlobalWithoutPassword() const noexcept { return GlobalCredentials && GlobalCredentials->Password.IsNull(); }
};

/// The device's accounts in one world (cluster), and the URLs of the world's servers.
class ClusterBlock : public Object {
    VANTREL_OBJECT(ClusterBlock)
    Ref<DeviceUser> Guest;
    Ref<DeviceUser> NonGuest;
    String ClusterHash;
    Ref<GameCluster> Cluster;
    String TransparentData;

    /// Returns the account that isn't a guest. If there is none, returns the guest account, or null.
    Ref<DeviceUser> GetUserByPriority() const noexcept { return NonGuest ? NonGuest : Guest; }
};

class DeviceAuthState : public Object {
    VANTREL_OBJECT(DeviceAuthState)
    Dictionary<int32_t, Ref<ClusterBlock>> ClusterIdToBlock = Dictionary<int32_t, Ref<ClusterBlock>>::New();
    std::optional<int32_t> CurrentClusterId;
    /// Data of the authentication service. The client sends it back unchanged.
    String TransparentData;
};

}
