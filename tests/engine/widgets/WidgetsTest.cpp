/*
 * Checks buttons, sliders, scroll views, input fields, images and texts by driving them as a user
 * would. A test places widgets by pixel rectangles, sends presses, moves, typed text and keys
 * through the screen fixture, lets frames pass and then compares values, tints, meshes or
 * positions. The y axis points upwards, so a finger that moves to a larger y pulls content up. The
 * steps within a test build on each other: focus, selection, clipboard and scroll position carry
 * over from one expectation to the next, so a step can't be moved or removed alone. The input
 * field tests share one field and two strings that record its callbacks.
 */
#include <random>

#include "engine/ScreenFixture.h"

#include "base/Register.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/device/Clipboard.h"
#include "engine/input/Pointers.h"
#include "engine/layout/Layout.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Shadow.h"

namespace vantrel {
namespace {

class WidgetsTest : public ScreenFixture {
protected:
    // Puts T on the same node as a new Image, so the widget has a graphic to show its state on.
    // Tests fetch that Image again through the widget's node.
    template <class T>
    Link<T> AddOn(const String& name, const Rect& pixels, const Link<RectTransform>& parent = nullptr) {
        return AddWidget<Image>(name, pixels, parent)->Node()->template Add<T>();
    }
    // The transform is dereferenced at once, so the component must sit on a node that has a
    // RectTransform.
    static RectTransform& RectOf(const Link<Component>& component) {
        return *RectTransform::Of(component->Node().Get());
    }
};

TEST_F(WidgetsTest, ButtonClicksAndShowsItsState) {
    const auto button = AddOn<Button>("Buy", {0, 0, 100, 50});
    // Without a fade the tint changes at once, so it can be compared directly after the press.
    button->FadeSeconds = 0;
    const auto image = button->Node()->Get<Image>();
    int32_t clicks = 0;
    button->OnClick.Subscribe([&] { ++clicks; });
    Press({10, 10});
    EXPECT_EQ(image->Tint(), button->PressedColor);
    Release();
    EXPECT_EQ(clicks, 1);
    // A press that begins on the button but is lifted outside it isn't a click.
    Press({10, 10});
    MoveTo({200, 200});
    Release();
    EXPECT_EQ(clicks, 1);
    PressKey(InputKey::Enter);
    EXPECT_EQ(clicks, 2) << "The button is still selected";

    // There are two ways to disable a button: through a group around it and through its own
    // switch. Each is tried while the other allows interaction, and neither tap may raise the
    // count above 2.
    const auto group = button->Node()->Add<CanvasGroup>();
    group->SetInteractable(false);
    EXPECT_EQ(image->Tint(), button->DisabledColor);
    Tap({10, 10});
    group->SetInteractable(true);
    button->SetInteractable(false);
    EXPECT_EQ(image->Tint(), button->DisabledColor);
    Tap({10, 10});
    EXPECT_EQ(clicks, 2);

    // Many buttons close their own screen.
    button->SetInteractable(true);
    // This handler destroys the button while its own event is still being raised. The first
    // handler has counted the click by then, and the link must turn false afterwards instead of
    // pointing to a dead object.
    button->OnClick.Subscribe([&] { button->Node()->DestroyNow(); });
    Tap({10, 10});
    EXPECT_EQ(clicks, 3);
    EXPECT_FALSE(button);
    EXPECT_TRUE(errors.empty());
}

TEST_F(WidgetsTest, ButtonThatGivesWayIsTappedAtItsEdges) {
    const auto button = AddOn<Button>("Buy", {0, 0, 100, 50});
    int32_t clicks = 0;
    button->OnClick.Subscribe([&] { ++clicks; });
    // Each point lies one pixel inside an edge of the 100 by 50 button. The button shrinks while
    // it is held, so its edge can move away from under the finger, but the release must still
    // count as a click.
    for (const Vector2 edge : {Vector2{1, 25}, Vector2{99, 25}, Vector2{50, 1}, Vector2{50, 49}}) {
        Press(edge);
        Frame(100);
        Frame(100);
        EXPECT_LT(RectOf(button).LocalScale().x, 1);
        Release();
    }
    EXPECT_EQ(clicks, 4);
}

TEST_F(WidgetsTest, ColorFades) {
    const auto button = AddOn<Button>("Buy", {0, 0, 100, 50});
    const auto image = button->Node()->Get<Image>();
    Press({10, 10});
    // This frame ends in the middle of the fade, so red must lie strictly between its start value
    // 1 and the pressed colour. The next frame goes past the end, where the colour must match
    // exactly and not just nearly.
    Frame(50);
    const float between = image->Tint().r;
    EXPECT_LT(between, 1);
    EXPECT_GT(between, button->PressedColor.r);
    Frame(100);
    EXPECT_EQ(image->Tint(), button->PressedColor);
    // The mesh holds its own copy of the colour in its vertices, so a right tint alone doesn't
    // prove that the fade is drawn.
    EXPECT_EQ(image->Mesh().Vertices[0].color, Color32(button->PressedColor));
    Release();
    button->TargetGraphic->Destroy();  // the colour is still fading
    Frame(50);
    Frame(100);
    // The message is only evaluated when the expectation fails, so errors[0] is not read from an
    // empty list.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(WidgetsTest, SliderFollowsTheFinger) {
    const auto slider = AddOn<Slider>("Amount", {100, 0, 200, 20});
    slider->HandleRect = &AddWidget<Image>("Handle", {100, 0, 20, 20}, &RectOf(slider))->Rectangle();
    slider->FillRect = &AddWidget<Image>("Fill", {100, 0, 0, 20}, &RectOf(slider))->Rectangle();
    // The fill gets no size of its own, so its width comes from what the slider does with it. At
    // the maximum it must span all 200 pixels.
    slider->FillRect->SetSizeDelta({});
    slider->SetMaxValue(10);
    slider->SetWholeNumbers(true);
    std::vector<float> told;
    slider->OnValueChanged.Subscribe([&](float value) { told.push_back(value); });
    // The slider starts at x = 100 and is 200 wide, so 144 stands for 44 / 200 * 10 = 2.2, which
    // becomes 2. Taken alone, 155 would stand for 2.75 and become 3, but the beginning drag must
    // leave the value at 2.
    Press({144, 10});
    MoveTo({155, 10});
    EXPECT_EQ(slider->Value(), 2) << "The handle must not jump when the drag begins";
    MoveTo({165, 10});
    MoveTo({500, 10});
    Release();
    // A move that doesn't change the value isn't reported, so 2 appears once. The last move ends
    // far beyond the slider's right end at 300 and is limited to 10.
    EXPECT_EQ(told, (std::vector<float>{2, 3, 10}));
    EXPECT_EQ(slider->FillRect->Width(), 200);
    // A lower maximum must pull the present value of 10 down with it.
    slider->SetMaxValue(5);
    EXPECT_EQ(slider->Value(), 5);
    PressKey(InputKey::Left);
    EXPECT_EQ(slider->Value(), 4);
    slider->Direction = SliderDirection::RightToLeft;
    // The direction is assigned directly, and Refresh then brings the slider in line with it.
    // Values now count from the right end at 300: x = 140 is 160 pixels away, 160 / 200 * 5 = 4,
    // and x = 260 is 40 pixels away, which gives 1.
    slider->Refresh();
    Tap({140, 10});
    EXPECT_EQ(slider->Value(), 4);
    Tap({300 - 40, 10});
    EXPECT_EQ(slider->Value(), 1);
}

TEST_F(WidgetsTest, ScrollViewMovesGlidesAndSpringsBack) {
    const auto view = AddOn<ScrollView>("View", {0, 0, 100, 100});
    view->Horizontal = false;
    view->Content = AddRect("Content", &RectOf(view), {100, 400});
    // Anchors and pivot at the top left make position 0 the start of the content. Its y grows as
    // the content moves up, to at most 400 - 100 = 300 at the end.
    view->Content->SetAnchorMin({0, 1});
    view->Content->SetAnchorMax({0, 1});
    view->Content->SetPivot({0, 1});
    view->Content->SetAnchoredPosition({});
    // The bar is assigned while the view is disabled, so that the view finds it in place when it
    // is enabled again.
    view->SetEnabled(false);
    view->VerticalBar = AddOn<ScrollBar>("Bar", {150, 0, 20, 100});
    view->SetEnabled(true);
    Frame();
    Frame();
    // A normalized y of 1 is the top and 0 the bottom. The bar's size is the visible share of the
    // content, 100 / 400.
    EXPECT_EQ(view->NormalizedPosition(), (Vector2{0, 1}));
    EXPECT_EQ(view->VerticalBar->Size(), 0.25f);

    Press({50, 20});
    // The first move starts the drag and the second moves the content, so the distance is 80 - 50
    // = 30 and not the 60 pixels since the press.
    MoveTo({50, 50});
    MoveTo({50, 80});
    EXPECT_FLOAT_EQ(view->Content->AnchoredPosition().y, 30)
        << "The content moves as far as the finger since the start of the drag";
    // The finger also goes 40 pixels to the right, which must have no effect because horizontal
    // scrolling is off.
    MoveTo({90, 90});
    EXPECT_EQ(view->Content->AnchoredPosition().x, 0);
    Release();
    const float released = view->Content->AnchoredPosition().y;
    Frame();
    EXPECT_GT(view->Content->AnchoredPosition().y, released) << "The content must glide on";
    // The glide must come to a full stop, with a velocity of exactly zero and not merely a small
    // one.
    PlayFrames(500);
    EXPECT_EQ(view->Velocity(), Vector2());

    // Beyond the end, the content moves less than the finger, and springs back.
    view->SetNormalizedPosition({0, 1});
    // The content is at its top and is pulled further down. The drag starts at y = 60 and ends at
    // 0, so content that followed the finger fully would reach -60. The resistance must keep it
    // short of that, while it still moves by more than 10.
    Press({50, 80});
    MoveTo({50, 60});
    MoveTo({50, 0});
    EXPECT_LT(view->Content->AnchoredPosition().y, -10);
    EXPECT_GT(view->Content->AnchoredPosition().y, -60);
    Release();
    PlayFrames(100);
    EXPECT_NEAR(view->Content->AnchoredPosition().y, 0, 0.01f);

    // The bar also drives the view: value 0 is the bottom, where the content has moved by 400 -
    // 100 = 300.
    view->VerticalBar->SetValue(0);
    EXPECT_FLOAT_EQ(view->Content->AnchoredPosition().y, 300);
}

// Sliders, fields and buttons inside a scroll view share their presses with it. The direction of
// the movement, and whether the finger is on the slider's handle, decide who gets the drag.
TEST_F(WidgetsTest, PagesAreScrolledFromWhateverIsUnderTheFinger) {
    const auto page = AddOn<ScrollView>("Page", {0, 0, 400, 300});
    page->Horizontal = false;
    page->Content = AddRect("Content", &RectOf(page), {400, 3000});
    page->Content->SetAnchorMin({0, 1});
    page->Content->SetAnchorMax({0, 1});
    page->Content->SetPivot({0, 1});
    page->Content->SetAnchoredPosition({});
    const auto slider = AddWidget<Image>("Amount", {100, 200, 200, 40}, page->Content)->Node()->Add<Slider>();
    slider->HandleRect = &AddWidget<Image>("Handle", {100, 200, 20, 40}, &RectOf(slider))->Rectangle();
    slider->HandleRect->SetAnchoredPosition({});
    slider->SetMaxValue(100);
    const auto field = AddWidget<Image>("Text", {100, 100, 200, 40}, page->Content)->Node()->Add<InputField>();
    // The content reaches from y = -2700 to 300, and so does this button. A finger at x = 50 is
    // therefore over the button however far the page has scrolled.
    const auto button = AddWidget<Image>("Button", {0, -2700, 100, 3000}, page->Content)->Node()->Add<Button>();
    int clicks = 0;
    button->OnClick.Subscribe([&] { ++clicks; });
    Frame();
    // Drags in two steps and returns how far the page moved. The content goes back to the top
    // first, so that earlier drags don't add to the result. The halfway step starts the drag, so a
    // pull over 70 pixels moves the page by about 35.
    const auto pull = [&](Vector2 from, Vector2 to) {
        page->Content->SetAnchoredPosition({});
        Press(from);
        MoveTo(from + (to - from) * 0.5f);
        MoveTo(to);
        PlayFrames(30);  // The finger rests, so the content doesn't glide.
        Release();
        return page->Content->AnchoredPosition().y;
    };
    EXPECT_GT(pull({200, 220}, {203, 290}), 20);
    EXPECT_EQ(slider->Value(), 0) << "The drag must not move the slider";
    EXPECT_GT(pull({200, 120}, {203, 190}), 20);
    EXPECT_FALSE(field->IsFocused());
    // This drag goes 90 pixels sideways and 10 up, so it belongs to the slider and the page stays
    // still. The finger ends at x = 290, which is (290 - 100) / 200 * 100 = 95.
    EXPECT_EQ(pull({200, 220}, {290, 230}), 0);
    EXPECT_FLOAT_EQ(slider->Value(), 95);
    Tap({200, 220});
    EXPECT_FLOAT_EQ(slider->Value(), 50);
    // The tap at x = 200 has put the handle under the finger. The first move goes 9 up and 6 to
    // the right, which elsewhere would look like scrolling, but a press on the handle must stay
    // with the slider.
    Press({200, 220});  // The finger drags the handle, slightly upwards.
    MoveTo({206, 229});
    MoveTo({290, 230});
    Release();
    const float held = slider->Value();
    EXPECT_GE(held, 95);
    // x = 150 would stand for the value 25. The slider must keep its old value, because a
    // cancelled press is not a tap.
    Press({150, 220});
    Pointers::SetEnabled(false);  // This cancels the press before the finger is lifted.
    Pointers::SetEnabled(true);
    Release();
    EXPECT_EQ(slider->Value(), held);

    // A tap that stops the scrolling doesn't tap the content.
    Press({50, 20});
    // Nine quick moves of 25 pixels, with no rest before the release, leave the page gliding.
    for (int i = 1; i < 10; ++i) MoveTo({50, 20 + 25.0f * static_cast<float>(i)});
    Release();
    Frame();
    // The rest of the test means nothing unless the page is really moving, so it stops here if it
    // isn't.
    ASSERT_GT(page->Velocity().Length(), 200);
    Tap({50, 100});
    EXPECT_EQ(page->Velocity(), Vector2());
    EXPECT_EQ(clicks, 0);
    Tap({50, 100});
    EXPECT_EQ(clicks, 1);
}

// Rounding errors must not move the content forever, because each movement redraws the screen.
TEST_F(WidgetsTest, ScrollViewStandsStillInTheEnd) {
    // A fixed seed gives the same 200 layouts in every run, so the round number in a failure
    // message is enough to find the layout again.
    std::mt19937 random(3);
    // The generator yields 2^32 different values, so dividing by 4294967296 brings them into the
    // range from 0 to most.
    const auto upTo = [&](float most) { return most * static_cast<float>(random()) / 4294967296.0f; };
    for (int i = 0; i < 200; ++i) {
        const auto screen = AddRect("Screen", nullptr, {upTo(1000), upTo(1000)});
        // The added 0.01 keeps the scale above zero, however small the random part is.
        const float scale = 0.01f + upTo(1);
        screen->SetLocalScale({scale, scale, scale});
        const auto node = AddRect("View", screen.Get(), {upTo(1000), upTo(1000)});
        node->SetAnchoredPosition({upTo(900), upTo(900)});
        const auto view = node->Node()->Add<ScrollView>();
        view->Content = AddRect("Content", node.Get(), {upTo(1000), upTo(3000)});
        view->Content->SetAnchoredPosition({upTo(500), upTo(2000)});
        // The content may start far outside its bounds, so it gets 150 frames to settle. After
        // that the position is compared without tolerance, since even the smallest change would be
        // a movement.
        PlayFrames(150);
        const auto position = view->Content->AnchoredPosition();
        Frame();
        EXPECT_EQ(view->Content->AnchoredPosition(), position) << i;
        screen->Node()->DestroyNow();
    }
}

class InputFieldTest : public WidgetsTest {
protected:
    // The field is created by its member initializer before this body runs. The callbacks end each
    // text with a bar, so that "new|new|" shows two calls, and an empty string shows that there
    // was none.
    InputFieldTest() {
        field->TextComponent = AddWidget<Text>("Text", {0, 0, 100, 30}, &RectOf(field));
        field->OnValueChanged.Subscribe([this](const String& text) { told += std::string(text.View()) + "|"; });
        field->OnEndEdit.Subscribe([this](const String& text) { ended += std::string(text.View()) + "|"; });
    }
    // The reset has to happen here and not in a base class, because told and ended, which the
    // callbacks write to, are destroyed right after this body.
    ~InputFieldTest() override { Engine::Reset(); }  // This ends the edit, which calls the callbacks.

