/*
 * Requests an advertisement and keeps its four parts for the screens. GetCrossPromoInfoCmd builds
 * the request from the feature settings and the device data. Its answer reaches SetInfo() on the
 * main thread, which stores the parts and then raises InfoReceived.
 */
#include "model/payments/CrossPromotionManager.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/settings/BuildSettings.h"
#include "model/settings/FeatureSettings.h"
#include "services/device/DeviceInfoProvider.h"

namespace vantrel {

VANTREL_MANAGER(CrossPromotion, CrossPromotionManager)

VANTREL_TYPE(CrossPromoInfo, Object,
    FIELD(ImageUri, "i"),
    FIELD(RedirectUri, "l"),
    FIELD(Text, "t"),
    FIELD(OpenEventLink, "o"))

void CrossPromotionManager::SetInfo(const String& imageUrl, const String& redirectUrl, const String& text,
                                    const String& openEventLink) {
    _imageUrl = imageUrl;
    _redirectUrl = redirectUrl;
    _text = text;
    _openEventLink = openEventLink;
    // Raised even if a part is empty, so listeners must still check IsActive().
    InfoReceived.Enqueue();
}

bool CrossPromotionManager::IsActive() const noexcept {
    for (const auto* each : {&_imageUrl, &_redirectUrl, &_text, &_openEventLink})
        if (String::IsNullOrEmpty(*each)) return false;
    return true;
}

static String Address() {
    const auto url = Features()->CrossPromoUrl;
    if (String::IsNullOrEmpty(url)) throw InvalidOperationException("CrossPromo Api Url must be set");
    // The result is a format pattern, so braces in the configured address are doubled to stay
    // literal: "x{y}" becomes "x{{y}}/ad/{0}/{1}/{2}".
    return url.Replace("{", "{{").Replace("}", "}}") + "/ad/{0}/{1}/{2}";
}

static List<String> Arguments() {
    constexpr int32_t PublisherNetworkId = 30;  // id of the publisher's own network for mobile devices
    // The order must match the placeholders {0}, {1} and {2} in Address().
    return {DeviceManager::DataProvider()->DeviceData()->AdvertiserIdentifier,
            ToString(BuildSettingsConfig::ApplicationId()), ToString(PublisherNetworkId)};
}

GetCrossPromoInfoCmd::GetCrossPromoInfoCmd() : PromoCmd(Address(), Arguments()) {}

void GetCrossPromoInfoCmd::OnOk(const Ref<CrossPromoInfo>& output) {
    if (!output) return;
    // The lambda copies the reference, so the answer still exists if the call is queued.
    MainThread::DispatchOrEnqueue("GetCrossPromoInfoCmd", [output] {
        AppModel::CrossPromotion().SetInfo(output->ImageUri, output->RedirectUri, output->Text, output->OpenEventLink);
    });
}

}
