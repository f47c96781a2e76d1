/*
 * Checks the shift of hue, saturation and lightness twice: as arithmetic on single colours, and as
 * the look and state of components on a page. The page is described as text, shown by the fixture
 * and compared with the look named Images. After that the context's property and a pointer event
 * change the shifts. These steps come after the picture, because they change what the page shows.
 */
#include "view/widgets/WidgetsFixture.h"

#include "extras/widgets/Images.h"
#include "extras/widgets/PointerLooks.h"

namespace vantrel {
namespace {

class ImagesContext : public Context {
    VANTREL_OBJECT(ImagesContext)
    BoolProperty CanBuy;
    IntProperty Preset{1};
};
VANTREL_TYPE(ImagesContext, Context, FIELD(CanBuy), FIELD(Preset))

class ImagesTest : public WidgetsFixture<ImagesContext> {};

TEST_F(ImagesTest, ColoursAreShifted) {
    // The shift is hue in degrees, then saturation and lightness in percent. Hue goes round the
    // circle: blue lies at 240, so -240 brings it to 0, which is red. Full red has a lightness of
    // one half, so without saturation it becomes 127.5, rounded to 128. Grey has no saturation to
    // raise and stays grey.
    const struct {
        Color32 color;
        Vector3 hsl;
        Color32 shifted;
    } cases[] = {
        {{200, 100, 50, 7}, {0, 0, 0}, {200, 100, 50, 7}},
        {{255, 0, 0}, {120, 0, 0}, {0, 255, 0}},
        {{0, 0, 255}, {-240, 0, 0}, {255, 0, 0}},
        {{255, 0, 0}, {0, -100, 0}, {128, 128, 128}},
        {{100, 100, 100}, {90, 100, 0}, {100, 100, 100}},
        {{100, 100, 100}, {0, 0, 100}, {255, 255, 255}},
        {{200, 100, 50}, {0, 0, -100}, {0, 0, 0}},
    };
    for (const auto& [color, hsl, shifted] : cases) {
        const auto result = HslHelper::Shift(color, hsl);
        // Rounding may move a channel by one, but alpha has to come through unchanged.
        EXPECT_TRUE(std::abs(result.r - shifted.r) <= 1 && std::abs(result.g - shifted.g) <= 1 &&
                    std::abs(result.b - shifted.b) <= 1 && result.a == shifted.a)
            << int(result.r) << " " << int(result.g) << " " << int(result.b);
    }
}

TEST_F(ImagesTest, AreGreyTurnedMaskedAndMirrored) {
    const auto page = Show(R"(
  - name: Row
    RectTransform: {SizeDelta: [1080, 500]}
    HorizontalLayoutGroup: {Spacing: 10, ExpandsWidth: false, ExpandsHeight: false, ControlsWidth: false, ControlsHeight: false}
    children:
      - {name: Plain, RectTransform: {SizeDelta: [200, 200]}, ImageWithHSL: {Sprite: Pictures/Buildings/122Normal}}
      - name: Grey
        RectTransform: {SizeDelta: [200, 200]}
        ImageWithHSL: {Sprite: Pictures/Buildings/122Normal}
        HslController:
        UUIButtonDisableHsvBinding: {Path: CanBuy}
      - name: Turned
        RectTransform: {SizeDelta: [200, 200]}
        ImageWithHSL: {Sprite: Pictures/Buildings/122Normal, FlipType: Horizontal}
        HslController: {Presets: [[0, 0, 0], [120, 0, 0]]}
        UUIMultiHsvBinding: {Path: Preset, Controller: .}
      - {name: Masked, RectTransform: {SizeDelta: [200, 200]}, MaskableImage: {Sprite: Pictures/Buildings/116Normal, DefaultMask: Pictures/Buildings/122Normal}}
      - {name: Framed, RectTransform: {SizeDelta: [200, 200]}, Image: {Color: "#2d3a46"}, CustomFrame: {EffectColor: "#ffd479", EffectDistance: [-8, -4]}}
)");
    PlayFrames(20);
    ExpectLooksLike(drawing->Screen(), "Images");
    const auto grey = page->FindChild("Row/Grey")->Get<ImageWithHSL>();
    // CanBuy hasn't been set yet, and the binding answers that by taking all saturation away.
    EXPECT_EQ(grey->HslWide(), Vector3(0, -100, 0));
    context->CanBuy.Set(true);
    Frame();
    EXPECT_EQ(grey->HslWide(), Vector3());

    const auto plain = page->FindChild("Row/Plain");
    const auto hover = plain->Add<UUIElementHoverHsv>();
    hover->IgnoreDisabled = true;
    PointerEvent event;
    hover->OnPointerEnter(event);
    EXPECT_EQ(plain->Get<ImageWithHSL>()->HslWide(), hover->HSL);
    // No exit event is sent, so hiding the node alone has to take the hover shift back.
    plain->SetActive(false);
    EXPECT_EQ(plain->Get<ImageWithHSL>()->HslWide(), Vector3());
    // The streamed part runs only if the check fails, so errors[0] isn't read from an empty list.
    EXPECT_TRUE(errors.empty()) << errors[0];
}

}
}
