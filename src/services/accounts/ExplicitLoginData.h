#pragma once

#include <optional>

#include "base/Object.h"
#include "services/accounts/DeviceAuthState.h"

namespace vantrel {

/// The account that the player chose to log in with.
class ExplicitLoginData : public Object {
    VANTREL_OBJECT(ExplicitLoginData)
    bool NewGuest = false;
    std::optional<int32_t> ClusterId;
    Ref<vantrel::FacebookCredentials> FacebookCredentials;
    Ref<GlobalAuthCredentials> GlobalCredentials;
    Ref<vantrel::ViberCredentials> ViberCredentials;
    Ref<GlobalAuthPortalCredentials> GlobalCredentialsPortal;
    Ref<vantrel::AppleCredentials> AppleCredentials;

    /// The e-mail is known and the password has to be entered.
    bool IsGlobalWithoutPassword() const noexcept {
        return GlobalCredentials && !GlobalCredentials->Email.IsNull() && GlobalCredentials->Password.IsNull();
    }
};

}
