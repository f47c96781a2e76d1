#include "engine/widgets/Text.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/FrameStep.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/Axis.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(Text, Graphic,
    FIELD(_text, "Text"),
    FIELD(_font, "Font"),
    FIELD(_fontSize, "FontSize"),
    FIELD(_fontStyle, "FontStyle"),
    FIELD(_anchor, "Anchor"),
    FIELD(_lineSpacing, "LineSpacing"),
    FIELD(_wraps, "Wraps"),
    FIELD(_overflowsDown, "OverflowsDown"),
    FIELD(_fitsSize, "FitsSize"),
    FIELD(_minSize, "MinSize"),
    FIELD(_maxSize, "MaxSize"))

namespace {

struct State {
    std::vector<Text*> active;
    uint32_t repackings = 0;
};
State& GetState() {
    static auto& state = *new State();
    return state;
}

/// The letters of a font are in one texture. If it has no space for a new letter, the font moves the other letters. All
/// texts then show wrong parts of the texture, so this function draws them again.
void UpdateMovedLetters() {
    auto& state = GetState();
    // Drawing the texts can add letters, which can move the others once more. After three attempts, leave the rest to
    // the next frame.
    for (int attempt = 0; attempt < 3 && state.repackings != Font::Repackings(); ++attempt) {
        state.repackings = Font::Repackings();
        for (auto* text : std::vector(state.active)) text->SetVerticesDirty();
        MeshQueue::MakeAll();
    }
}

}

VANTREL_FRAME_STEP(Meshes, &UpdateMovedLetters, 1)
VANTREL_FRAME_STEP(Reset, [] { GetState().active.clear(); })

void Text::WhenEnabled() {
    GetState().active.push_back(this);
    Graphic::WhenEnabled();
}

void Text::WhenDisabled() {
    std::erase(GetState().active, this);
    Graphic::WhenDisabled();
}

void Text::SetText(const String& text) {
    const auto wanted = String::IsNullOrEmpty(text) ? String("") : text;
    if (wanted == _text) return;
    _text = wanted;
    SetVerticesDirty();
    SetLayoutDirty();
}

const Link<Font>& Text::UsedFont() const { return _font ? _font : vantrel::Font::Default(); }

float Text::PixelsPerUnit() const {
    const auto* canvas = Canvas();
    return canvas ? canvas->ScaleFactor() : 1;
}

/// Returns the settings for arranging the text in a rectangle of this size.
TextSettings Text::SettingsFor(Vector2 extents) const {
    return {.Font = UsedFont(),
            .Size = _fontSize,
            .Style = _fontStyle,
            .Color = Color(),
            .Anchor = _anchor,
            .LineSpacing = _lineSpacing,
            .Wraps = _wraps,
            .OverflowsDown = _overflowsDown,
            .FitsSize = _fitsSize,
            .MinSize = _minSize,
            .MaxSize = _maxSize,
            .Extents = extents,
            .Pivot = Rectangle().Pivot(),
            .PixelsPerUnit = PixelsPerUnit()};
}

Link<Texture> Text::MainTexture() const {
    const auto& font = UsedFont();
    return font ? font->Texture() : nullptr;
}

LayoutSize Text::SizeOn(int32_t axis) const {
    // The width is needed first. The rectangle has no final size yet, so measure the text without automatic line
    // breaks. When the height is needed, the rectangle has its final width, and the text is measured with line breaks.
    const auto settings = SettingsFor(axis == HorizontalAxis ? Vector2() : Rectangle().Size());
    const auto text = GetText();
    const float pixels =
        axis == HorizontalAxis ? _layout.PreferredWidth(text, settings) : _layout.PreferredHeight(text, settings);
    // The text can shrink to 0 if there is no space. -1 leaves the flexible size to other components of the node.
    return {0, pixels / settings.PixelsPerUnit, -1};
}

std::vector<UiVertex> Text::OutlineVertices(float width) const {
    const float pixelsPerUnit = PixelsPerUnit();
    auto vertices = _layout.OutlineVertices(width * pixelsPerUnit);
    for (auto& vertex : vertices) vertex.position = vertex.position * (1 / pixelsPerUnit);
    return vertices;
}

/// Adds a small rectangle with a picture for each letter. The layout has computed its corners in pixels, so they are
/// converted to the units of the node.
void Text::FillMesh(UiMesh& mesh) {
    const auto settings = SettingsFor(Rectangle().Size());
    if (!_layout.Set(DrawnText(settings), settings)) return;
    const auto& vertices = _layout.Vertices();
    const float unitsPerPixel = 1 / settings.PixelsPerUnit;
    mesh.Vertices.reserve(vertices.size());
    mesh.Triangles.reserve(vertices.size() / 4 * 6);  // each rectangle has 4 corners and 2 triangles
    for (size_t i = 0; i + 4 <= vertices.size(); i += 4) {
        UiVertex corners[4];
        for (int corner = 0; corner < 4; ++corner) {
            corners[corner] = vertices[i + corner];
            corners[corner].position = corners[corner].position * unitsPerPixel;
        }
        mesh.AddQuad(corners);
    }
}

}
