/*
 * Checks three input controls without a screen: an emblem read from text, a quantity slider tied
 * to an input field, and a drop-down list. The slider test is one long sequence in which a step
 * starts from the value and range that the step before has left, so steps can't be moved or
 * removed on their own.
 */
#include "core/CoreFixture.h"

#include "screens/controls/AllianceEmblemContext.h"
#include "screens/controls/InputControls.h"
#include "screens/controls/QuantitySliders.h"

namespace vantrel {
namespace {

using ControlsTest = CoreFixture;

TEST_F(ControlsTest, EmblemsAreReadByTheOrderOfTheirNumbers) {
    struct Case {
        const char* text;
        int32_t background, logo, color;
    };
    // Numbers count by position, whatever their labels say. A fourth number is ignored and a
    // missing one stays -1. A number too large for int32_t ends the reading: after 99999999999 the
    // color stays -1 too, although a 3 follows.
    for (const auto& [text, background, logo, color] : std::initializer_list<Case>{
             {"bg:4,img:12,col:0", 4, 12, 0}, {"7 8 9 10", 7, 8, 9}, {"1", 1, -1, -1}, {"bg:", -1, -1, -1},
             {"bg:1,img:99999999999,col:3", 1, -1, -1}}) {
        AllianceEmblemData emblem;
        emblem.Parse(text);
        EXPECT_EQ(std::tuple(emblem.BackgroundId, emblem.LogoId, emblem.ColorId), std::tuple(background, logo, color))
            << text;
    }
    EXPECT_THROW(AllianceEmblemData().Parse(""), ArgumentException);
}

TEST_F(ControlsTest, FieldAndSliderFollowEachOtherWithinWhatThereIs) {
    const auto slider = New<SliderControlBaseContext>();
    slider->Set(10);
    // Positions between two whole numbers are rounded, so 6.6 selects 7.
    slider->SliderSelectorValue.Set(6.6);
    EXPECT_EQ(slider->Value(), 7);
    slider->InputSelectorValue.Set(4);
    EXPECT_EQ(slider->SliderSelectorValue, 4.0);
    // 99 and 100 follow each other so that the second has to be cut to 10 while the value is 10
    // already.
    for (const auto& [typed, kept] : {std::pair(99, 10), {100, 10}, {-3, 0}}) {
        slider->InputSelectorValue.Set(typed);
        EXPECT_EQ(slider->Value(), kept);
        EXPECT_EQ(slider->SliderSelectorValue, kept);
    }
    slider->SetValue(99);
    EXPECT_EQ(slider->Value(), 10);
    slider->IncreaseSelectedQuantity();
    EXPECT_EQ(slider->Value(), 10);
    slider->DecreaseSelectedQuantity();
    EXPECT_EQ(slider->Value(), 9);

    // The selected value stays if the range changes, unless it is outside of the new range.
    int32_t told = 0;
    slider->OnSelectedValueChanged.Subscribe([&](int32_t value) { told = value; });
    // The wider range leaves 9 selected, so the subscriber isn't told and its variable stays 0.
    slider->Set(12);
    EXPECT_EQ(slider->Value(), 9);
    EXPECT_EQ(told, 0);
    slider->Set(7);
    EXPECT_EQ(slider->Value(), 7);
    EXPECT_EQ(slider->SliderSelectorValue, 7.0);
    EXPECT_EQ(told, 7);
    EXPECT_FALSE(slider->CanIncrease);
    slider->Set(0);
    EXPECT_EQ(slider->Value(), 0);
    EXPECT_FALSE(slider->CanDecrease);

    // Some items are only sold in packs.
    slider->SetRange(5, 8);
    // The 0 left from before lies below the new minimum and is raised to 5.
    EXPECT_EQ(slider->Value(), 5);
    EXPECT_FALSE(slider->CanDecrease);
    slider->SliderSelectorValue.Set(2);
    EXPECT_EQ(slider->Value(), 5);

    slider->Unit = 10;
    slider->Set(40);
    slider->SliderSelectorValue.Set(27);
    // With a unit of 10, 27 goes down to 20 and not to the nearer 30. One step then adds a whole
    // unit.
    EXPECT_EQ(slider->Value(), 20);
    slider->IncreaseSelectedQuantity();
    EXPECT_EQ(slider->Value(), 30);
}

TEST_F(ControlsTest, AListShowsWhatWasChosenAndFallsBackToTheFirst) {
    const auto list = New<DropDownContext>("By {0}");
    // No entry has the index 3, so "name" with the index 5 is selected. "level" is at position 1
    // of the shown list, so the entry with the index 0 takes up no position there.
    list->Set({{"", 0}, {"name", 5}, {"level", 7}}, 3);
    EXPECT_EQ(list->CurrentValue.Value(), "By name");
    EXPECT_EQ(list->Index(), 5);
    int32_t told = -1;
    list->OnItemSelected.Subscribe([&] { told = list->Index(); });
    (*list->DropDownList)[1]->OnClickCallback();
    EXPECT_EQ(told, 7);
    EXPECT_EQ(list->CurrentValue.Value(), "By level");
    EXPECT_FALSE((*list->DropDownList)[0]->Selected);
}

}
}
