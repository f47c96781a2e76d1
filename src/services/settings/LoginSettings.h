#pragma once

#include "base/Ref.h"
#include "base/String.h"
#include "core/settings/LoginServers.h"

namespace vantrel {

/// Addresses of the services that a login needs.
class LoginSettings : public Object {
public:
    LoginSettings(const String& authUrl, const String& bundleServiceUrl)
        : Name(authUrl), AuthUrl(authUrl), BundleServiceUrl(bundleServiceUrl), IsForTrials(false) {}
    /// Of the selected one.
    explicit LoginSettings(const LoginServers& servers)
        : Name(servers.Name()),
          AuthUrl(servers.AuthUrl()),
          BundleServiceUrl(servers.BundleServiceUrl()),
          IsForTrials(servers.IsLocal()) {}

    /// Stays when the addresses change. The device keeps the player's accounts under it.
    const String Name;

    const String AuthUrl;
    const String BundleServiceUrl;
    /// The game is only tried out there: things are sold without a store.
    const bool IsForTrials;
};

}
