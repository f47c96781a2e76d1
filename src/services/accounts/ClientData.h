#pragma once

#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class DeviceUser;

/// An account as older versions stored it.
class AuthServerUserCredentials : public Object {
    VANTREL_OBJECT(AuthServerUserCredentials)
    std::optional<int64_t> SocialId;
    String Email;
    String Password;
    String AuthSecurityKey;
    std::optional<int32_t> ClusterId;

    /// Without the secrets.
    String ToString() const override;
};

/// What the authentication service wants to know of this installation.
class ClientData : public Object {
    VANTREL_OBJECT(ClientData)
    /// Read only to bring them over.
    List<Ref<AuthServerUserCredentials>> Accounts;
    /// Newest first.
    List<Ref<DeviceUser>> LastSuccessfulLogins = List<Ref<DeviceUser>>::New();
    String ClientGuid;
};

}
