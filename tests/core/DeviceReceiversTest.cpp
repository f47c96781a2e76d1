/*
 * Checks how messages from the device find an object and its method by name. Messages are queued
 * and run on the main thread, so nothing is heard until Start was called and a frame has run.
 */
#include "core/device/DeviceReceivers.h"

#include "base/Register.h"
#include "core/CoreFixture.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {
namespace {

class PushTaker : public Object {
    VANTREL_OBJECT(PushTaker)
    String heard;
    void OnPush(const String& text) { heard = text; }
    void OnClosed() { heard = "closed"; }
};
// Only the registered methods can be called by a message; the field isn't among them.
VANTREL_TYPE(PushTaker, Object, METHOD(OnPush), METHOD(OnClosed))

class DeviceReceiversTest : public CoreFixture {
protected:
    // The receivers are shared by all tests, so this one must not leave its taker behind.
    ~DeviceReceiversTest() override { DeviceReceivers::Reset(); }
};

TEST_F(DeviceReceiversTest, TakeMessagesByNameOnTheMainThread) {
    const auto device = New<Device>();
    const Using<Device> usingDevice(device);
    const auto taker = New<PushTaker>();
    DeviceReceivers::Add("Push", taker);
    // A message sent before Start isn't lost but waits for the first frame after it.
    device->SendMessage("Push", "OnPush", "early");
    DeviceReceivers::Start();
    EXPECT_TRUE(taker->heard.IsNull());
    Frame();
    EXPECT_EQ(taker->heard, "early");
    device->SendMessage("Push", "OnClosed", "");
    // The receiver exists but has no such method, so the message is dropped with an error in the
    // log.
    device->SendMessage("Push", "heard", "no method");
    Frame();
    EXPECT_EQ(taker->heard, "closed");
    EXPECT_EQ(errors, std::vector<std::string>{"Nobody takes the device's message heard to Push"});
}

}
}
