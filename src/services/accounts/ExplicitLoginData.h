#pragma once

#include <optional>

#include "base/Object.h"
#include "services/accounts/DeviceAuthState.h"

namespace vantrel {

/// The account with which the player wants to log in.
class ExplicitLoginData : public Object {
    VANTREL_OBJECT(ExplicitLoginData)
    bool NewGuest = false;
    std::optional<int32_t> ClusterId;
    Ref<vantrel::FacebookCredentials> FacebookCredentials;
    Ref<GlobalAuthCredentials> GlobalCredentials;
    Ref<vantrel::ViberCredentials> ViberCredentials;
    Ref<GlobalAuthPortalCredentials> GlobalCredentialsPortal;
    Ref<vantrel::AppleCredentials> AppleCredentials;

    /// Returns true if the e-mail address is known but the player must enter the password.
    bool IsGlobalWithoutPassword() const noexcept {
        return GlobalCredentials && !GlobalCredentials->Email.IsNull() && GlobalCredentials->Password.IsNull();
    }
};

}
