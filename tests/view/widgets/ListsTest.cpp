/*
 * Scrolls long lists whose rows exist as nodes only near the window, and checks which rows can be
 * seen after each change. Fill replaces the numbers in the context, Settle plays enough frames for
 * the list to come to rest, and Seen then reads the visible numbers in the order of the screen.
 * Reading too early could show a state in between. The tests cover jumps to a row, the report that
 * the end is reached, and rows that come or go above the visible ones.
 */
#include "view/widgets/WidgetsFixture.h"

#include <array>
#include <numeric>

#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Text.h"
#include "view/layout/VirtualLayout.h"

namespace vantrel {
namespace {

class RowContext : public Context {
    VANTREL_OBJECT(RowContext)
    StringProperty Title;
    // Not registered as a field, since no page binds to it. Seen reads it to recognize the row.
    int32_t Number = 0;
    void Set(int32_t number) {
        Number = number;
        // Every third row has two lines, so the height of one row doesn't tell the height of the
        // next. The remainder is 0 for negative multiples of 3 too, so row -3 is also high.
        Title.Set(Format(number % 3 == 0 ? "{0} is\ntwice as high" : "{0}", number));
    }
};
VANTREL_TYPE(RowContext, Context, FIELD(Title))

class ListContext : public Context {
    VANTREL_OBJECT(ListContext)
    Child<ContextList<RowContext>> Rows;
    IntProperty Place;
    IntProperty Loaded;
};
VANTREL_TYPE(ListContext, Context, FIELD(Rows), FIELD(Place), FIELD(Loaded))

constexpr const char* Window = R"(
  - name: Window
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    RectMask:
    InteractableWidget:
    ScrollView: {Content: Content, Horizontal: false, Inertia: false}
    children:
      - name: Content
        RectTransform: {AnchorMin: [0, 1], AnchorMax: [1, 1], Pivot: [0.5, 1], SizeDelta: [0, 0]}
        VerticalLayoutGroup: {Spacing: 10, ChildAlignment: UpperCenter, ExpandsHeight: false, ExpandsWidth: false}
        SizeFitter: {Height: PreferredSize}
        children:
          - {from: Controls/Label, name: Title, Text: {Text: Above}}
)";
constexpr const char* Row = R"(
RectTransform: {SizeDelta: [900, 60]}
LayoutElement: {PreferredWidth: 900}
Image: {Color: "#2d3a46"}
VerticalLayoutGroup: {Padding: {Left: 10, Top: 5, Bottom: 5}}
children: [{name: Title, RectTransform: , Text: {FontSize: 40}, UUITextBinding: {Path: Title}}]
)";

class ListsTest : public WidgetsFixture<ListContext> {
protected:
    ListsTest() { folder->files["Row.yaml"] = Row; }

    void Fill(int32_t count, int32_t first = 0) {
        std::vector<int32_t> numbers(static_cast<size_t>(count));
        std::iota(numbers.begin(), numbers.end(), first);
        context->Rows->Set(numbers);
    }
    /// Returns the numbers of the visible rows, from top to bottom.
    std::string Seen(const Link<SceneNode>& list) {
        std::map<float, std::string> rows;
        for (const auto& row : list->Children()) {
            const auto* rect = RectTransform::Of(row.Get());
            // The middle in pixels of the screen, where y grows upward and the window is 300 high.
            // A row that is cut off still counts if its middle is visible.
            const auto middle = rect->ToWorld().Point(Vector3(rect->Rect().Center()));
            // The map sorts by its key: higher rows first, and within a line from left to right.
            // On this screen x / 1000 adds less than 1, too little to outweigh a line.
            if (row->IsActive() && middle.y > 0 && middle.y < 300)
                rows[-middle.y + middle.x / 1000] +=
                    std::to_string(static_cast<RowContext&>(*row->Get<ItemDataContext>()->Context()).Number);
        }
        std::string names;
        for (const auto& [place, name] : rows) names += name + " ";
        return names;
    }
    void Settle() {
        PlayFrames(40);
    }
};

