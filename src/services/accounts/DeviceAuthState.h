#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class GameCluster;

// What the device knows of its accounts, as the authentication service and the preferences have it. Keys, tokens and
// passwords among them never go to a log.

/// The account's own.
class PrimaryCredentials : public Object {
    VANTREL_OBJECT(PrimaryCredentials)
    int64_t Id = 0;
    String AuthKey;
};

class GlobalAuthCredentials : public Object {
    VANTREL_OBJECT(GlobalAuthCredentials)
    String Email;
    /// A hash; absent when the player has to enter the password again.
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

/// One account with all that it can be entered by.
class DeviceUser : public Object {
    VANTREL_OBJECT(DeviceUser)
    Ref<PrimaryCredentials> Credentials;
    Ref<GlobalAuthCredentials> GlobalCredentials;
    Ref<vantrel::FacebookCredentials> FacebookCredentials;
    Ref<vantrel::ViberCredentials> ViberCredentials;
    Ref<GlobalAuthPortalCredentials> GlobalCredentialsPortal;
    Ref<vantrel::AppleCredentials> AppleCredentials;

    /// Whether the account is bound to nothing but this device.
    bool IsGuest() const noexcept {
        return Credentials && !GlobalCredentials && !FacebookCredentials && !ViberCredentials &&
               !GlobalCredentialsPortal && !AppleCredentials;
    }
    bool IsGlobalWithoutPassword() const noexcept { return GlobalCredentials && GlobalCredentials->Password.IsNull(); }
};

/// The device's accounts on one game server, and how to reach it.
class ClusterBlock : public Object {
    VANTREL_OBJECT(ClusterBlock)
    Ref<DeviceUser> Guest;
    Ref<DeviceUser> NonGuest;
    String ClusterHash;
    Ref<GameCluster> Cluster;
    String TransparentData;

    /// May be absent.
    Ref<DeviceUser> GetUserByPriority() const noexcept { return NonGuest ? NonGuest : Guest; }
};

class DeviceAuthState : public Object {
    VANTREL_OBJECT(DeviceAuthState)
    Dictionary<int32_t, Ref<ClusterBlock>> ClusterIdToBlock = Dictionary<int32_t, Ref<ClusterBlock>>::New();
    std::optional<int32_t> CurrentClusterId;
    /// The service's own, sent back as it came.
    String TransparentData;
};

}
