/*
 * Checks how messages from the device reach components by the names of a node and a method, and
 * how the helper creates the nodes that receive them. A message may come before its receiver
 * exists and is then delivered during later frames. The helper reuses what it finds and logs it,
 * so the tests read both the returned links and the fixture's errors.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/device/PluginsHelper.h"
#include "system/Device.h"

namespace vantrel {
namespace {

class PushReceiver : public Component {
    VANTREL_OBJECT(PushReceiver)
    String Heard;
    void OnPush(const String& text) { Heard = text; }
};
// The method is registered by name, which lets the text "OnPush" in a message find it.
VANTREL_TYPE(PushReceiver, Component, METHOD(OnPush))

class PluginsHelperTest : public EngineFixture {};

TEST_F(PluginsHelperTest, ItsReceiversTakeTheDevicesMessagesInAnyScene) {
    const auto device = New<Device>();
    const Using<Device> usingDevice(device);
    device->SendMessage("PushReceiver", "OnPush", "early");
    const auto receiver = PluginsHelper::CreateNodeWithComponent<PushReceiver>();
    Frame();
    Frame();
    EXPECT_EQ(receiver->Heard, "early");
    EXPECT_TRUE(errors.empty());
    device->SendMessage("PushReceiver", "OnTap", "");
    Frame();
    EXPECT_EQ(errors, std::vector<std::string>{"Nobody takes the device's message OnTap to PushReceiver"});
}

TEST_F(PluginsHelperTest, WhatIsThereAlreadyIsUsedAndReported) {
    const auto first = PluginsHelper::CreateNodeWithComponent<PushReceiver>();
    EXPECT_TRUE(errors.empty());
    // The second call returns the first component and logs two errors, one for the node and one
    // for the component.
    EXPECT_EQ(PluginsHelper::CreateNodeWithComponent<PushReceiver>(), first);
    EXPECT_EQ(errors, (std::vector<std::string>{
        "Receiver PushReceiver already created! You must remove receiver from scene",
        "Component PushReceiver already created on game object PushReceiver"}));
    // An absent node gives an empty link, while an empty name throws.
    EXPECT_FALSE(PluginsHelper::AddComponentOrUseExists<PushReceiver>(nullptr));
    EXPECT_THROW(PluginsHelper::CreateOrGetNode("", false), ArgumentNullException);
}

}
}