TEST_F(ListsTest, RowsAreThereWhereTheyAreSeen) {
    Fill(1000);
    const auto page = Show(std::string(Window) + R"(
          - from: Controls/List
            name: Rows
            UUIVirtualLayoutController: {Template: !template Row}
            VirtualLayoutOnCameraBinding: {Path: Rows, ScrollPositionIndexPath: Place, LastIndex: Loaded}
)");
    const auto list = page->FindChild("Window/Content/Rows");
    Settle();
    EXPECT_EQ(Seen(list), "0 1 2 3 4 5 ");
    Press({200, 20});
    MoveTo({200, 60});
    MoveTo({200, 200});
    Release();
    Settle();
    EXPECT_EQ(Seen(list), "3 4 5 6 7 8 ");
    EXPECT_EQ(context->Loaded, 0);

    context->Place.Set(500);
    Settle();
    EXPECT_EQ(Seen(list), "500 501 502 503 504 505 506 ");
    ExpectLooksLike(drawing->Screen(), "List");
    // The rows above are higher than estimated. The visible rows must keep their place.
    const auto scroll = page->FindChild("Window")->Get<ScrollView>();
    // Scrolls up in small steps, each with a frame, so that rows come into sight little by little
    // and get their real height on the way.
    for (int i = 0; i < 10; ++i) {
        scroll->MoveBy({0, -100});
        Frame();
    }
    EXPECT_EQ(Seen(list), "489 490 491 492 493 494 495 ");

    context->Place.Set(999);
    Settle();
    EXPECT_EQ(Seen(list), "993 994 995 996 997 998 999 ");
    EXPECT_EQ(context->Loaded, 1000);
    EXPECT_LT(list->ChildCount(), 16);
    // Each time that the player reaches the end, the list loads the next page. An earlier attempt may have failed.
    int32_t asked = 0;
    // Counts only changes that end at 1000. Loaded is 1000 already, and going to 500 and back to
    // the end must report it exactly once more.
    context->Loaded.OnChange.Subscribe([&] { asked += context->Loaded == 1000; });
    for (const int32_t place : {500, 999}) {
        context->Place.Set(place);
        Settle();
    }
    EXPECT_EQ(asked, 1);

    // New rows above must not move the visible rows.
    scroll->MoveBy({0, -2000});
    Settle();
    const auto before = Seen(list);
    // The numbers are now -3 to 999. The known rows move down by three places, so an index alone
    // no longer finds the visible ones.
    Fill(1003, -3);
    Settle();
    EXPECT_EQ(Seen(list), before);

    Fill(2);
    Settle();
    EXPECT_EQ(Seen(list), "0 1 ");
    Fill(0);
    Settle();
    EXPECT_EQ(Seen(list), "");
    Fill(2);
    Settle();
    list->Get<IVirtualLayoutOnCameraController>()->SetCollectionContexts(nullptr);  // the list has lost its rows
    Settle();
    EXPECT_EQ(Seen(list), "");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(ListsTest, RowsWithoutAFixedHeightAreCreatedOnlyWhereTheyAreSeen) {
    std::string row = Row;
    // The 9 is the length of "[900, 60]". If the height of 0 were taken as the estimate, all 40
    // rows would seem to fit into the window, and the list would create them and report its end.
    folder->files["Row.yaml"] = row.replace(row.find("[900, 60]"), 9, "[900, 0]");
    Fill(40);
    const auto page = Show(std::string(Window) + R"(
          - from: Controls/List
            name: Rows
            UUIVirtualLayoutController: {Template: !template Row}
            VirtualLayoutOnCameraBinding: {Path: Rows, LastIndex: Loaded}
)");
    Settle();
    const auto list = page->FindChild("Window/Content/Rows");
    EXPECT_EQ(Seen(list), "0 1 2 3 4 5 ");
    EXPECT_LT(list->ChildCount(), 16);
    EXPECT_EQ(context->Loaded, 0);
}

TEST_F(ListsTest, VisibleRowsNeedNoScrolling) {
    Fill(1000);
    const auto page = Show(std::string(Window) + R"(
          - from: Controls/List
            name: Rows
            UUIVirtualLayoutController: {Template: !template Row, StaysIfVisible: true}
            VirtualLayoutOnCameraBinding: {Path: Rows, ScrollPositionIndexPath: Place}
)");
    const auto list = page->FindChild("Window/Content/Rows");
    const auto seenAfter = [&](int32_t place) {
        context->Place.Set(place);
        Settle();
        return Seen(list);
    };
    // Row 3 is in sight already, so nothing moves. Row 500 is not and comes to the top.
    EXPECT_EQ(seenAfter(3), "0 1 2 3 4 5 ");
    EXPECT_EQ(seenAfter(500), "500 501 502 503 504 505 506 ");
}

TEST_F(ListsTest, ChatsBeginAtTheBottom) {
    Fill(20);
    const auto page = Show(R"(
  - name: Window
    RectTransform: {SizeDelta: [1080, 600]}
    LayoutElement: {PreferredWidth: 1080, PreferredHeight: 600}
    ScrollView: {Content: Rows, Horizontal: false, HoldsBottom: true}
    children:
      - name: Rows
        RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 0], Pivot: [0.5, 0], SizeDelta: [0, 0]}
        UUIVirtualLayoutController: {Template: !template Row, Pivot: Bottom, Spacing: 10}
        SizeFitter: {Height: PreferredSize}
        VirtualLayoutOnCameraBinding: {Path: Rows}
)");
    const auto list = page->FindChild("Window/Rows");
    Settle();
    EXPECT_EQ(Seen(list), "13 14 15 16 17 18 19 ");
    Fill(21);
    Settle();
    // The view was at the bottom and stays there, so the new row 20 comes into sight.
    EXPECT_EQ(Seen(list), "13 14 15 16 17 18 19 20 ");
    // New messages must not move older ones that the player reads.
    page->FindChild("Window")->Get<ScrollView>()->MoveBy({0, -400});
    Frame();
    const auto before = Seen(list);
    Fill(23);
    Settle();
    EXPECT_EQ(Seen(list), before);
    // The same holds if older messages are loaded or removed.
    Fill(43, -20);
    Settle();
    EXPECT_EQ(Seen(list), before);
    Fill(20, 5);
    Settle();
    EXPECT_EQ(Seen(list), before);
    // Another conversation starts at its own position.
    Fill(50, 1000);
    Settle();
    // All numbers from 1000 to 1049 begin with 10, so any place in the new conversation is
    // accepted.
    EXPECT_EQ(Seen(list).substr(0, 2), "10");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(ListsTest, GridsFillTheirLines) {
    Fill(100);
    folder->files["Cell.yaml"] =
        "RectTransform: {SizeDelta: [300, 180]}\nImage: {Color: '#2d3a46'}\n"
        "children: [{name: Title, RectTransform: {SizeDelta: [290, 170]}, Text: {FontSize: 40}, UUITextBinding: {Path: Title}}]";
    const auto page = Show(std::string(Window) + R"(
          - from: Controls/Grid
            name: Cells
            UUIGridVirtualLayout: {Template: !template Cell}
            VirtualLayoutOnCameraBinding: {Path: Rows, ScrollPositionIndexPath: Place}
)");
    const auto list = page->FindChild("Window/Content/Cells");
    Settle();
    // Three cells of 300 fit side by side into 1080; four would need 1200.
    EXPECT_EQ(Seen(list), "0 1 2 3 4 5 6 7 8 ");
    context->Place.Set(50);
    Settle();
    // Cell 50 is the last in its line, and lines stay whole: this one begins with 16 * 3 = 48.
    EXPECT_EQ(Seen(list), "48 49 50 51 52 53 54 55 56 ");
    ExpectLooksLike(drawing->Screen(), "Grid");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

}
}
