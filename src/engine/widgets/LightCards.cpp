#include "engine/widgets/LightCards.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/FrameStep.h"
#include "engine/graphics/UiMesh.h"
#include "engine/layout/RectTransform.h"
#include "engine/math/Color32.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/TextValue.h"
#include "engine/resources/BuiltIn.h"
#include "engine/resources/NamedValues.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Text.h"

namespace vantrel {

namespace {

/// The colour of light cards, and the colours of graphics on them.
struct Palette {
    struct Pair {
        Color32 dark, light;  // the colours on a dark and on a light ground
    };

    Color32 card{};
    std::vector<Pair> pairs;
    Link<Sprite> cardSprite, lightSprite;

    const Color32* Find(Color32 color) const {
        const auto found = std::ranges::find_if(pairs, [&](const Pair& pair) {
            return pair.dark.r == color.r && pair.dark.g == color.g && pair.dark.b == color.b;
        });
        return found == pairs.end() ? nullptr : &found->light;
    }
};

Palette ReadPalette() {
    Palette palette;
    const auto looks = BuiltIn::Load<NamedValues>("Config/Looks");
    if (!looks || !looks->Values || !looks->OnLight) return palette;
    const auto read = [](const String& text) {
        Color color;
        ReadText(Color::ThisType, text.View(), &color);
        return Color32(color);
    };
    if (const auto* card = looks->Values.Find("Card")) palette.card = read(*card);
    for (const auto& [name, value] : looks->OnLight)
        if (const auto* dark = looks->Values.Find(name)) palette.pairs.push_back({read(*dark), read(value)});
    palette.cardSprite = BuiltIn::Load<Sprite>("Surfaces/Card");
    palette.lightSprite = BuiltIn::Load<Sprite>("Surfaces/Body");
    return palette;
}

/// The colours are read when they are needed for the first time.
std::optional<Palette>& CurrentPalette() {
    static auto& palette = *new std::optional<Palette>();
    return palette;
}

const Palette& Colors() {
    auto& palette = CurrentPalette();
    if (!palette) palette = ReadPalette();
    return *palette;
}

/// Returns true if the node is a light card, false if it is another background, and nothing if it isn't behind `point`.
/// Pictures are only the background of texts.
std::optional<bool> IsLight(const SceneNode& node, Vector3 point, bool isText) {
    if (!node.IsActiveSelf()) return std::nullopt;
    const auto image = node.Get<Image>();
    if (!image || !image->IsActive() || !image->FillsCenter()) return std::nullopt;
    if (!isText && image->Sprite() && image->Type() == ImageType::Simple) return std::nullopt;
    const Color32 color = image->Color();
    if (color.a < 100 || (color != Color32(255, 255, 255) && Colors().Find(color))) return std::nullopt;
    const auto corners = image->Rectangle().WorldCorners();
    const auto [left, right] = std::minmax(corners[0].x, corners[2].x);
    const auto [bottom, top] = std::minmax(corners[0].y, corners[2].y);
    if (point.x < left || point.x > right || point.y < bottom || point.y > top) return std::nullopt;
    return color == Colors().card;
}

/// Looks for the nearest background behind the graphic: first among the siblings that are drawn before it, then on the
/// parent.
bool IsOnLight(const Graphic& graphic, bool isText) {
    const auto corners = graphic.Rectangle().WorldCorners();
    const Vector3 middle{(corners[0].x + corners[2].x) / 2, (corners[0].y + corners[2].y) / 2, 0};
    for (const auto* node = graphic.Node().Get(); const auto* parent = node->Parent().Get(); node = parent) {
        int32_t index = parent->ChildCount() - 1;
        while (index >= 0 && parent->Child(index).Get() != node) --index;
        for (--index; index >= 0; --index)
            if (const auto light = IsLight(*parent->Child(index), middle, isText)) return *light;
        if (const auto light = IsLight(*parent, middle, isText)) return *light;
    }
    return false;
}

}

VANTREL_FRAME_STEP(Reset, [] { CurrentPalette().reset(); })

const Link<Sprite>& LightCards::ShownSprite(const Image& image) {
    const auto& sprite = image.ShownSprite();
    const auto& colors = Colors();
    return sprite && sprite == colors.cardSprite && Color32(image.Color()) == colors.card ? colors.lightSprite : sprite;
}

Color LightCards::ShownColor(const Text& text) {
    const auto* light = Colors().Find(text.Color());
    return light && IsOnLight(text, true) ? Color(*light).WithAlpha(text.Color().a) : text.Color();
}

void LightCards::WhenColorChanges(const Graphic& graphic, const Color& wanted) {
    const auto card = Colors().card;
    if ((Color32(graphic.Color()) == card) == (Color32(wanted) == card)) return;
    for (const auto& each : graphic.Node()->GetAllBelow<Graphic>()) each->SetVerticesDirty();
}

bool LightCards::Adapt(const Graphic& graphic, UiMesh& mesh) {
    if (mesh.Vertices.empty() || Colors().pairs.empty()) return false;
    const bool isText = dynamic_cast<const Text*>(&graphic);
    const Color32 color = graphic.Color();
    if (!isText && (color == Color32(255, 255, 255) || !Colors().Find(color))) return false;
    if (!IsOnLight(graphic, isText)) return false;
    for (auto& vertex : mesh.Vertices)
        if (const auto* light = Colors().Find(vertex.color))
            vertex.color = {light->r, light->g, light->b,
                            static_cast<uint8_t>(isText ? vertex.color.a : light->a)};
    return isText;
}

}
