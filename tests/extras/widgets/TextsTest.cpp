/*
 * Tests how texts are composed from bound values and how markup for outlines and shadows is parsed
 * and drawn. Formats and parsing are compared as strings, while cutting with dots and the effects
 * themselves are compared as a picture.
 */
#include "engine/widgets/Text.h"
#include "extras/widgets/UUITextEffect.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class TextsContext : public Context {
    VANTREL_OBJECT(TextsContext)
    IntProperty Count{3};
    StringProperty Name{"Ann"};
};
VANTREL_TYPE(TextsContext, Context, FIELD(Count), FIELD(Name))

using TextsTest = WidgetsFixture<TextsContext>;

TEST_F(TextsTest, ValuesHaveTheirOwnFormats) {
    // A format without a placeholder, such as none, is passed over in favour of the plain value
    // unless AllowFormatWithoutVariable is set. The cyclic case formats in turns: '{0} {{0}}' with
    // Ann gives 'Ann {0}', and that with 3 gives 'Ann 3'.
    const struct {
        const char* binding;
        const char* text;
    } cases[] = {
        {"UUITextMultiBindingWithParams: {Paths: [Name, Count], Format: '{0} {1}', StringFormats: ['<{0}>', none]}",
         "<Ann> 3"},
        {"UUITextMultiBindingWithParams: {Paths: [Name, Count], Format: '{0} {1}', StringFormats: ['<{0}>', none], AllowFormatWithoutVariable: true}",
         "<Ann> none"},
        {"UUITextMultiBindingWithParams: {Paths: [Name], Format: '{0} {1}', StringFormats: ['{0}', more], UseFormatsWithoutValues: true}",
         "Ann more"},
        {"UUITextMultiBindingWithParams: {Paths: [Name, Count], Format: '{0} {{0}}', UsePathsCyclically: true}",
         "Ann 3"},
    };
    for (const auto& [binding, text] : cases) {
        const auto page = Show(std::string("  - {name: Label, RectTransform: , Text: , ") + binding + "}");
        EXPECT_EQ(page->FindChild("Label")->Get<Text>()->GetText(), text) << binding;
    }
}

TEST_F(TextsTest, MarkupIsTakenOut) {
    // One effect serves all cases, so Parse must not carry anything over from the text before.
    const auto effect = SceneNode::Create("Label")->Add<UUITextEffect>();
    // Only complete tags vanish. A colour with five digits or a letter beyond f, an unknown tag, a
    // missing end or a closing tag without an opening one leaves the text as it is. A backslash
    // before a tag keeps the tag, and stays itself.
    const struct {
        const char* text;
        const char* shown;
    } cases[] = {
        {"a<s=#000000#2#-2>b</s>c", "abc"},
        {"<o=#ff000080#1#1>ж<c>d</c></o>", "жd"},
        {"1 < 2</s> <x=#000000#1#1>", "1 < 2</s> <x=#000000#1#1>"},
        {"<s=#00000#2#-2>b", "<s=#00000#2#-2>b"},
        {"<s=#00000g#2#-2>b", "<s=#00000g#2#-2>b"},
        {"\\<s=#000000#2#-2>", "\\<s=#000000#2#-2>"},
        {"<s=#000000#2", "<s=#000000#2"},
        {"", ""},
    };
    for (const auto& [text, shown] : cases) EXPECT_EQ(effect->Parse(text), shown);
}

TEST_F(TextsTest, LongOnesEndWithDotsAndSomeHaveOutlines) {
    Show(R"(
  - {name: Cut, RectTransform: {SizeDelta: [600, 60]}, LayoutElement: {PreferredWidth: 600, PreferredHeight: 60, FlexibleHeight: 0}, UUIText: {Text: Everything that doesn't fit its place is cut, FontSize: 44, Ellipsis: true}}
  - {name: Marked, RectTransform: , LayoutElement: {PreferredWidth: 1000}, UUITextEffect: {IsShadow: true, ShadowColor: "#3c6e47", ShadowDistance: [4, -4]}, UUIText: {Text: 'Plain <o=#8a3b34#4#4>outlined <c>plain</c></o> <s=#ff0000#8#8>red</s>', FontSize: 80}}
)");
    ExpectLooksLike(drawing->Screen(), "Texts");
    EXPECT_TRUE(errors.empty()) << errors[0];
}

}
}
