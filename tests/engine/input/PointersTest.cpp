/*
 * Simulates fingers, a mouse and keys on small scenes and checks which components are told about
 * them and in what order. The receivers add their node's name and the event to one shared string;
 * a test acts through the fixture's Tap, Press, MoveTo and Release and then compares and empties
 * that string, so each comparison covers only what has happened since the previous one. Other
 * tests ask Pointers::HitAt directly which node lies on top at a point. The later ones draw frames
 * of a given length and check how long TapGuard ignores taps after the screen has changed.
 */
#include "engine/ScreenFixture.h"

#include "base/Register.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/input/Pointers.h"
#include "engine/input/TapGuard.h"

namespace vantrel {
namespace {

// Holds the events of all receivers in the order of their calls. It outlives a single test, so the
// constructor of the fixture empties it.
std::string heard;
void Hear(const Component& component, const char* what) {
    heard += std::string(component.Node()->Name().View()) + " " + what + "; ";
}
std::string TakeHeard() { return std::exchange(heard, {}); }

class Tappable : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesPointerClick> {
    VANTREL_OBJECT(Tappable)
public:
    // Runs after "down" has been recorded, so the event is heard even if the action throws, turns
    // off the pointers or destroys this node.
    Action<> whenDown;

    void OnPointerDown(PointerEvent&) override {
        Hear(*this, "down");
        if (whenDown) whenDown();
    }
    void OnPointerUp(PointerEvent&) override { Hear(*this, "up"); }
    void OnPointerClick(PointerEvent& event) override {
        // A drag is checked first, so a click that ends a drag is reported as such whatever its
        // count. Only a count of exactly 2 is a double click.
        Hear(*this, event.dragging ? "click after drag" : event.clickCount == 2 ? "double click" : "click");
    }
};
VANTREL_TYPE(Tappable, Component)

class Hoverable : public Implements<Component, IHandlesPointerEnter, IHandlesPointerExit> {
    VANTREL_OBJECT(Hoverable)
public:
    void OnPointerEnter(PointerEvent&) override { Hear(*this, "enter"); }
    void OnPointerExit(PointerEvent&) override { Hear(*this, "exit"); }
};
VANTREL_TYPE(Hoverable, Component)

class Draggable : public Implements<Component, IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag> {
    VANTREL_OBJECT(Draggable)
public:
    void OnBeginDrag(PointerEvent&) override { Hear(*this, "begin"); }
    void OnDrag(PointerEvent& event) override {
        Hear(*this, "drag");
        way = way + event.delta;
    }
    void OnEndDrag(PointerEvent&) override { Hear(*this, "end"); }
    Vector2 way;
};
VANTREL_TYPE(Draggable, Component)

class DropPlace : public Implements<Component, IHandlesDrop> {
    VANTREL_OBJECT(DropPlace)
public:
    void OnDropped(PointerEvent& event) override {
        // The temporary string lives until the call of Hear has returned, so the pointer from
        // c_str() stays valid long enough.
        Hear(*this, ("gets " + std::string(event.dragged->Name().View())).c_str());
    }
};
VANTREL_TYPE(DropPlace, Component)

class PointersTest : public ScreenFixture {
protected:
    PointersTest() { heard.clear(); }

