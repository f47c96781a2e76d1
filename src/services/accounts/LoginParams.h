#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class AppleCredentials;
class ExplicitLoginData;
class FacebookCredentials;
class ViberCredentials;

VANTREL_ENUM(AuthOption, int32_t, Default = 0, ClearLogin = 1, InteractionRequired = 2, ForceLogin = 3, Support = 4)

/// Options for a login.
class LoginParams : public Object {
public:
    LoginParams() noexcept;
    ~LoginParams() override;

    AuthOption Option = AuthOption::Default;
    /// The account to use. If null, the device's current account is used.
    Ref<ExplicitLoginData> ExplicitLogin;

    using ClusterId = std::optional<int32_t>;

    static Ref<LoginParams> With(AuthOption option);
    static Ref<LoginParams> Default() { return With(AuthOption::Default); }
    /// `password` is a hash from `HashPassword`. It is null if the player must enter the password.
    static Ref<LoginParams> Global(AuthOption option, const String& email, const String& password,
                                   ClusterId clusterId = {});
    static Ref<LoginParams> Global(const String& email, const String& password, ClusterId clusterId = {}) {
        return Global(AuthOption::Default, email, password, clusterId);
    }
    static Ref<LoginParams> Portal(AuthOption option, const String& token, int64_t portalAppId,
                                   ClusterId clusterId = {});
    // `credentials` is null if nobody is logged in to the social network.
    static Ref<LoginParams> Facebook(AuthOption option, const Ref<FacebookCredentials>& credentials,
                                     ClusterId clusterId = {});
    static Ref<LoginParams> Viber(AuthOption option, const Ref<ViberCredentials>& credentials,
                                  ClusterId clusterId = {});
    static Ref<LoginParams> AppleId(AuthOption option, const Ref<AppleCredentials>& credentials,
                                    ClusterId clusterId = {});
    static Ref<LoginParams> Cluster(int32_t clusterId, AuthOption option = AuthOption::Default);
    static Ref<LoginParams> NewGame(int32_t clusterId, AuthOption option = AuthOption::Default);

    /// Returns the hash of a password. Store and send only this hash, never the password itself.
    static String HashPassword(std::string_view password);
};

}
