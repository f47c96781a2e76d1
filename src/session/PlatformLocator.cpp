/*
 * Registers the services that connect the game to the device and to libraries such as Firebase.
 * `StartPlatformServices` gets many of them through `Service` and starts them, so they must be
 * registered before it runs.
 */
#include "core/Locator.h"
#include "model/notifications/LocalNotificationManager.h"
#include "platform/achievements/AchievementsPlugin.h"
#include "platform/analytics/AdjustManager.h"
#include "platform/analytics/FirebaseManager.h"
#include "platform/analytics/GoogleAnalytics.h"
#include "platform/crashes/CrashlyticsManager.h"
#include "platform/dialogs/NativeDialogsManager.h"
#include "platform/notifications/PushNotifications.h"
#include "platform/social/FacebookPluginWrapper.h"
#include "session/messenger/ViberPlugin.h"

namespace vantrel {

// Entries with two types are requested by the interface, the others by their own class. A request
// for `IAdjustManager` gets `StubAdjustManager`.
VANTREL_LOCATOR(AppModel, App, 25) {
    locator.Register<ICrashlyticsManager, CrashlyticsManager>()
        .Register<ILocalNotificationManager, LocalNotificationManager>()
        .Register<IPushNotificationManager, PushNotificationManager>()
        .Register<IPushNotificationTracker, PushNotificationTracker>()
        .Register<IAdjustManager, StubAdjustManager>()
        .Register<IAchievementsWrapper, AchievementPluginWrapper>()
        .Register<GoogleAnalyticsWrapper>()
        .Register<NativeDialogsManager>()
        .Register<ViberPlugin>()
        .Register<FacebookPluginWrapper>()
        .Register<IFirebaseManager, FirebaseManager>();
}

}