    const Link<InputField> field = AddOn<InputField>("Field", {0, 0, 100, 30});
    std::string told, ended;
};

TEST_F(InputFieldTest, TakesWhatIsTyped) {
    field->SetCharacterLimit(8);
    // Nothing has the focus yet, so this text must go nowhere.
    Type("lost");
    Tap({10, 10});
    ASSERT_TRUE(field->IsFocused());
    Type("Été");
    Type("\xF0\x9F\x98\x80!");
    EXPECT_EQ(field->Text(), "Été\xF0\x9F\x98\x80!");
    // The caret counts UTF-16 units: three letters, two for the emoji and one for the exclamation
    // mark.
    EXPECT_EQ(field->Caret(), 6);
    PressKey(InputKey::Left);
    PressKey(InputKey::Backspace);
    EXPECT_EQ(field->Text(), "Été!") << "Backspace must delete the whole emoji";
    PressKey(InputKey::Home);
    PressKey(InputKey::Delete);
    // After Delete the text is "té!", which leaves room for 8 - 3 = 5 characters. The line break
    // becomes a space, "ab cd" fits and "efgh" is dropped.
    Type("ab\ncdefgh");
    EXPECT_EQ(field->Text(), "ab cdté!") << "The text must have a single line and keep the limit";
    field->SelectRange(0, 5);
    Type("E");
    EXPECT_EQ(field->Text(), "Eté!");
    told.clear();
    PressKey(InputKey::Enter);
    EXPECT_FALSE(field->IsFocused());
    EXPECT_EQ(ended, "Eté!|");
    EXPECT_EQ(told, "");
    field->SetText("123456789");
    EXPECT_EQ(told, "123456789|") << "The limit only applies to typed text";
    Tap({10, 10});
    // The text is already longer than the limit, so the 0 is refused and Backspace removes the 9.
    Type("0");
    PressKey(InputKey::Backspace);
    Tap({300, 200});
    EXPECT_EQ(ended, "Eté!|12345678|") << "A tap elsewhere must end the edit";
}

TEST_F(InputFieldTest, GoesOnToTheNextField) {
    const Link<InputField> password = AddOn<InputField>("Password", {0, 50, 100, 30});
    field->Next = password;
    // Tab and Enter must both hand the focus on. Each round types one letter that lands in the
    // second field, which gives "aa".
    for (const auto key : {InputKey::Tab, InputKey::Enter}) {
        Tap({10, 10});
        ASSERT_TRUE(field->IsFocused());
        PressKey(key);
        EXPECT_FALSE(field->IsFocused());
        Type("a");
    }
    EXPECT_EQ(password->Text(), "aa");
    EXPECT_EQ(field->Text(), "");
}

TEST_F(InputFieldTest, CopiesAndPastes) {
    Tap({10, 10});
    Type("one two");
    // This selects " two" with its leading space, which explains the space at the start of the
    // later results.
    field->SelectRange(3, 7);
    PressKey(InputKey::Cut);
    EXPECT_EQ(field->Text(), "one");
    PressKey(InputKey::Home);
    PressKey(InputKey::Paste);
    EXPECT_EQ(field->Text(), " twoone");
    PressKey(InputKey::SelectAll);
    PressKey(InputKey::Copy);
    EXPECT_EQ(Clipboard::Text(), " twoone");
    field->Content = InputContent::Password;
    PressKey(InputKey::Cut);
    EXPECT_EQ(field->Text(), " twoone") << "A password can't be cut";
    // The whole text is still selected, so the paste replaces it. Line breaks at both ends vanish,
    // and the two characters of the inner break become a single space.
    Clipboard::SetText("\na\r\nb\n");
    PressKey(InputKey::Paste);
    EXPECT_EQ(field->Text(), "a b");
}

TEST_F(InputFieldTest, RefusesCharacters) {
    struct Case {
        InputContent content;
        const char* typed;
        const char* taken;
    };
    // Whether a character is taken depends on what stands before it: a second minus, point or @ is
    // refused. Letters outside ASCII are kept in a name but not in alphanumeric or email text.
    const Case cases[] = {
        {InputContent::Integer, "-1-2.5a", "-125"},     {InputContent::Decimal, "-1.5.2", "-1.52"},
        {InputContent::Alphanumeric, "a b_é9", "ab9"},  {InputContent::Name, "Jean-Éric 3", "Jean-Éric "},
        {InputContent::Email, "a b@c@d.ġe", "ab@cd.e"}, {InputContent::Pin, "12a4", "124"}};
    Tap({10, 10});
    for (const auto& [content, typed, taken] : cases) {
        // The text is emptied first, so that a minus or @ left by the previous case can't
        // influence the next one.
        field->SetText("");
        field->Content = content;
        Type(typed);
        EXPECT_EQ(field->Text(), taken);
    }
    field->Content = InputContent::Standard;
    field->SetText("");
    // A validator refuses a character by returning zero. The mask matches 0xD800 to 0xDFFF, which
    // covers both halves of a surrogate pair, for example 0xD83D and 0xDE00, so no half of an
    // emoji stays behind.
    const InputField::Validator noEmoji = [](const String&, int32_t, char16_t added) {
        return (added & 0xF800) == 0xD800 ? char16_t{0} : added;
    };
    field->AddValidator(noEmoji);
    Type("a\xF0\x9F\x98\x80z");
    EXPECT_EQ(field->Text(), "az");
    field->RemoveValidator(noEmoji);
    Type("\xF0\x9F\x98\x80");
    EXPECT_EQ(field->Text(), "az\xF0\x9F\x98\x80");
}

TEST_F(InputFieldTest, KeepsTheSelectedNumberUntilAnotherIsTyped) {
    field->Content = InputContent::Integer;
    field->SetText("-12");
    Tap({10, 10});  // This selects the whole number.
    told.clear();
    // A refused character must not delete the selection that it would have replaced.
    Type("a");
    EXPECT_EQ(field->Text(), "-12");
    Type("-3");
    EXPECT_EQ(field->Text(), "-3");
    // Both characters arrive in one call of Type, and the change is reported once, without the
    // intermediate "-".
    EXPECT_EQ(told, "-3|");
    PressKey(InputKey::Home);
    Type("5");
    EXPECT_EQ(field->Text(), "-3") << "No digit can stand before the minus";
}

TEST_F(InputFieldTest, GoesBackAndForthInOneFrame) {
    Tap({10, 10});
    Type("a\xF0\x9F\x98\x80");
    // ReportKey lets no frame pass, so both keys are handled together. The caret goes from 3 to 1
    // over the two units of the emoji and back again, which fails if the second key works with an
    // outdated caret.
    Input::ReportKey(InputKey::Left);
    PressKey(InputKey::Right);
    EXPECT_EQ(field->Caret(), 3);
}

TEST_F(InputFieldTest, SupportsTheUsualEditingKeys) {
    using enum InputKey;
    // Gives a point one pixel to the right of the character's cursor position, so that a tap there
    // puts the caret in front of the character.
    const auto placeOf = [&](int32_t character) {
        return Vector2{field->TextComponent->Layout().Characters()[character].cursor.x + 1, 15};
    };
    // Reports the keys together before a single frame, so that Ctrl and Shift are held when the
    // last key is handled.
    const auto press = [&](const std::vector<InputKey>& keys) {
        for (const auto key : keys) Input::ReportKey(key);
        Frame();
    };
    const auto selected = [&] { return std::pair(field->Anchor(), field->Caret()); };

    field->SetText("one two three four five six");  // wider than the field
    Frame();
    Press(placeOf(0));
    MoveTo(placeOf(7));
    Release();
    EXPECT_EQ(selected(), std::pair(0, 7)) << "The first press must already set the cursor";
    Type("X");
    EXPECT_EQ(field->Text(), "X three four five six");
    press({Undo});
    EXPECT_EQ(field->Text(), "one two three four five six");
    EXPECT_EQ(field->Caret(), 7);

    struct Step {
        std::vector<InputKey> keys;
        int32_t anchor, caret;
    };
    // Each step starts from the selection that the previous one left, so their order matters.
    // Without Shift, an arrow key collapses a selection to its edge: 4 to 6 becomes 6 with Right.
    // The text has 27 characters, and Up in a single line goes to its start.
    const Step steps[] = {
        {{Ctrl, Left}, 4, 4},  {{Ctrl, Shift, Right}, 4, 7}, {{Shift, Left}, 4, 6}, {{Right}, 6, 6},
        {{Shift, Home}, 6, 0}, {{Left}, 0, 0},               {{Shift, End}, 0, 27}, {{Up}, 0, 0}};
    for (const auto& [keys, anchor, caret] : steps) {
        press(keys);
        EXPECT_EQ(selected(), std::pair(anchor, caret)) << ToString(keys.back()).View();
    }
    // The pause keeps this tap from being counted together with earlier clicks.
    Frame(500);
    Tap(placeOf(5));
    Tap(placeOf(5));
    EXPECT_EQ(selected(), std::pair(4, 7)) << "A double click must select the word";
    Frame(500);
    // Shift keeps the anchor at 4 and moves just the caret, even though the selection now runs
    // backwards.
    Input::ReportKey(Shift);
    Press(placeOf(2));
    EXPECT_EQ(selected(), std::pair(4, 2));
    Release();

    Frame(500);
    Tap(placeOf(5));
    Tap(placeOf(1));
    EXPECT_EQ(selected(), std::pair(1, 1)) << "Two quick clicks at different places must not select a word";
    press({End});
    for (int i = 0; i < 3; ++i) press({Backspace});
    EXPECT_EQ(field->Text(), "one two three four five ");
    press({Undo});
    EXPECT_EQ(field->Text(), "one two three four five six") << "Ctrl+Z must restore all deleted letters";
    // The first Ctrl+Delete removes just the selected "e ", leaving "ontwo three". The second
    // removes the word "two" after the caret.
    field->SelectRange(4, 2);

    press({Ctrl, Delete});
    press({Ctrl, Delete});
    for (const char* letter : {"a", "b", " ", "c"}) Type(letter);
    std::string versions;
    // Typing "ab c" makes two undo steps, "ab " and "c", because a new word starts a new step. The
    // four undos take back "c", "ab ", the deleted word and the deleted selection, and the two
    // redos repeat both deletions.
    for (const auto key : {Undo, Undo, Undo, Undo, Redo, Redo}) {
        press({key});
        versions += std::string(field->Text().View().substr(0, 8)) + "|";
    }
    EXPECT_EQ(versions, "onab  th|on three|ontwo th|one two |ontwo th|on three|");
    // Setting the text from code drops the undo history, even if the text is the same.
    field->SetText(field->Text());
    press({Undo});
    EXPECT_EQ(field->Text(), "on three four five six") << "The text belongs to something else now";
    Type("a");
    field->SetText(field->Text());
    Type("b");
    press({Undo});
    EXPECT_EQ(field->Text(), "ona three four five six") << "Only the new letter can be undone";
}

TEST_F(InputFieldTest, FindsTheCharacterUnderTheFinger) {
    // Taps at 80% of the character's width, nearer to its end than to its start, so the caret
    // lands behind it. The pause prevents a double click, and the returned place lets the caller
    // make one on purpose.
    const auto tapRightHalf = [&](int32_t character) {
        Frame(500);
        const auto& [cursor, width] = field->TextComponent->Layout().Characters()[character];
        const Vector2 place{cursor.x + width * 0.8f, 15};
        Tap(place);
        return place;
    };
    // Both strings are shown as one character but consist of two UTF-16 units. The caret must land
    // behind the pair, and Backspace must remove all of it.
    for (const char* character : {"\xF0\x9F\x98\x80", "e\u0301"}) {
        field->SetText(String("a") + character + "b");
        tapRightHalf(1);
        PressKey(InputKey::Backspace);
        EXPECT_EQ(field->Text(), "ab");
    }
    // This text runs from right to left, so a place further right on the screen is earlier in the
    // text.
    field->SetText("שלום עולם");
    Tap(tapRightHalf(7));
    EXPECT_EQ(field->Anchor(), field->Caret()) << "A double click must not select another word";
    field->Lines = InputLines::MultiNewLine;
    field->SetText("one\ntwo\nthree");
    Tap({300, 200});
    // Character 2 is the last letter of "one". The caret belongs behind it at 3, before the line
    // break, and not on the second line.
    tapRightHalf(2);
    EXPECT_EQ(field->Caret(), 3) << "The next line is hidden";
}

TEST_F(InputFieldTest, IsFocusedAgainAfterItsTextWasSent) {
    const auto send = AddOn<Button>("Send", {200, 0, 100, 30});
    field->Submit = send->Node();
    Input::ReportHover({});
    // Types a text and taps the submit button, which takes the focus away. What the code sets as
    // text afterwards decides whether the field gets the focus back: an empty text returns it, the
    // unchanged text doesn't.
    const auto clickAfter = [&](const String& text) {
        Tap({10, 10});
        Type(text);
        Tap({210, 10});
        EXPECT_FALSE(field->IsFocused());
    };
    clickAfter("Hello");
    field->SetText("");  // when the server has answered
    EXPECT_TRUE(field->IsFocused());
    clickAfter("Find me");
    field->SetText("Find me");
    EXPECT_FALSE(field->IsFocused()) << "A search keeps its text";
}

TEST_F(InputFieldTest, ShowsTheTextAroundTheCursor) {
    field->Content = InputContent::Password;
    Tap({10, 10});
    Type("secret");
    EXPECT_EQ(field->TextComponent->GetText(), "******");
    field->Content = InputContent::Standard;
    field->SetText("");
    Type("A long text that leads beyond the end of the field");
    // The text component holds just the part that fits the field. With the caret at the end this
    // is the tail of the text, and after Home it is the beginning.
    EXPECT_TRUE(String("A long text that leads beyond the end of the field").EndsWith(field->TextComponent->GetText()));
    PressKey(InputKey::Home);
    EXPECT_TRUE(field->TextComponent->GetText().StartsWith("A long"));
    Frame(500);  // otherwise the next press would be a double click
    Press({1, 10});
    MoveTo({30, 10});
    EXPECT_EQ(field->Anchor(), 0);
    EXPECT_GT(field->Caret(), 1);
    PressKey(InputKey::End);
    PressKey(InputKey::SelectAll);
    Type("new");
    EXPECT_EQ(field->TextComponent->GetText(), "new");
}

TEST_F(InputFieldTest, ShowsTheLinesAroundTheCursor) {
    field->Lines = InputLines::MultiNewLine;
    Tap({10, 10});
    // The lines start at 0, 4, 8 and 14, which the caret positions below rely on. Four lines don't
    // fit the height of 30, so the first one is scrolled out while the caret is in the last.
    Type("one\ntwo\nthree\nfour");
    const auto shown = [&] { return std::string(field->TextComponent->GetText().View()); };
    EXPECT_TRUE(shown().ends_with("four")) << shown();
    EXPECT_FALSE(shown().starts_with("one")) << shown();
    for (int i = 0; i < 3; ++i) PressKey(InputKey::Up);
    EXPECT_TRUE(shown().starts_with("one"));
    EXPECT_EQ(field->Caret(), 3) << "The caret must move to the end of the shorter line";
    // On the first line Up goes to the start of the text. Down then reaches position 4, the start
    // of "two", and End stops at 7, before its line break.
    PressKey(InputKey::Up);
    EXPECT_EQ(field->Caret(), 0);
    PressKey(InputKey::Down);
    EXPECT_EQ(field->Caret(), 4);
    PressKey(InputKey::End);
    EXPECT_EQ(field->Caret(), 7) << "The end of the line, not of the text";
    PressKey(InputKey::SelectAll);
    Type("new");
    Frame(500);
    // y = 25 is near the top of the field, so this press is on the first line.
    Press({1, 25});
    Release();
    EXPECT_EQ(field->Caret(), 0);
    PressKey(InputKey::End);
    Type("\ntwo\nthree");
    // When the edit ends, the field shows its first line again, although the caret was in the
    // last.
    field->Deactivate();
    EXPECT_TRUE(shown().starts_with("new"));
}

// Plays the device's on-screen keyboard. The state is public so that a test can act as the user by
// changing the text or a flag, and can see afterwards whether the field closed it.
class FakeKeyboard final : public Implements<Object, ITouchKeyboard> {
public:
    String text;
    bool isDone = false, isCancelled = false, isOpen = true;

