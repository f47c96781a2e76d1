#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Addresses of the services that a login needs.
class LoginSettings : public Object {
public:
    LoginSettings(String authUrl, String bundleServiceUrl)
        : AuthUrl(std::move(authUrl)), BundleServiceUrl(std::move(bundleServiceUrl)) {}

    const String AuthUrl;
    const String BundleServiceUrl;
};

}
