#pragma once

#include "base/Ref.h"
#include "base/String.h"
#include "core/settings/LoginServers.h"

namespace vantrel {

/// The URLs of the services that the login needs.
class LoginSettings : public Object {
public:
    LoginSettings(const String& authUrl, const String& bundleServiceUrl)
        : Name(authUrl), AuthUrl(authUrl), BundleServiceUrl(bundleServiceUrl), IsForTrials(false) {}
    /// Takes the name and the URLs of the selected login server.
    explicit LoginSettings(const LoginServers& servers)
        : Name(servers.Name()),
          AuthUrl(servers.AuthUrl()),
          BundleServiceUrl(servers.BundleServiceUrl()),
          IsForTrials(servers.IsLocal()) {}

    /// Identifies the login server, even if its URLs change. The device stores accounts, logs and other data separately
    /// for each server, under this name. Never send the data of one server to another, because the other server may be
    /// dishonest.
    const String Name;

    const String AuthUrl;
    const String BundleServiceUrl;
    /// True if the server is only for trying out the game. Purchases then work without a store.
    const bool IsForTrials;
};

}
