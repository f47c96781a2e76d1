/*
 * Sends store messages through a simulated device and checks which error dialog the player gets. A
 * message travels from the device to the receiver registered as "ios", on to the payments
 * processor, and comes back as a global error event whose buttons the test records.
 */
#include "extras/platforms/IosPaymentsReceiver.h"

#include "core/EventSubscriber.h"
#include "core/device/DeviceReceivers.h"
#include "model/payments/PaymentsManager.h"
#include "services/game/BaseGameCmd.h"
#include "support/GameServerFixture.h"
#include "system/Device.h"

namespace vantrel {
namespace {

using IosPaymentsReceiverTest = GameServerFixture;

TEST_F(IosPaymentsReceiverTest, ThePlayerHearsWhatTheStoreRefused) {
    using enum ErrorDialogResult;
    const auto device = New<Device>();
    const Using<Device> usingDevice(device);
    SignIn();
    ErrorDialogResult buttons{};
    EventSubscriber popups;
    popups.SubscribeSync<GlobalEventGameCmdError>("test", [&](const auto& error) { buttons = error.Buttons; });
    DeviceReceivers::Start();
    const auto receiver = New<IosPaymentsReceiver>();
    receiver->Processor = Ref<IPaymentEventsProcessor>(&AppModel::Payments());
    DeviceReceivers::Add("ios", receiver);
    const struct {
        const char *method, *payload;
        ErrorDialogResult buttons;
    } cases[] = {
        {"OnPurchaseFailed", R"({"i":3})", {}},
        {"OnUserCancelPurchase", "", {}},
        {"OnPurchaseFailed", R"({"i":2})", Relogin | No},
        {"OnPurchaseFailed", R"({"i":9,"c":5,"m":"x"})", Support | Continue},
        {"OnPurchaseSuccess", "torn", Support | Continue},
        {"OnPurchaseSuccess", "", {}},
    };
    for (const auto& each : cases) {
        // Cleared each time, so that a dialog from the previous case can't pass for this one.
        buttons = {};
        device->SendMessage("ios", each.method, each.payload);
        Frame();
        EXPECT_EQ(buttons, each.buttons) << each.method << ' ' << each.payload;
    }
    // Receivers are registered globally and would outlive the test.
    DeviceReceivers::Reset();
}

}
}
