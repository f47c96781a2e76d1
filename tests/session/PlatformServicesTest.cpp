/*
 * Starts the platform services with one device class that throws and checks that the others still
 * deliver what the device sends. The push token and the install referrer arrive as messages to
 * named receivers and end up in the settings.
 */
#include "session/PlatformServices.h"

#include "core/AppModel.h"
#include "core/Locator.h"
#include "platform/DeviceFixture.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {
namespace {

class PlatformServicesTest : public DeviceFixture {
protected:
    PlatformServicesTest() { Locator::Initialize(); }
    ~PlatformServicesTest() override {
        AppModel::Reset();
        Locator::Reset();
    }
};

TEST_F(PlatformServicesTest, OneThatFailsLeavesTheOthersRunning) {
    // This class throws on whatever method is called, so the start of the crash reports has to
    // fail. Exactly one error may be logged.
    device->SetClass("com.orvandi.crashlytics.CrashlyticsHelper",
                     New<DeviceObject>([](const String&, std::span<const Value>) -> Value {
                         throw DeviceException("out of order");
                     }));
    AddClass("com.orvandi.notifications.push.PushNotificationsApi");
    AddClass("com.orvandi.deviceinfo.DeviceInfo");
    const auto before = New<DeviceData>();
    AppModel::Settings().SetDevice(before);
    StartPlatformServices();
    EXPECT_EQ(errors, std::vector<std::string>{"Failed to start the crash reports"});

    Answer("NotificationsPluginReceiver", "OnTokenReceivedCallback", "token");
    EXPECT_EQ(AppModel::Settings().Device()->PushNotificationsToken, "token");
    // The token goes into a new DeviceData. The object that was set before stays as it was, so
    // code that still holds it sees no change.
    EXPECT_TRUE(before->PushNotificationsToken.IsNull());
    Answer("DeviceNotificationsReceiver", "OnInstallInfoReceived", "utm_source=mail");
    EXPECT_EQ(AppModel::Settings().InstallReferredUrl, "utm_source=mail");
}

}
}