    // Returns "-" if nothing is hit, so a miss can be compared like a name.
    String HitAt(Vector2 position) {
        const auto hit = Pointers::HitAt(position);
        return hit.node ? hit.node->Name() : String("-");
    }
};

TEST_F(PointersTest, GoToTheNearestThatTakesThem) {
    const auto list = AddWidget("List", {0, 0, 200, 200});
    list->Node()->Add<Draggable>();
    // The button handles no drags and the list handles no taps, so one press can concern both: the
    // button hears "down" and the list above it in the hierarchy hears "begin".
    const auto button = AddWidget("Button", {50, 50, 100, 40}, &list->Rectangle());
    button->Node()->Add<Tappable>();
    // The icon has no receiver. A tap at {65, 65} hits it first and must be passed up to the
    // button.
    AddWidget("Icon", {60, 60, 10, 10}, &button->Rectangle());

    Tap({65, 65});
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button click; ");
    Tap({65, 65});
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button double click; ");
    Press({65, 65});
    MoveTo({70, 65});
    EXPECT_EQ(TakeHeard(), "Button down; ") << "The movement is too short for a drag";
    // This is 20 units away from the last point and enough for a drag. The button hears "up" as
    // soon as the drag begins, but since the finger is still above it at the end, it also gets the
    // click, marked as one after a drag.
    MoveTo({70, 85});
    Release();
    EXPECT_EQ(TakeHeard(), "List begin; Button up; List drag; Button click after drag; List end; ");
    Press({65, 65});
    MoveTo({10, 10});
    Release();
    EXPECT_EQ(TakeHeard(), "Button down; List begin; Button up; List drag; List end; ")
        << "The finger was lifted beside the button";
    Tap({300, 250});
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(PointersTest, MaySlipDuringATap) {
    Screen::SetSize(1080, 1920);
    Frame();  // gives the canvas its new size
    const auto list = AddWidget("List", {0, 0, 200, 200});
    list->Node()->Add<Draggable>();
    AddWidget("Button", {50, 50, 100, 40}, &list->Rectangle())->Node()->Add<Tappable>();
    // The finger moves 25 units, more than the 20 that began a drag in the previous test. On this
    // larger screen it still counts as a tap.
    const auto slip = [this] {
        Press({65, 65});
        MoveTo({90, 65});
        Release();
        return TakeHeard();
    };
    EXPECT_EQ(slip(), "Button down; Button up; Button click; ");
    // After a hover has been reported, the same movement is treated as that of a mouse, and 25
    // units begin a drag.
    Input::ReportHover({65, 65});
    EXPECT_EQ(slip(), "Button down; List begin; Button up; List drag; Button click after drag; List end; ")
        << "A mouse doesn't slip";
}

TEST_F(PointersTest, DropWhatIsDragged) {
    const auto place = AddWidget("Place", {0, 0, 100, 100});
    place->Node()->Add<DropPlace>();
    const auto card = AddWidget("Card", {200, 0, 100, 100});
    card->Node()->Add<Draggable>();
    AddWidget("Picture", {210, 10, 10, 10}, &card->Rectangle())->Node()->Add<DropPlace>();
    // Carries the card from its centre {250, 50} to the given point. A drag to {50, 50} shifts the
    // card by -200, so it lies exactly over the place from 0 to 100.
    const auto drag = [&](Vector2 to) {
        Press({250, 50});
        MoveTo(to);
        // The card follows the finger, so it covers the target.
        card->Rectangle().SetAnchoredPosition(card->Rectangle().AnchoredPosition() + to - Vector2{250, 50});
        Release();
        // Takes the shift back, because the next drag starts at {250, 50} again and must find the
        // card there.
        card->Rectangle().SetAnchoredPosition(card->Rectangle().AnchoredPosition() - to + Vector2{250, 50});
        return TakeHeard();
    };
    // The card is on top at the release, yet the place gets the drop. The drop comes before the
    // end of the drag.
    EXPECT_EQ(drag({50, 50}), "Card begin; Card drag; Place gets Card; Card end; ");
    EXPECT_EQ(drag({215, 15}), "Card begin; Card drag; Card end; ") << "An object can't be dropped on itself";
    Tap({250, 50});
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(PointersTest, EnterAndLeaveWithAllAbove) {
    const auto panel = AddWidget("Panel", {0, 0, 200, 200});
    panel->Node()->Add<Hoverable>();
    // A covers 0 to 50 and B covers 100 to 150 horizontally. Both lie within the panel, so going
    // from one to the other doesn't leave the panel.
    for (const auto* name : {"A", "B"})
        AddWidget(name, {*name == 'A' ? 0.0f : 100.0f, 0, 50, 50}, &panel->Rectangle())->Node()->Add<Hoverable>();
    const auto hover = [this](Vector2 to) {
        Input::ReportHover(to);
        Frame();
        return TakeHeard();
    };
    EXPECT_EQ(hover({10, 10}), "A enter; Panel enter; ");
    // The panel hears nothing here, since the pointer is still above one of its children. What is
    // left is told before what is entered.
    EXPECT_EQ(hover({110, 10}), "A exit; B enter; ");
    EXPECT_EQ(hover({390, 10}), "B exit; Panel exit; ");
}

TEST_F(PointersTest, FingersLeaveWhenTheyAreLifted) {
    AddWidget("Panel", {0, 0, 200, 200})->Node()->Add<Hoverable>();
    // A finger has no position before it touches the screen or after it is lifted, so the press
    // itself counts as entering and the release as leaving.
    Press({10, 10});
    EXPECT_EQ(TakeHeard(), "Panel enter; ");
    Release();
    EXPECT_EQ(TakeHeard(), "Panel exit; ");
}

TEST_F(PointersTest, HitWhatIsOnTop) {
    AddWidget("Below", {0, 0, 100, 100});
    const auto above = AddWidget("Above", {50, 0, 100, 100});
    EXPECT_EQ(HitAt({75, 50}), "Above");
    // Later siblings are drawn above earlier ones, so the first place puts this node below the
    // other.
    above->Node()->SetFirstSibling();
    EXPECT_EQ(HitAt({75, 50}), "Below");
    // The node is on top again, so the following checks show that each setting by itself lets the
    // point through to the node below.
    above->Node()->SetLastSibling();
    above->SetRaycastTarget(false);
    EXPECT_EQ(HitAt({75, 50}), "Below");
    above->SetRaycastTarget(true);
    above->Node()->Add<CanvasGroup>()->BlocksRaycasts = false;
    EXPECT_EQ(HitAt({75, 50}), "Below");
    above->Node()->Get<CanvasGroup>()->BlocksRaycasts = true;

    const auto popup = above->Node()->Add<Canvas>();
    popup->OverrideSorting = true;
    // By the order of siblings the node would be on top. With its own sorting order of -1 it must
    // lie below the canvas around it.
    popup->SortingOrder = -1;
    EXPECT_EQ(HitAt({75, 50}), "Below") << "The canvas has its own sorting order";
    popup->SortingOrder = 1;
    // Now the siblings say the opposite of the sorting order, and the sorting order must win.
    above->Node()->SetFirstSibling();
    EXPECT_EQ(HitAt({75, 50}), "Above");

    // Turned and scaled.
    above->Rectangle().SetLocalAngles({0, 0, 90});
    above->Rectangle().SetLocalScale({0.5f, 0.5f, 1});
    // The rectangle turns a quarter around its corner at {50, 0} and shrinks from 100 to 50 units.
    // It then covers 0 to 50 in both directions, so {20, 20} is inside and {60, 20}, which was
    // inside before, is not.
    EXPECT_EQ(HitAt({20, 20}), "Above");
    EXPECT_EQ(HitAt({60, 20}), "Below");
}

TEST_F(PointersTest, MaskHidesWhatLiesOutside) {
    const auto window = AddWidget("Window", {0, 0, 100, 100});
    window->Node()->Add<RectMask>();
    // The row reaches from 50 to 150, but the window ends at 100. The point {120, 75} lies in the
    // row and outside the window, so it must hit nothing.
    AddWidget("Row", {50, 50, 100, 100}, &window->Rectangle());
    EXPECT_EQ(HitAt({75, 75}), "Row");
    EXPECT_EQ(HitAt({120, 75}), "-");
}

TEST_F(PointersTest, CamerasCropAndOrder) {
    const auto addWorld = [&](const char* name, float depth, const Rect& viewport) {
        const auto camera = SceneNode::Create(name)->Add<Camera>();
        camera->IsOrthographic = true;
        // The size shrinks with the viewport, 150 for the full height and 37.5 for a quarter of
        // it, so a unit of the world is equally large on the screen in all three cameras.
        camera->OrthographicSize = 150 * viewport.height;
        camera->Depth = depth;
        camera->Viewport = viewport;
        camera->Node()->Transform()->SetLocalPosition({0, 0, -10});
        const auto world = SceneNode::Create(name)->Add<Canvas>();
        world->SetMode(CanvasMode::World);
        world->SetWorldCamera(camera);
        // The graphic is larger than the part that a camera shows, so the viewport and not the
        // edge of the graphic decides what is hit.
        AddRect(name, world->Node()->Add<RectTransform>(), {1000, 1000})->Node()->Add<Graphic>();
        return camera;
    };
    const auto header = addWorld("Header", 2, {0, 0.75f, 1, 0.25f});
    const auto list = addWorld("List", 3, {0, 0, 1, 0.75f});
    addWorld("Ground", 1, {0, 0, 1, 1});
    EXPECT_EQ(HitAt({200, 250}), "Header") << "The camera of the list shows only the lower part of the screen";
    // The viewports of the list and the ground both contain this point. The camera with the
    // greater depth is drawn later and wins, 3 against 1.
    EXPECT_EQ(HitAt({200, 200}), "List");
    EXPECT_EQ(Pointers::HitAt({200, 200}).camera, list);
    list->SetEnabled(false);
    EXPECT_EQ(HitAt({200, 200}), "Ground");
    // With an empty mask the camera shows no layer, so its canvas can't be hit although the camera
    // is still enabled.
    header->LayerMask = 0;
    EXPECT_EQ(HitAt({200, 250}), "Ground");
    // Scrolling moves the camera, so the same point of the screen shows another part of the content.
    list->SetEnabled(true);
    // The camera is now 5000 units above a graphic of 1000 units. It shows nothing at this point,
    // and the search must go on to the camera behind it.
    list->Node()->Transform()->SetLocalPosition({0, 5000, -10});
    EXPECT_EQ(HitAt({200, 200}), "Ground");
    // This widget belongs to the canvas of the fixture, which lies above everything that the
    // cameras show.
    AddWidget("Overlay", {0, 0, 400, 300});
    EXPECT_EQ(HitAt({200, 200}), "Overlay");
}

TEST_F(PointersTest, HitAScreenWithoutACameraWhereItIsDrawn) {
    const auto camera = SceneNode::Create("Main")->Add<Camera>();
    camera->Node()->SetTag("MainCamera");
    // The main camera draws only into the upper right quarter. If the canvas used it in place of
    // the camera it lacks, the point {20, 20} would be outside the viewport and hit nothing.
    camera->Viewport = {0.5f, 0.5f, 0.5f, 0.5f};
    ASSERT_EQ(Camera::Main(), camera);
    AddWidget("Button", {0, 0, 50, 50});
    canvas->SetMode(CanvasMode::ScreenCamera);
    EXPECT_EQ(HitAt({20, 20}), "Button");
}

TEST_F(PointersTest, SurviveWhatReceiversDo) {
    const auto button = AddWidget("Button", {0, 0, 100, 100});
    const auto tappable = button->Node()->Add<Tappable>();
    tappable->whenDown = [] { throw Exception("no luck"); };
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button click; ");
    // The exception is recorded once and doesn't stop the tap, which goes on to its click.
    EXPECT_EQ(errors.size(), 1u);
    errors.clear();
    // The pointers are turned off in the middle of a press. The button must still hear "up", or it
    // would stay pressed.
    tappable->whenDown = [] { Pointers::SetEnabled(false); };
    Press({50, 50});
    Release();
    EXPECT_EQ(TakeHeard(), "Button down; Button up; ") << "The press must end without a click";
    // The switch is global and would otherwise stay off for the rest of this test and for later
    // ones.
    Pointers::SetEnabled(true);
    // The node is destroyed while its own handler runs. It may hear neither "up" nor "click"
    // afterwards. The link is captured by value, so the action doesn't depend on the local
    // variable.
    tappable->whenDown = [node = button->Node()] { node->DestroyNow(); };
    Press({50, 50});
    Release();
    EXPECT_EQ(TakeHeard(), "Button down; ");
}

TEST_F(PointersTest, TapNothingForAMomentAfterTheScreenHasChanged) {
    const auto button = AddWidget("Button", {0, 0, 100, 100});
    button->Node()->Add<Tappable>();
    button->Node()->Add<Draggable>();
    Tap({50, 50});
    TakeHeard();
    TapGuard::OnScreenChange(TapGuard::Change::Requested);
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "");
    // The guard holds back taps only. A drag of 40 units still begins, but without the "down" that
    // normally comes first.
    Press({50, 50});
    MoveTo({90, 50});
    Release();
    EXPECT_EQ(TakeHeard(), "Button begin; Button drag; Button end; ");
    // The limit of 100 frames makes the test fail instead of running forever if the guard never
    // ends.
    for (int i = 0; i < 100 && TapGuard::Ignores({50, 50}); ++i) Frame();
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button click; ");
}

TEST_F(PointersTest, TapAgainOnlyWhatWasTapped) {
    AddWidget("Upgrade", {0, 0, 100, 100})->Node()->Add<Tappable>();
    // This button covers the other one and is twice as wide. Once it is destroyed, the same point
    // belongs to "Upgrade", which the player didn't mean to tap.
    const auto finish = AddWidget("Finish", {0, 0, 200, 100});
    finish->Node()->Add<Tappable>();
    Tap({50, 50});
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Finish down; Finish up; Finish click; Finish down; Finish up; Finish double click; ");
    finish->Node()->DestroyNow();
    for (int taps = 0; taps < 3; ++taps) {
        Frame(400);
        Tap({50, 50});
    }
    EXPECT_EQ(TakeHeard(), "") << "The player can't have seen yet that the button is gone";
    // One long frame lets the time pass without showing the player anything new, so it must not
    // end the wait. The loop further down draws 20 frames for the same two seconds.
    Frame(2000);
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "") << "No frame was drawn during these two seconds";
    AddWidget("Beside", {100, 0, 100, 100})->Node()->Add<Tappable>();
    Tap({150, 50});
    EXPECT_EQ(TakeHeard(), "Beside down; Beside up; Beside click; ");
    // This point was refused a moment ago. It is accepted now because the player has meanwhile
    // tapped a different button.
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Upgrade down; Upgrade up; Upgrade click; ");
    for (int i = 0; i < 20; ++i) Frame(100);  // The answer takes two seconds.
    AddWidget("Leave", {0, 0, 100, 100})->Node()->Add<Tappable>();
    Frame(100);
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "") << "The button has only just appeared";
    for (int i = 0; i < 10; ++i) Frame(100);
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Leave down; Leave up; Leave click; ");
}

TEST_F(PointersTest, TapNothingElseAtAButtonThatHasClosedItsScreen) {
    AddWidget("Mail", {0, 0, 200, 100})->Node()->Add<Tappable>();
    const auto finish = AddWidget("Finish", {0, 0, 100, 100})->Node();
    finish->Add<Tappable>();
    Tap({50, 50});
    finish->DestroyNow();
    TapGuard::OnScreenChange(TapGuard::Change::Left);
    const auto wait = [this](int seconds) {
        for (int i = 0; i < 10 * seconds; ++i) Frame(100);
    };
    // The wait ends between two and three seconds. It applies only to the place of the tap: {150,
    // 50} lies on the same "Mail" button and is free at once.
    wait(2);
    EXPECT_TRUE(TapGuard::Ignores({50, 50}));
    EXPECT_FALSE(TapGuard::Ignores({150, 50}));
    wait(1);
    EXPECT_FALSE(TapGuard::Ignores({50, 50}));
}

TEST_F(PointersTest, KnowWhenThePlayerPauses) {
    const auto wait = [this] {
        // These are 2.1 seconds in steps of 100 milliseconds.
        for (int i = 0; i < 21; ++i) Frame(100);
    };
    wait();
    EXPECT_TRUE(TapGuard::HasPlayerPaused());
    Press({50, 50});
    wait();
    EXPECT_FALSE(TapGuard::HasPlayerPaused()) << "The finger is still on the screen";
    Release();
    // The pause counts from the moment the finger is lifted, so the time during the press doesn't
    // help.
    EXPECT_FALSE(TapGuard::HasPlayerPaused());
    wait();
    EXPECT_TRUE(TapGuard::HasPlayerPaused());
}

TEST_F(PointersTest, TapAgainOnlyWhatStillMeansTheSame) {
    const auto button = AddWidget("Button", {0, 0, 100, 100})->Node();
    button->Add<Tappable>();
    Tap({50, 50});
    TakeHeard();
    for (int i = 0; i < 10; ++i) Frame(100);
    // The button stays the same but now does something else, so a quick further tap would have an
    // effect that the player doesn't expect.
    TapGuard::OnNewEffect(button);
    // The taps follow each other after 300 milliseconds, for six seconds in all. None gets
    // through, and only the full second without a tap below ends the wait.
    for (int taps = 0; taps < 20; ++taps) {
        Tap({50, 50});
        for (int i = 0; i < 3; ++i) Frame(100);
    }
    EXPECT_EQ(TakeHeard(), "");
    for (int i = 0; i < 10; ++i) Frame(100);
    Tap({50, 50});
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button click; ");
}

TEST_F(PointersTest, QuicklyTapOnlyTheSameButtonOfOtherRowsAfterTheyHaveMoved) {
    const auto list = AddWidget("List", {0, 0, 200, 300});
    list->Node()->Add<Draggable>();
    // This row takes no taps. Its node only tells the guard which button was used when the rows
    // moved.
    const auto claim = AddWidget("Claim", {0, 200, 200, 100}, &list->Rectangle())->Node();
    AddWidget("Claim", {0, 100, 200, 100}, &list->Rectangle())->Node()->Add<Tappable>();
    AddWidget("Go", {0, 0, 200, 100}, &list->Rectangle())->Node()->Add<Tappable>();
    AddWidget("Close", {200, 0, 100, 100})->Node()->Add<Tappable>();
    const auto tapAll = [&] {
        for (const Vector2 at : {Vector2{100, 150}, Vector2{100, 50}, Vector2{250, 50}}) Tap(at);
        return TakeHeard();
    };
    TapGuard::OnRowsMoved(claim);
    // The other "Claim" is accepted at once because it is the same button in another row. "Go" is
    // refused, as it may have slid under the finger, and "Close" lies outside the list.
    EXPECT_EQ(tapAll(), "Claim down; Claim up; Claim click; Close down; Close up; Close click; ");
    for (int i = 0; i < 10; ++i) Frame(100);
    EXPECT_EQ(tapAll(), "Claim down; Claim up; Claim click; Go down; Go up; Go click; "
                        "Close down; Close up; Close click; ");
}

TEST_F(PointersTest, WhoTapsOnHasSeenInTheEndWhatIsThere) {
    AddWidget("Next", {0, 0, 100, 100})->Node()->Add<Tappable>();
    const auto first = AddWidget("First", {0, 0, 100, 100})->Node();
    first->Add<Tappable>();
    Tap({50, 50});
    first->DestroyNow();
    TakeHeard();
    int taps = 0;
    // This local string hides the global one, which TakeHeard still reads and empties. The counter
    // includes the accepted tap, as it is raised before the condition ends the loop.
    for (std::string heard; heard.empty() && taps < 20; ++taps) {
        for (int i = 0; i < 3; ++i) Frame(100);
        Tap({50, 50});
        heard = TakeHeard();
    }
    // The third to seventh tap must get through. With 300 milliseconds of frames before each,
    // somebody who keeps tapping waits about one to two seconds.
    EXPECT_GT(taps, 2);
    EXPECT_LT(taps, 8);
}

class Focusable : public Implements<Component, IHandlesSelect, IHandlesDeselect, IHandlesSubmit, IHandlesMove> {
    VANTREL_OBJECT(Focusable)
public:
    void OnSelect() override { Hear(*this, "select"); }
    void OnDeselect() override { Hear(*this, "deselect"); }
    void OnSubmit() override { Hear(*this, "submit"); }
    void OnMove(MoveEvent& event) override { Hear(*this, event.direction.x > 0 ? "right" : "elsewhere"); }
};
VANTREL_TYPE(Focusable, Component)

TEST_F(PointersTest, KeysGoToTheSelected) {
    const auto field = AddWidget("Field", {0, 0, 100, 100});
    field->Node()->Add<Focusable>();
    // Nothing is selected yet, so this key must reach nobody. The comparison at the end would show
    // a "submit" before the "select".
    PressKey(InputKey::Enter);
    Pointers::Select(field->Node());
    PressKey(InputKey::Enter);
    PressKey(InputKey::Right);
    // A tap at the selected node keeps the selection and causes no second "select". The tap beside
    // it below clears the selection.
    Tap({50, 50});
    EXPECT_EQ(Pointers::Selected(), field->Node());
    Tap({300, 200});
    EXPECT_FALSE(Pointers::Selected());
    EXPECT_EQ(TakeHeard(), "Field select; Field submit; Field right; Field deselect; ");
}

TEST_F(PointersTest, NoChangeOfAFingerIsMissed) {
    AddWidget("Button", {0, 0, 100, 100})->Node()->Add<Tappable>();
    Input::ReportTouch(0, TouchPhase::Began, {50, 50});
    Input::ReportTouch(0, TouchPhase::Ended, {50, 50});
    // The finger touches, leaves and touches again before a single frame. Each frame may show only
    // one of these changes: the first frame the touch, the second the lifting with the click, the
    // third the new touch.
    Input::ReportTouch(0, TouchPhase::Began, {51, 50});
    Frame();
    EXPECT_EQ(Input::TouchCount(), 1);
    EXPECT_EQ(Input::TouchAt(0).phase, TouchPhase::Began);
    Frame();
    EXPECT_EQ(TakeHeard(), "Button down; Button up; Button click; ");
    Frame();
    EXPECT_EQ(Input::TouchAt(0).phase, TouchPhase::Began);
    Input::ReportTouch(0, TouchPhase::Moved, {60, 50});
    Input::ReportTouch(0, TouchPhase::Moved, {70, 50});
    Frame();
    // Movements within one frame are added up, in contrast to touches and liftings: from 51 to 70
    // makes 19.
    EXPECT_EQ(Input::TouchAt(0).delta, (Vector2{19, 0}));
}

}
}
