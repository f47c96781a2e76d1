#pragma once

#include "base/Ref.h"
#include "base/String.h"
#include "core/settings/LoginServers.h"

namespace vantrel {

/// Addresses of the services that a login needs.
class LoginSettings : public Object {
public:
    LoginSettings(String authUrl, String bundleServiceUrl, bool isForTrials = false)
        : AuthUrl(std::move(authUrl)), BundleServiceUrl(std::move(bundleServiceUrl)), IsForTrials(isForTrials) {}
    /// Of the selected one.
    explicit LoginSettings(const LoginServers& servers)
        : LoginSettings(servers.AuthUrl(), servers.BundleServiceUrl(), servers.IsLocal()) {}

    const String AuthUrl;
    const String BundleServiceUrl;
    /// The game is only tried out there: things are sold without a store.
    const bool IsForTrials;
};

}
