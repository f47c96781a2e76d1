/*
 * Builds the report that tells the game server about the device and the source of the
 * installation. The caller provides the URL parameters and the advertising id, and the settings
 * provide the device data and the referrer.
 */
#include "session/login/TrackUserSignInCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "session/login/ClientInfo.h"

namespace vantrel {

VANTREL_TYPE(TrackUserSignInInput, Object,
    FIELD(UrlParams, "l"),
    FIELD(DeviceType, "d"),
    FIELD(LoginType, "o"),
    FIELD(ClientInfo, "c"),
    FIELD(Referrer, "r"))

static Ref<TrackUserSignInInput> MakeInput(const String& urlParams, const String& advertisingId) {
    auto input = New<TrackUserSignInInput>();
    input->UrlParams = urlParams;
    input->ClientInfo = New<ClientInfo>(AppModel::Settings().Device(), advertisingId);
    input->Referrer = AppModel::Settings().InstallReferredUrl;
    return input;
}

// The settings are read here, during construction, so later changes to the referrer don't reach
// the report.
TrackUserSignInCmd::TrackUserSignInCmd(const String& urlParams, const String& advertisingId)
    : GameCmd("TrackUserSignIn", MakeInput(urlParams, advertisingId)) {}

}
