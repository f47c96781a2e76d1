/*
 * Plays a whole conversation between a text field and the device's keyboard. A tap makes the field
 * open the input, Answer then speaks for the device, and three subscriptions record what the field
 * passes on. One field goes through a confirmed, a cancelled and a late answer, so the counters
 * add up from part to part.
 */
#include "view/input/AndroidKeyboardInput.h"

#include "engine/ScreenFixture.h"
#include "platform/DeviceFixture.h"

namespace vantrel {
namespace {

class AndroidKeyboardInputTest : public ScreenFixture, public ScriptedDevice {
protected:
    void Answer(const char* method, const char* payload) {
        device->SendMessage("AndroidInputListener", method, payload);
        // The frame belongs to the message: callers check the field right after Answer returns.
        Frame();
    }
};

TEST_F(AndroidKeyboardInputTest, ATouchedFieldIsTypedIntoThroughTheDevice) {
    constexpr char ClassName[] = "com.orvandi.androidnativekeyboard.AndroidNativeKeyboardHelper";
    AddClass(ClassName);
    answers.Set("InitInstance", Value::OfObject(device->GetClass(ClassName)));
    const auto label = AddWidget<Text>("Field", {0, 0, 100, 50});
    label->SetText("old");
    const auto field = label->Node()->Add<UUIAndroidKeyboardInput>();
    std::vector<int32_t> heights;
    int32_t changes = 0, clicks = 0;
    field->OnKeyboardSizeChanged.Subscribe([&](int32_t height) { heights.push_back(height); });
    field->OnChange.Subscribe([&] { ++changes; });
    field->OnButtonClick.Subscribe([&](AndroidInputButton) { ++clicks; });

    Tap({50, 25});
    EXPECT_EQ(calls.back(), "Open old 1 2");
    Answer("OnSizeChange", "200");
    Answer("AndroidInputSendOk", "new");
    EXPECT_EQ(label->GetText(), "new");
    EXPECT_FALSE(field->IsShow());

    // The height of the keyboard is known now. Other messages of the device must not change the field.
    Tap({50, 25});
    Answer("OnSizeChange", "250");
    Answer("AndroidInputSendCancel", "new");
    EXPECT_EQ(heights, (std::vector<int32_t>{100, 100, 100, 100}));
    // Only the confirmed answer changed the text. The cancelled one counts as a click, which makes
    // two clicks but one change.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(clicks, 2);

    // The screen was closed before the answer came.
    Tap({50, 25});
    field->Node()->Destroy();
    Frame();
    Answer("AndroidInputSendOk", "late");
    // The answer to a destroyed field is neither counted as a click nor reported as an error.
    EXPECT_EQ(clicks, 2);
    EXPECT_TRUE(errors.empty());
}

}
}
