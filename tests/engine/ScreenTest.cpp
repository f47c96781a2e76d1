/*
 * Plays through a small mailbox screen as a user would: with touches, with keys and in a real
 * window. The screen is built from two templates, and its buttons and its search field call
 * methods of a Mailbox component, which writes down what it hears. A test loads and clones the
 * template, plays a frame so that the layout is done, sends input at known pixels and then
 * compares the log or the picture. Pixel positions in the tests follow from the numbers in the
 * templates, so both must be changed together.
 */
#include "engine/ScreenFixture.h"

#include "base/Register.h"
#include "engine/TextFolder.h"
#include "engine/application/DisplayServer.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/input/Pointers.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/InputField.h"

namespace vantrel {
namespace {

/// Scrolls by moving the camera of its canvas.
class CameraDrag : public Implements<Component, IHandlesDrag> {
    VANTREL_OBJECT(CameraDrag)
    void OnDrag(PointerEvent& event) override {
        // The camera through which the press was made, so this works for whichever canvas the
        // component is on.
        auto& camera = *event.pressCamera->Node()->Transform();
        // The camera moves against the finger, so the content follows it. Pixels can be used as
        // units here because the list camera shows 200 units on 200 pixels. Sideways movement is
        // ignored.
        camera.SetLocalPosition(camera.LocalPosition() - Vector3{0, event.delta.y});
    }
};
VANTREL_TYPE(CameraDrag, Component)

class Mailbox : public Component {
    VANTREL_OBJECT(Mailbox)
    std::string heard;
    // The methods only write down their calls, in order and with their arguments, so one string
    // shows which buttons worked and how often.
    void Open(int32_t mail) { heard += "open " + std::to_string(mail) + "; "; }
    void Close() { heard += "close; "; }
    void Find(const String& text) { heard += "find " + std::string(text.View()) + "; "; }
};
// Templates find methods by name, so those used in "/:Mailbox.Open" and the like must be
// registered here.
VANTREL_TYPE(Mailbox, Component, METHOD(Open), METHOD(Close), METHOD(Find))

constexpr const char* Row = R"(
RectTransform: {SizeDelta: [300, 50]}
LayoutElement: {PreferredHeight: 50}
Image: {Color: "#203040"}
Button:
children:
  - name: Title
    RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [-20, 0]}
    Text: {Text: Étoile, FontSize: 20, Anchor: MiddleLeft, IsRaycastTarget: false}
)";

// Two canvases in the world, each with its own camera. The list camera fills the lower two thirds,
// 200 of 300 pixels, and shows heights from -200 to 0, so the list begins at its upper edge. The
// header lies at height 1000, out of sight of the list camera. Its camera shows 300 units on 300
// pixels, so Close, at (150, 100) from the middle, appears at pixel (350, 250).
constexpr const char* Screen = R"(
Mailbox:
children:
  - name: ListCamera
    Transform: {Position: [0, -100, -10]}
    Camera: {IsOrthographic: true, OrthographicSize: 100, Viewport: [0, 0, 1, 0.66666667], Depth: 1}
  - name: List
    RectTransform: {Pivot: [0.5, 1], SizeDelta: [300, 0]}
    Canvas: {Mode: World, WorldCamera: ../ListCamera}
    VerticalLayoutGroup: {Spacing: 10, Padding: {Top: 5, Bottom: 5}, ExpandsHeight: false}
    SizeFitter: {Height: PreferredSize}
    Image: {Color: "#00000080"}
    CameraDrag:
    children:
      - {from: Row, name: Row0, Button: {OnClick: {call: "/:Mailbox.Open", with: 0}}}
      - {from: Row, name: Row1, Button: {OnClick: {call: "/:Mailbox.Open", with: 1}}}
      - {from: Row, name: Row2, Button: {OnClick: {call: "/:Mailbox.Open", with: 2}}}
      - from: Row
        name: Row3
        Button: {OnClick: {call: "/:Mailbox.Open", with: 3}}
        children:
          - {name: Title, Text: {Text: Москва}}
      - {from: Row, name: Row4, Button: {OnClick: {call: "/:Mailbox.Open", with: 4}}}
  - name: HeaderCamera
    Transform: {Position: [0, 1000, -10]}
    Camera: {IsOrthographic: true, OrthographicSize: 150, Depth: 2}
  - name: Header
    Transform: {Position: [0, 1000, 0]}
    Canvas: {Mode: World, WorldCamera: ../HeaderCamera}
    children:
      - name: Close
        RectTransform: {AnchoredPosition: [150, 100], SizeDelta: [80, 80]}
        Image: {Color: "#c04030"}
        Button: {OnClick: "/:Mailbox.Close"}
        children:
          - name: Sign
            RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [0, 0]}
            Text: {Text: "×", FontSize: 50, Anchor: MiddleCenter, IsRaycastTarget: false}
      - name: Search
        RectTransform: {AnchoredPosition: [-50, 100], SizeDelta: [200, 40]}
        Image:
        InputField: {TextComponent: Text, CharacterLimit: 10, OnEndEdit: "/:Mailbox.Find"}
        children:
          - name: Text
            RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [-10, -4]}
            Text: {Color: "#000000"}
)";

class ScreenTest : public ScreenFixture {
protected:
    ScreenTest() {
        folder->files = {{"Row.yaml", Row}, {"Screen.yaml", Screen}};
        BuiltIn::SetFolder(folder);
    }
    // The folder is set globally, so it is taken back to keep these templates out of later tests.
    ~ScreenTest() override { BuiltIn::SetFolder(nullptr); }

    const Ref<TextFolder> folder = New<TextFolder>();
};

