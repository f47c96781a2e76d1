#pragma once

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class ExplicitLoginData;

VANTREL_ENUM(AuthOption, int32_t, Default = 0, ClearLogin = 1, InteractionRequired = 2, ForceLogin = 3, Support = 4)

/// How a login is to run.
class LoginParams : public Object {
public:
    AuthOption Option = AuthOption::Default;
    /// The account to use; absent for the device's own.
    Ref<ExplicitLoginData> ExplicitLogin;

    static Ref<LoginParams> With(AuthOption option) {
        auto params = New<LoginParams>();
        params->Option = option;
        return params;
    }
    static Ref<LoginParams> Default() { return With(AuthOption::Default); }
};

}
