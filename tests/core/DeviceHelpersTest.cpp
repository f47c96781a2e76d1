/*
 * Checks two helpers: one calls static methods of device classes by name, the other hands out
 * fields that last for a session and sets them back together.
 */
#include "base/Exception.h"
#include "core/SessionManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(AndroidCallsHelper, CallsClassesByName) {
    const auto device = New<Device>();
    // Makes this device the current one for the scope. The helper gets just a class name and has
    // to find the device by itself.
    const Using usingDevice(device);
    String called;
    // Reads the first argument without a check, so a call that reaches it needs one. The calls
    // without arguments below throw earlier.
    const auto answer = [&](const String& method, std::span<const Value> arguments) {
        called = method + ":" + arguments[0].ToString();
        return Value::Of(true);
    };
    device->SetClass("com.orvandi.Plugin", New<DeviceObject>(answer));
    device->SetClass("android.app.Activity", New<DeviceObject>(answer));

    EXPECT_TRUE(AndroidCallsHelper("com.orvandi.Plugin").CallStaticMethod("Ask", {Value::Of(7)}).To<bool>());
    EXPECT_EQ(called, "Ask:7");
    EXPECT_THROW(AndroidCallsHelper("com.orvandi.Other").CallStaticMethod("Ask"), DeviceException);
    // Without a class name the call is refused, although the device has classes.
    EXPECT_THROW(AndroidCallsHelper().CallStaticMethod("Ask"), InvalidOperationException);
}

TEST(SessionManager, SetsAllFieldsBack) {
    const auto number = SessionManager::TakeSessionField<int>();
    const auto text = SessionManager::TakeSessionField<String>();
    number->Set(5);
    text->Set("text");
    EXPECT_EQ(number->Value(), 5);
    // The handles stay valid after the reset and show the defaults of their types.
    SessionManager::Reset();
    EXPECT_EQ(number->Value(), 0);
    EXPECT_TRUE(text->Value().IsNull());
}

}
}
