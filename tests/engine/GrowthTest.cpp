/*
 * Measures how the time for a frame's work grows when a list gets ten times as long, and fails if
 * it grows by more than the limit in MostForTen. In each case a factory builds the list for a
 * given count and returns the action to repeat, so the building is kept apart from the repeated
 * work.
 */
#include "engine/ScreenFixture.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/widgets/Text.h"
#include "support/Growth.h"

namespace vantrel {
namespace {

using GrowthTest = ScreenFixture;

// Players that have played for years have ten times as much of everything.
TEST_F(GrowthTest, TenTimesMoreTakeTenTimesAsLong) {
    Drawing::Use(New<SoftwareDrawing>());
    const auto addRows = [&](int32_t count) {
        const auto list = AddRect("List", screen);
        const auto group = list->Node()->Add<VerticalLayoutGroup>();
        group->SetExpandsHeight(false);
        for (int32_t i = 0; i < count; ++i) {
            const auto row = AddRect("Row", list, {50, 20});
            row->Node()->Add<Graphic>();
            AddRect("Name", row)->Node()->Add<Text>()->SetText("Sector");
        }
        // Lays out and draws the new list once, so that the action starts from a settled screen.
        Frame();
        return list;
    };
    EXPECT_LT(TimesAsLong(100, [&](int32_t count) {
        return [this, list = addRows(count), width = 50.0f]() mutable {
            // The width switches between 100 and 50. With an unchanged size there might be nothing
            // to lay out.
            list->SetSize(0, width = 150 - width);
            Frame();
        };
    }), MostForTen) << "to lay out a list";
    EXPECT_LT(TimesAsLong(100, [&](int32_t count) {
        return [this, list = addRows(count), place = 0.0f]() mutable {
            // The place switches between 1 and 0, so the list moves each time.
            list->SetPosition({place = 1 - place, 0, 0});
            Frame();
        };
    }), MostForTen) << "to draw what moves";
    EXPECT_LT(TimesAsLong(100, [&](int32_t count) {
        return [this, list = addRows(count)] {
            const auto copy = list->Node()->Clone(screen->Node());
            Frame();
            copy->DestroyNow();
            // This frame includes the work that follows the removal, and the next repetition
            // starts without the copy.
            Frame();
        };
    }), MostForTen) << "to open and close a screen";
}

}
}
