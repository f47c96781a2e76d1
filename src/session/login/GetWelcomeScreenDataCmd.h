#pragma once

#include "session/login/AuthCmd.h"

namespace vantrel {

/// The data that the intro screen shows before the login.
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
/// Loads the data for the intro screen and stores it in the settings.
class GetWelcomeScreenDataCmd : public AuthCmd<GetWelcomeScreenDataCmd, GetWelcomeScreenDataInput, IntroScreenData> {
public:
    GetWelcomeScreenDataCmd();

protected:
    void OnOk(const Ref<IntroScreenData>& data) override;
};

}
