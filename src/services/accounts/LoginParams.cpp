/*
 * Builds the options for a login. With() sets only the option and leaves ExplicitLogin null. The
 * other factories go through Explicit(), which adds an ExplicitLoginData with the world, and then
 * fill in at most one kind of credentials.
 */
#include "services/accounts/LoginParams.h"

#include "base/Register.h"
#include "services/accounts/ExplicitLoginData.h"
#include "system/Digest.h"

namespace vantrel {

// The five kinds of credentials have the same keys here as in DeviceUser, but "c" is the world
// here and the primary credentials there.
VANTREL_TYPE(ExplicitLoginData, Object,
    FIELD(NewGuest, "n"),
    FIELD(ClusterId, "c"),
    FIELD(FacebookCredentials, "f"),
    FIELD(GlobalCredentials, "g"),
    FIELD(ViberCredentials, "v"),
    FIELD(GlobalCredentialsPortal, "gp"),
    FIELD(AppleCredentials, "a"))

namespace {

// An empty clusterId stays empty, so the login names no world.
Ref<LoginParams> Explicit(AuthOption option, LoginParams::ClusterId clusterId) {
    auto params = LoginParams::With(option);
    params->ExplicitLogin = New<ExplicitLoginData>();
    params->ExplicitLogin->ClusterId = clusterId;
    return params;
}

}

// Defined here because the header only forward-declares ExplicitLoginData, and destroying the
// reference to it needs the complete type.
LoginParams::LoginParams() noexcept = default;
LoginParams::~LoginParams() = default;

Ref<LoginParams> LoginParams::With(AuthOption option) {
    auto params = New<LoginParams>();
    params->Option = option;
    return params;
}

// A null password is kept as null. Together with a known e-mail address it makes
// IsGlobalWithoutPassword() return true.
Ref<LoginParams> LoginParams::Global(AuthOption option, const String& email, const String& password,
                                     ClusterId clusterId) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->GlobalCredentials = New<GlobalAuthCredentials>();
    params->ExplicitLogin->GlobalCredentials->Email = email;
    params->ExplicitLogin->GlobalCredentials->Password = password;
    return params;
}

Ref<LoginParams> LoginParams::Portal(AuthOption option, const String& token, int64_t portalAppId,
                                     ClusterId clusterId) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->GlobalCredentialsPortal = New<GlobalAuthPortalCredentials>();
    params->ExplicitLogin->GlobalCredentialsPortal->PortalAppId = portalAppId;
    params->ExplicitLogin->GlobalCredentialsPortal->PortalToken = token;
    return params;
}

// If the credentials are null, the result has an ExplicitLogin without an account, just like the
// result of Cluster().
Ref<LoginParams> LoginParams::Facebook(AuthOption option, const Ref<FacebookCredentials>& credentials,
                                       ClusterId clusterId) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->FacebookCredentials = credentials;
    return params;
}

Ref<LoginParams> LoginParams::Viber(AuthOption option, const Ref<ViberCredentials>& credentials, ClusterId clusterId) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->ViberCredentials = credentials;
    return params;
}

Ref<LoginParams> LoginParams::AppleId(AuthOption option, const Ref<AppleCredentials>& credentials,
                                      ClusterId clusterId) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->AppleCredentials = credentials;
    return params;
}

Ref<LoginParams> LoginParams::Cluster(int32_t clusterId, AuthOption option) { return Explicit(option, clusterId); }

Ref<LoginParams> LoginParams::NewGame(int32_t clusterId, AuthOption option) {
    auto params = Explicit(option, clusterId);
    params->ExplicitLogin->NewGuest = true;
    return params;
}

String LoginParams::HashPassword(std::string_view password) {
    // SHA-512 is applied to the 32 hex characters of the MD5 digest, not to its 16 raw bytes. Any
    // change to these steps gives different hashes, so those already stored no longer match.
    return DigestHex(DigestKind::Sha512, DigestHex(DigestKind::Md5, password));
}

}
