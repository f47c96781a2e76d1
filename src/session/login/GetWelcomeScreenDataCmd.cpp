/*
 * Requests the intro screen's numbers with a body that is built once in the constructor, and hands
 * the answer to the settings on success.
 */
#include "session/login/GetWelcomeScreenDataCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_TYPE(IntroScreenData, Object,
    FIELD(UsersCount, "u"),
    FIELD(GiftType, "g"),
    FIELD(GiftCount, "c"))

VANTREL_TYPE(GetWelcomeScreenDataInput, Object,
    FIELD(AppId, "g"),
    FIELD(Locale, "l"),
    FIELD(UniqueKey, "u"),
    FIELD(TestingWelcomeGroup, "t"))

static Ref<GetWelcomeScreenDataInput> MakeInput() {
    // Only the application id is filled in. Locale stays an empty or null string, and UniqueKey
    // and TestingWelcomeGroup stay 0.
    auto input = New<GetWelcomeScreenDataInput>();
    input->AppId = BuildSettingsConfig::ApplicationId();
    return input;
}

GetWelcomeScreenDataCmd::GetWelcomeScreenDataCmd() : AuthCmd("GetWelcomeScreenData", MakeInput()) {}

void GetWelcomeScreenDataCmd::OnOk(const Ref<IntroScreenData>& data) {
    AppModel::Settings().SetWelcomeScreenData(data);
}

}