TEST_F(ScreenTest, IsUsedWithFingersAndKeys) {
    const auto node = BuiltIn::Load<SceneNode>("Screen")->Clone();
    Frame();
    // The message is evaluated only if the check fails, so errors[0] exists whenever it is read.
    ASSERT_TRUE(errors.empty()) << errors[0];
    const auto list = RectTransform::Of(node->FindChild("List").Get());
    // Five rows, four gaps and the padding: 300 in all. The frame above is needed, since the size
    // comes from the layout and the template says 0.
    EXPECT_EQ(list->Height(), 5 * 50 + 4 * 10 + 5 + 5);
    const auto mailbox = node->Get<Mailbox>();

    Tap({200, 170});  // The first row begins 5 pixels below the upper edge of the list.
    // Counted from below, the first row covers pixels 145 to 195 and the second 85 to 135.
    Tap({200, 110});
    EXPECT_EQ(std::exchange(mailbox->heard, {}), "open 0; open 1; ");

    // The press hits the gap between the third row (25 to 75) and the fourth, and the list is
    // dragged up by 140 - 20 = 120 pixels. The third row then covers 145 to 195, which is why the
    // next tap at 170 opens number 2.
    Press({200, 20});
    MoveTo({200, 60});
    MoveTo({200, 140});
    Release();
    EXPECT_EQ(mailbox->heard, "") << "A drag must not count as a click";
    Tap({200, 170});
    Tap({350, 250});  // The list now reaches behind the header.
    EXPECT_EQ(std::exchange(mailbox->heard, {}), "open 2; close; ");

    Tap({150, 250});
    // Eleven characters for a limit of ten, so the final 1 is dropped. Characters count, not
    // bytes: the ten that remain take 17 bytes in UTF-8.
    Type("é Москва, 1");
    EXPECT_EQ(node->FindChild("Header/Search/Text")->Get<Text>()->GetText(), "é Москва, ");
    // Enter ends the editing. The template gives no argument for Find, so the event passes the
    // text of the field.
    PressKey(InputKey::Enter);
    EXPECT_EQ(mailbox->heard, "find é Москва, ; ");
    EXPECT_TRUE(errors.empty());
}

TEST_F(ScreenTest, LooksAsItShould) {
    const auto drawing = New<SoftwareDrawing>();
    // Must be in use before the frames are played, or they wouldn't be drawn into this picture.
    Drawing::Use(drawing);
    const auto node = BuiltIn::Load<SceneNode>("Screen")->Clone();
    Frame();
    Press({200, 20});
    MoveTo({200, 60});
    MoveTo({200, 100});
    Release();
    Tap({150, 250});
    Type("é Москва");
    PressKey(InputKey::Enter);
    ExpectLooksLike(drawing->Screen(), "Screen");
}

TEST_F(ScreenTest, IsUsedInAWindow) {
    // Must exist before the window opens, and as the first local variable it also outlives the
    // others.
    const DisplayServer display(400, 300);
    GameWindow::Open({.Title = "Mailbox", .Width = 400, .Height = 300});
    const auto node = BuiltIn::Load<SceneNode>("Screen")->Clone();
    const auto mailbox = node->Get<Mailbox>();
    const auto hears = [&](const std::string& what) {
        // Input reaches the window from outside at an unknown time, so a frame is played before
        // each look at the log.
        return display.WaitUntil([&] { return Frame(), mailbox->heard == what; });
    };
    const auto drawing = Drawing::Current().As<SoftwareDrawing>();
    Frame();

    // The mouse counts from the upper edge: 130 here is the pixel 300 - 130 = 170 of the touch
    // tests, in the first row.
    display.Do("mousemove 200 130 click 1");
    EXPECT_TRUE(hears("open 0; ")) << mailbox->heard;
    display.Do("mousemove 350 50 click 1");
    EXPECT_TRUE(hears("open 0; close; ")) << mailbox->heard;
    display.Do("mousemove 150 50 click 1");
    const auto field = node->FindChild("Header/Search");
    // Keys typed before the field is selected would be lost, so the test waits for the selection
    // first.
    ASSERT_TRUE(display.WaitUntil([&] { return Frame(), Pointers::Selected() == field; }));
    display.Do("type Etoile");
    display.Do("key Return");
    EXPECT_TRUE(hears("open 0; close; find Etoile; ")) << mailbox->heard;
    EXPECT_TRUE(errors.empty()) << errors[0];

    const auto shown = display.Picture();
    const auto& drawn = drawing->Screen();
    // The loop below indexes both pictures with the same size, so the test must stop here if they
    // differ.
    ASSERT_EQ(shown.size(), drawn.Pixels().size());
    int different = 0;
    for (int32_t y = 0; y < drawn.Height(); ++y)
        for (int32_t x = 0; x < drawn.Width(); ++x) {
            // The drawing counts its rows from below and the window from above: row 0 of the
            // window is row 299 of the drawing.
            const auto pixel = drawn.At(x, drawn.Height() - 1 - y);
            const auto inWindow = shown[static_cast<size_t>(y * drawn.Width() + x)];
            // The window gives a pixel as one number with red highest. Red 0x20, green 0x30 and
            // blue 0x40 become 0x203040.
            different += inWindow != static_cast<uint32_t>(pixel.r << 16 | pixel.g << 8 | pixel.b);
        }
    EXPECT_EQ(different, 0);

    display.Do("search --name Mailbox windowsize 300 200");
    // The name needs its namespace, because the template text called Screen above hides the class.
    EXPECT_TRUE(display.WaitUntil([&] { return Frame(), vantrel::Screen::Width() == 300; }));
}

}
}
