#include "view/shell/DevelopmentTools.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/TimeCore.h"
#include "core/settings/BuildSettings.h"
#include "engine/input/Input.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "net/HttpsHandler.h"
#include "services/settings/SettingsManager.h"
#include "view/resources/BundleManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(BackgroundFpsCounter, Component, FIELD(Frequency))
VANTREL_TYPE(DevelopmentWarningMessageControl, Component)
VANTREL_TYPE(AssetBundleStateView, DevelopmentWarningMessageControl)
VANTREL_TYPE(ServerCertificateCheckerControl, DevelopmentWarningMessageControl)
VANTREL_TYPE(DevelopmentPopupOpener, Component, FIELD(TouchCount))

/// Counts the frames of a measurement. After `Frequency` seconds, stores the number of frames per second and begins the
/// next measurement. The first measurement takes longer: it continues until the login has loaded the player's state.
void BackgroundFpsCounter::EachFrame() {
    _seconds += TimeCore::UnscaledDeltaTime();
    ++_frames;
    if (_seconds < Frequency || !AppModel::IsActive()) return;
    AppModel::Settings().SetAverageFps(static_cast<int32_t>(static_cast<float>(_frames) / _seconds));
    _seconds = 0;
    _frames = 0;
}

void DevelopmentWarningMessageControl::EachFrame() {
    if (const auto text = Node()->Get<Text>()) text->SetText(GetWarningString());
}

String AssetBundleStateView::GetWarningString() {
    const auto bundles = BundleManager::Current();
    const auto name = bundles ? bundles->CurrentLoadingBundle() : String();
    if (String::IsNullOrEmpty(name)) return "No bundles loading";
    return Format("Loading: {0},\nprogress = {1}", name, bundles->CurrentProgress());
}

String ServerCertificateCheckerControl::GetWarningString() {
    if (_cached.IsNull()) _cached = HttpsHandler::GetExpiringCertificates();
    return _cached.IsNull() ? "" : _cached;
}

void DevelopmentPopupOpener::EachFrame() {
    const bool isTouched = Input::TouchCount() == TouchCount;
    // The fingers touch the screen for many frames, but the popup must open only once.
    if (isTouched && !_wasTouched && BuildSettingsConfig::HasDeveloperTools())
        AppViewModel::Popups()->Open(PopupType::DevelopmentPopup);
    _wasTouched = isTouched;
}

}
