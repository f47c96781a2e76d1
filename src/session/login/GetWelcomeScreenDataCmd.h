#pragma once

#include "session/login/AuthCmd.h"

namespace vantrel {

/// What the intro screen tells before the login.
class IntroScreenData : public Object {
    VANTREL_OBJECT(IntroScreenData)
    int64_t UsersCount = 0;
    int32_t GiftType = 0;
    int32_t GiftCount = 0;
};

class GetWelcomeScreenDataInput : public Object {
    VANTREL_OBJECT(GetWelcomeScreenDataInput)
    int32_t AppId = 0;
    String Locale;
    int32_t UniqueKey = 0;
    int32_t TestingWelcomeGroup = 0;
};
/// The answer goes into the settings.
class GetWelcomeScreenDataCmd : public AuthCmd<GetWelcomeScreenDataCmd, GetWelcomeScreenDataInput, IntroScreenData> {
public:
    GetWelcomeScreenDataCmd();

protected:
    void OnOk(const Ref<IntroScreenData>& data) override;
};

}
