/*
 * Checks how bound values become text: composed by a format, written with the separators of the
 * language, limited while the player types, and shortened with dots when a line is too long. Shown
 * builds a page with one label and returns its text after a frame, so the context must be filled
 * before the call. Tests with an input field keep the page, because they go on to type or to
 * change the context.
 */
#include "view/widgets/WidgetsFixture.h"

#include "core/AppModel.h"
#include "engine/input/Input.h"
#include "engine/widgets/InputField.h"
#include "services/settings/SettingsManager.h"
#include "support/Growth.h"
#include "support/TestFolder.h"
#include "view/widgets/UUIText.h"

namespace vantrel {
namespace {

class TextsContext : public Context {
    VANTREL_OBJECT(TextsContext)
    IntProperty Count{3};
    IntProperty Most{10};
    DoubleProperty Part{2.5};
    StringProperty Name;
};
// The Path, Paths and MaxPath entries of the pages use the names listed here.
VANTREL_TYPE(TextsContext, Context, FIELD(Count), FIELD(Most), FIELD(Part), FIELD(Name))

class TextsTest : public WidgetsFixture<TextsContext> {
protected:
    // Each call loads a new page with a new binding, so the text follows the context and the
    // language of that moment.
    std::string Shown(const std::string& bindings) {
        const auto page = Show("  - {name: Label, RectTransform: , Text: , " + bindings + "}");
        return std::string(page->FindChild("Label")->Get<Text>()->GetText().View());
    }
};

TEST_F(TextsTest, ValuesAreComposed) {
    context->Name.Set("Ann");
    EXPECT_EQ(Shown("UUITextMultiBinding: {Paths: [Name, Count], Format: '{0} has {1}'}"), "Ann has 3");
}

TEST_F(TextsTest, LargeNumbersHaveCommasWhereNobodyTypesThem) {
    const TestFolder preferences;  // The preferences contain the language.
    context->Count.Set(-12004);
    EXPECT_EQ(Shown("UUITextBinding: {Path: Count, Format: '{0} left'}"), "-12,004 left");
    EXPECT_EQ(Shown("UUITextMultiBinding: {Paths: [Count, Most], Format: '{0} / {1}'}"), "-12,004 / 10");
    const auto page = Show("  - {name: Number, RectTransform: , InputField: , UUITextBinding: {Path: Count}}");
    const auto input = page->FindChild("Number")->Get<InputField>();
    // A field that can be edited gets bare digits, both at first and after the context changes.
    EXPECT_EQ(input->Text(), "-12004");
    context->Count.Set(1500);
    EXPECT_EQ(input->Text(), "1500");
}

TEST_F(TextsTest, FractionsAreWrittenAsInThePlayersLanguage) {
    const TestFolder preferences;
    EXPECT_EQ(Shown("UUITextBinding: {Path: Part, Format: '+{0}%'}"), "+2.5%");
    // The language changes the number alone: 2.5 becomes 2,5, while the plus and the percent sign
    // come from the format.
    AppModel::Settings().SaveLocale(Culture::Of("de-DE"));
    EXPECT_EQ(Shown("UUITextBinding: {Path: Part, Format: '+{0}%'}"), "+2,5%");
}

TEST_F(TextsTest, TypedNumbersStopAtTheMost) {
    const TestFolder preferences;  // The preferences contain the language.
    const auto page = Show(
        "  - {name: Number, RectTransform: , InputField: {Content: Integer}, UUINumericTextBinding: {Path: Count, MaxPath: Most}}");
    const auto input = page->FindChild("Number")->Get<InputField>();
    input->Activate();
    Frame();
    // The steps build on each other in one field. The 7 takes the place of the bound 3, since 37
    // would have become 10. The 5 then makes 75, which is above Most and becomes 10. The last step
    // is far beyond an int32_t and must end at 10 too, without an error.
    const struct {
        const char* typed;
        const char* shown;
        int32_t count;
    } steps[] = {{"7", "7", 7}, {"5", "10", 10}, {"999999999999", "10", 10}};
    for (const auto& [typed, shown, count] : steps) {
        Input::ReportText(typed);
        Frame();
        EXPECT_EQ(input->Text(), shown);
        EXPECT_EQ(context->Count, count);
    }
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(TextsTest, NoMoreLinesAreTypedThanFit) {
    const auto page = Show(
        "  - {name: Letter, RectTransform: , InputField: {Lines: MultiNewLine}, InputLinesLimiter: {MaxLineCount: 2}}");
    const auto input = page->FindChild("Letter")->Get<InputField>();
    input->Activate();
    Frame();
    // The text arrives in one piece. What would start a third line is dropped together with its
    // line break.
    Input::ReportText("a\nb\nc");
    Frame();
    EXPECT_EQ(input->Text(), "a\nb");
}

TEST_F(TextsTest, LongOnesEndWithDots) {
    const auto line =
        Show(
            "  - {name: Line, RectTransform: {SizeDelta: [300, 60]}, LayoutElement: {PreferredWidth: 300, PreferredHeight: 60, FlexibleWidth: 0, FlexibleHeight: 0}, UUIText: {Text: A name of one long line, FontSize: 44, Wraps: false, Ellipsis: true}}")
            ->FindChild("Line")
            ->Get<UUIText>();
    // The text has 23 characters, so fewer than 20 means that it was cut, and more than 5 that a
    // readable part is left.
    EXPECT_LT(line->Layout().Characters().size(), 20u);
    EXPECT_GT(line->Layout().Characters().size(), 5u);
    line->SetMaxChars(6);
    line->SetText("Everything");
    // The limit is applied when a text is set: Everything became its first 6 letters and three
    // dots. A limit of 8 set afterwards neither brings letters back nor cuts these 9 characters
    // again.
    line->SetMaxChars(8);
    EXPECT_EQ(line->GetText(), "Everyt...");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

/// Other players can write very long texts. Texts with letters from several fonts take the longest to arrange.
TEST_F(TextsTest, ShorteningATenTimesLongerTextTakesTenTimesAsLong) {
    const auto line =
        Show(
            "  - {name: Line, RectTransform: {SizeDelta: [300, 60]}, LayoutElement: {PreferredWidth: 300, PreferredHeight: 60, FlexibleWidth: 0, FlexibleHeight: 0}, UUIText: {FontSize: 44, Wraps: false, Ellipsis: true}}")
            ->FindChild("Line")
            ->Get<UUIText>();
    EXPECT_LT(TimesAsLong(100, [&](int32_t count) {
        std::string text;
        // Each round adds five letters of five different scripts, hence the step of 5.
        for (int32_t i = 0; i < count; i += 5) text += "aж世اก";
        // The returned function keeps its own copy of the text, because the local one is gone when
        // it runs. It adds a dot on each call, so no call sets the text that the line already has.
        return [&, text]() mutable {
            line->SetText(text += '.');
            Frame();
        };
    }), MostForTen);
    EXPECT_GT(line->Layout().Characters().size(), 5u);
}

}
}
