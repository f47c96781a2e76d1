#include "session/PlatformServices.h"

#include "base/Clone.h"
#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "core/Guarded.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "model/analytics/AnalyticsManager.h"
#include "platform/analytics/AdjustManager.h"
#include "platform/analytics/FirebaseManager.h"
#include "platform/analytics/GoogleAnalytics.h"
#include "platform/crashes/CrashlyticsManager.h"
#include "platform/dialogs/NativeDialogsManager.h"
#include "platform/notifications/PushNotifications.h"
#include "services/accounts/AuthManager.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"
#include "session/login/AuthCommands.h"
#include "session/login/TrackUserSignInCmd.h"

namespace vantrel {

namespace {

constinit Logger Log("PlatformServices");

/// Stores the device's new token for push notifications, and sends it to the authentication service. If the player
/// isn't logged in, the next login sends the token.
void OnPushToken(const String& token) {
    auto& settings = AppModel::Settings();
    // Replace the data by a copy, because running commands still use the old one.
    if (const auto device = Clone(settings.Device())) {
        device->PushNotificationsToken = token;
        settings.SetDevice(device);
    }
    if (AppModel::Auth().IsAuthenticated()) New<SetDeviceTokenAuthCmd>(token)->Execute();
}

void StartPushNotifications() {
    const auto push = AppModelOf<IPushNotificationManager>::Impl();
    push->OnTokenReceived(OnPushToken);
    push->OnNotificationLoaded([] { AppModel::Analytics().TrackNotificationAtMomemt(); });
    push->Initialize();
}

/// Loads the data about the device. Some values arrive later: the advertising id is sent to the game server, and the
/// source of the installation is kept for the sign-in.
void StartDeviceInfo() {
    DeviceManager::DataProvider()->Initialize(
        [](const String& urlParams, const String& advertisingId) {
            New<TrackUserSignInCmd>(urlParams, advertisingId)->Execute();
        },
        [](const String& referrer) { AppModel::Settings().InstallReferredUrl = referrer; });
}

}

/// Starts the services of the device. If one of them fails, the others still start.
void StartPlatformServices() {
    Guarded(Log, "Failed to ask for the device's messages", [] {
        const AndroidCallsHelper bridge("com.orvandi.JavaHandler.EngineBridge");
        if (bridge.Exists()) bridge.CallStaticMethod("registerMessageHandler");
    });
    Guarded(Log, "Failed to start the device's dialogs",
            [] { AppModelOf<NativeDialogsManager>::Impl()->Initialize(); });
    Guarded(Log, "Failed to start the crash reports", [] { AppModelOf<ICrashlyticsManager>::Impl()->Init(); });
    Guarded(Log, "Failed to start the device's information", StartDeviceInfo);
    Guarded(Log, "Failed to start the attribution", [] { AppModelOf<IAdjustManager>::Impl()->Initialize(); });
    Guarded(Log, "Failed to start the analytics", [] { AppModelOf<GoogleAnalyticsWraper>::Impl()->Init(); });
    Guarded(Log, "Failed to start the predictions", [] { AppModelOf<IFirebaseManager>::Impl()->Init(); });
    Guarded(Log, "Failed to start the push notifications", StartPushNotifications);
    DeviceReceivers::Start();  // from now on, the device's messages reach the services above
}

}
