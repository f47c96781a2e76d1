#include "session/PlatformServices.h"

#include "base/Clone.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/Locator.h"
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
    // Commands that are being sent refer to the current object with the device's data. So don't change this object, but
    // replace it by a changed copy.
    if (const auto device = Clone(settings.Device())) {
        device->PushNotificationsToken = token;
        settings.SetDevice(device);
    }
    if (AppModel::Auth().IsAuthenticated()) New<SetDeviceTokenAuthCmd>(token)->Execute();
}

void StartPushNotifications() {
    const auto push = Service<IPushNotificationManager>();
    push->OnTokenReceived(OnPushToken);
    push->OnNotificationLoaded([] { AppModel::Analytics().TrackNotificationAtMoment(); });
    push->Initialize();
}

/// Starts to load the data about the device. The device sends two values later, so they need callbacks. The first
/// callback gets the advertising id, as a URL parameter and alone, and reports it to the game server. The second one
/// stores the source from which the player has installed the game, because the next sign-in sends this source.
void StartDeviceInfo() {
    DeviceManager::DataProvider()->Initialize(
        [](const String& urlParams, const String& advertisingId) {
            New<TrackUserSignInCmd>(urlParams, advertisingId)->Execute();
        },
        [](const String& referrer) { AppModel::Settings().InstallReferredUrl = referrer; });
}

}

void StartPlatformServices() {
    // Some services of the device send their results later, as messages. Ask the device to pass them to the game.
    Guarded(Log, "Failed to ask for the device's messages", [] {
        const AndroidCallsHelper bridge("com.orvandi.JavaHandler.EngineBridge");
        if (bridge.Exists()) bridge.CallStaticMethod("registerMessageHandler");
    });
    Guarded(Log, "Failed to start the device's dialogs", [] { Service<NativeDialogsManager>()->Initialize(); });
    Guarded(Log, "Failed to start the crash reports", [] { Service<ICrashlyticsManager>()->Init(); });
    Guarded(Log, "Failed to start the device's information", StartDeviceInfo);
    Guarded(Log, "Failed to start the attribution", [] { Service<IAdjustManager>()->Initialize(); });
    Guarded(Log, "Failed to start the analytics", [] { Service<GoogleAnalyticsWrapper>()->Init(); });
    Guarded(Log, "Failed to start the predictions", [] { Service<IFirebaseManager>()->Init(); });
    Guarded(Log, "Failed to start the push notifications", StartPushNotifications);
    DeviceReceivers::Start();  // delivers the messages to the services above
}

}