    String Text() const override { return text; }
    void SetText(const String& value) override { text = value; }
    bool IsDone() const override { return isDone; }
    bool WasCancelled() const override { return isCancelled; }
    void Close() override { isOpen = false; }
};
// Shared between the test and the opener, which captures nothing and so can't refer to a local
// variable.
Ref<FakeKeyboard> keyboard;

TEST_F(InputFieldTest, FollowsTheOnScreenKeyboard) {
    TouchKeyboard::SetOpener([](const KeyboardRequest& request) -> Ref<ITouchKeyboard> {
        keyboard = New<FakeKeyboard>();
        keyboard->text = request.text;
        return keyboard;
    });
    field->SetText("old");
    Tap({10, 10});
    // The field reads the keyboard's text in the next frame, removes the line break and writes the
    // corrected text back, so that both stay equal.
    keyboard->text = "new\n";
    Frame();
    EXPECT_EQ(field->Text(), "new");
    EXPECT_EQ(keyboard->text, "new");
    keyboard->isDone = true;
    Frame();
    EXPECT_FALSE(field->IsFocused());
    EXPECT_FALSE(keyboard->isOpen);
    // Activating the field opens a new FakeKeyboard with fresh flags. The field first takes over
    // "newer", and cancelling must restore the text from before this edit. The end of the edit is
    // reported in both cases.
    field->Activate();
    keyboard->text = "newer";
    Frame();
    keyboard->isCancelled = true;
    Frame();
    EXPECT_EQ(field->Text(), "new");
    EXPECT_EQ(ended, "new|new|");
    // The opener outlives the test, so it is removed to keep other tests from getting this
    // keyboard. The shared reference is released as well.
    TouchKeyboard::SetOpener(nullptr);
    keyboard = nullptr;
}

TEST_F(WidgetsTest, ImagesFillTheirRectangles) {
    const auto texture = New<Texture>(40, 20);
    const auto sprite = Sprite::Of(texture);
    const auto image = AddWidget<Image>("Image", {0, 0, 100, 100});
    image->SetSprite(sprite);
    image->SetKeepsAspect(true);
    // Lets a frame pass to rebuild the mesh, then returns the box around its vertices. Starting
    // from infinity makes the first vertex set all sides.
    const auto bounds = [&] {
        Frame();
        Vector2 min{INFINITY, INFINITY}, max{-INFINITY, -INFINITY};
        for (const auto& vertex : image->Mesh().Vertices) {
            min = {std::min(min.x, vertex.position.x), std::min(min.y, vertex.position.y)};
            max = {std::max(max.x, vertex.position.x), std::max(max.y, vertex.position.y)};
        }
        return Rect{min.x, min.y, max.x - min.x, max.y - min.y};
    };
    // Adds up the signed areas of the triangles. Gaps, overlaps or a triangle with the wrong
    // winding change the sum, so comparing it with the expected area checks the whole shape.
    const auto area = [&] {
        Frame();
        const auto& mesh = image->Mesh();
        float sum = 0;
        for (size_t i = 0; i < mesh.Triangles.size(); i += 3) {
            const auto a = mesh.Vertices[mesh.Triangles[i]].position, b = mesh.Vertices[mesh.Triangles[i + 1]].position,
                       c = mesh.Vertices[mesh.Triangles[i + 2]].position;
            sum -= Vector3::Cross(b - a, c - a).z / 2;  // All triangles are clockwise.
        }
        return sum;
    };
    // The texture is twice as wide as high, so in a square of 100 the image is 100 by 50.
    EXPECT_EQ(bounds(), (Rect{0, 0, 100, 50}));
    image->SetNativeSize();
    EXPECT_EQ(image->Rectangle().Size(), (Vector2{40, 20}));
    image->SetKeepsAspect(false);
    image->Rectangle().SetSizeDelta({100, 100});

    sprite->Border = {5, 5, 5, 5};
    image->SetType(ImageType::Sliced);
    EXPECT_FLOAT_EQ(area(), 10000);
    // The borders cut the image into nine pieces with four vertices each. The third vertex is the
    // inner corner of the first piece, which is as large as the border.
    EXPECT_EQ(image->Mesh().Vertices.size(), 36u);
    EXPECT_EQ(image->Mesh().Vertices[2].position, (Vector3{5, 5}));
    image->SetFillsCenter(false);
    // Without the centre a frame remains: the borders of 5 leave out a square of 100 - 2 * 5 = 90.
    EXPECT_FLOAT_EQ(area(), 10000 - 90 * 90);
    image->SetType(ImageType::Tiled);
    EXPECT_FLOAT_EQ(area(), 10000);
    // Tiles of 40 by 20 need 3 columns, the last one cut, and 5 rows, with four vertices each. The
    // centre is still switched off here, which must not matter to tiles.
    EXPECT_EQ(image->Mesh().Vertices.size(), 3 * 5 * 4u);

    image->SetType(ImageType::Filled);
    image->SetFillAmount(0.25f);
    for (const auto method : {FillMethod::Horizontal, FillMethod::Vertical, FillMethod::Radial90, FillMethod::Radial180,
                              FillMethod::Radial360}) {
        image->SetFillMethod(method);
        // The two straight methods start at one of two sides and the radial ones at one of four
        // places. The comparison relies on Horizontal and Vertical coming first in the enum.
        for (int32_t origin = 0; origin < (method <= FillMethod::Vertical ? 2 : 4); ++origin)
            for (const bool clockwise : {false, true}) {
                image->SetFillOrigin(origin);
                image->SetFillsClockwise(clockwise);
                const float part = area() / 10000;
                // A quarter of 90 degrees takes less than a quarter of the square.
                const bool isEven = method != FillMethod::Radial90;
                // A quarter of 90 degrees is 22.5 degrees, or pi / 8. In a square with side 1 this
                // is a triangle with base 1 and height tan(pi / 8) = 0.414, so its area is about
                // 0.207.
                EXPECT_NEAR(part, isEven ? 0.25f : std::tan(std::numbers::pi_v<float> / 8) / 2, 1e-3f)
                    << ToString(method).View() << origin;
            }
    }
    image->SetFillMethod(FillMethod::Horizontal);
    image->SetFillOrigin(0);
    // The fill cuts the image off at a quarter of its width instead of squeezing it into that
    // space.
    EXPECT_EQ(bounds(), (Rect{0, 0, 25, 100}));
    EXPECT_EQ(image->Mesh().Vertices[2].position, (Vector3{5, 5})) << "The corners must keep their size";
    image->SetKeepsAspect(true);
    EXPECT_EQ(bounds(), (Rect{0, 0, 25, 50}));
    image->SetKeepsAspect(false);
    image->SetFillMethod(FillMethod::Radial360);
    image->SetFillsClockwise(true);
    EXPECT_EQ(bounds(), (Rect{0, 0, 50, 50})) << "The filled quarter is at the bottom left";
}

TEST_F(WidgetsTest, ASpriteWithOtherBordersChangesTheLayout) {
    const auto row = AddRect("Row", screen, {200, 50});
    const auto group = row->Node()->Add<HorizontalLayoutGroup>();
    group->SetExpandsWidth(false);
    const auto image = AddRect("Image", row)->Node()->Add<Image>();
    image->SetType(ImageType::Sliced);
    const auto texture = New<Texture>(40, 20);
    // A sliced image asks for as much width as its left and right borders need, 10 and then 20.
    // Both sprites share a texture and differ just in the border, so the second round fails if a
    // new sprite doesn't cause a new layout.
    for (const float border : {5.0f, 10.0f}) {
        const auto sprite = Sprite::Of(texture);
        sprite->Border = {border, 0, border, 0};
        image->SetSprite(sprite);
        Frame();
        EXPECT_EQ(image->Rectangle().Width(), 2 * border);
    }
}

TEST_F(WidgetsTest, TextsHaveShadowsAndSizes) {
    const auto text = AddWidget<Text>("Text", {0, 0, 300, 100});
    text->SetText("Hi Москва");
    const auto outline = text->Node()->Add<Outline>();
    Frame();
    // The text has nine characters including the space, each with two triangles of three indices.
    // The outline adds a second set, which must vanish when it is disabled.
    EXPECT_EQ(text->Mesh().Triangles.size(), 9 * 6 * 2u);
    outline->SetEnabled(false);
    Frame();
    EXPECT_EQ(text->Mesh().Triangles.size(), 9 * 6u);
    EXPECT_GT(Layout::PreferredSize(text->Rectangle(), 0), 50);
    const float line = Layout::PreferredSize(text->Rectangle(), 1);
    // A width of 45 is less than the preferred width of over 50, so the text wraps at its space
    // and needs twice the height. Axis 0 is the width and axis 1 the height.
    text->Rectangle().SetSizeDelta({45, 100});
    EXPECT_FLOAT_EQ(Layout::PreferredSize(text->Rectangle(), 1), line * 2);
}

}
}
