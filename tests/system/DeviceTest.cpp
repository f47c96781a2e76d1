/*
 * Checks how `Device` passes calls to classes that a test registers by name, and how it delivers
 * messages. A registered class is a `DeviceObject` with one function that gets the method's name
 * and the arguments.
 */
#include "system/Device.h"

namespace vantrel {
namespace {

TEST(Device, CallsClassesAndObjectsByName) {
    const auto device = New<Device>();
    // Nothing is registered under this name yet, so the call throws.
    EXPECT_THROW(device->Call("com.orvandi.Keyboard", "InitInstance"), DeviceException);
    device->SetClass("com.orvandi.Keyboard", New<DeviceObject>([](const String& method, std::span<const Value> args) {
                         if (method == "Sum") return Value::Of(args[0].To<int32_t>() + args[1].To<int32_t>());
                         // An empty `Value` stands for no result and reads as a null string below.
                         if (method == "Text") return Value();
                         // `device->New` arrives here as a call of "new" and gets the object that
                         // this function returns.
                         if (method != "new") throw DeviceException("No method " + method);
                         return Value::Of(New<DeviceObject>([](const String& name, std::span<const Value>) {
                             return Value::Of("object " + name);
                         }));
                     }));
    EXPECT_EQ(device->Call("com.orvandi.Keyboard", "Sum", {Value::Of(2), Value::Of(3)}).To<int32_t>(), 5);
    EXPECT_TRUE(device->Call("com.orvandi.Keyboard", "Text").To<String>().IsNull());
    EXPECT_THROW(device->Call("com.orvandi.Keyboard", "Other"), DeviceException);
    EXPECT_EQ(device->New("com.orvandi.Keyboard")->Call("Show").To<String>(), "object Show");
}

TEST(Device, KeepsMessagesUntilSomebodyTakesThem) {
    const auto device = New<Device>();
    // No handler is set yet. The message must wait and arrive before the second one.
    device->SendMessage("Viber", "OnReady", "1");
    std::string messages;
    device->SetMessageHandler([&](const String& receiver, const String& method, const String& payload) {
        messages += receiver + "." + method + "(" + payload + ") ";
    });
    device->SendMessage("Viber", "OnReady", "2");
    EXPECT_EQ(messages, "Viber.OnReady(1) Viber.OnReady(2) ");
}

}
}
