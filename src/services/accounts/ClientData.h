#pragma once

#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceUser;

/// An account in the format of older versions.
class AuthServerUserCredentials : public Object {
    VANTREL_OBJECT(AuthServerUserCredentials)
    std::optional<int64_t> SocialId;
    String Email;
    String Password;
    String AuthSecurityKey;
    std::optional<int32_t> ClusterId;

    /// Returns a text for the log, without passwords and keys.
    String ToString() const override;
};

/// Identifies this installation of the game and lists the accounts that were used on it. Each login sends this data to
/// the authentication service.
class ClientData : public Object {
    VANTREL_OBJECT(ClientData)
    /// Only used to convert the accounts that older versions have stored.
    List<Ref<AuthServerUserCredentials>> Accounts;
    /// Sorted by time, the newest first.
    List<Ref<DeviceUser>> LastSuccessfulLogins = List<Ref<DeviceUser>>::New();
    String ClientGuid;
};

}
