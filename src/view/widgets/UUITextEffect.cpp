/*
 * Turns marks in a text into shadows and outlines by drawing extra copies of the letters. `Parse`
 * removes the marks and records one style for each remaining UTF-16 unit. `ModifyMesh` looks up
 * these styles by letter position and rebuilds the mesh. Both share `_styles`, so the mesh must
 * belong to the text that was parsed last. `Refresh` discards the parsed result when the fields
 * change.
 */
#include "view/widgets/UUITextEffect.h"

#include <charconv>

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUITextEffect, Component, "Assets.Core.Views.EngineUI.UUITextEffect",
    FIELD(IsShadow), FIELD(ShadowColor), FIELD(ShadowDistance), FIELD(IsOutline), FIELD(OutlineColor),
    FIELD(OutlineDistance), FIELD(UseGraphicAlpha), METHOD(Refresh))

namespace {

template <class T>
bool TakeNumber(std::string_view& text, T& number, int base = 10) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    if (error != std::errc()) return false;
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return true;
}
bool Take(std::string_view& text, std::string_view expected) {
    if (!text.starts_with(expected)) return false;
    text.remove_prefix(expected.size());
    return true;
}

/// Reads a shadow or an outline such as "#RRGGBB#x#y>". The colour can also have two digits for the opacity.
bool TakeCopies(std::string_view& text, Color32& color, Vector2& distance) {
    // Works on a copy, so that a malformed mark changes none of the arguments and stays in the
    // text as normal characters.
    auto rest = text;
    uint32_t code = 0;
    int32_t x = 0, y = 0;
    if (!Take(rest, "#")) return false;
    const auto digits = rest.find('#');
    // The number must use up all digits. In "#12345g#" it stops at "g", so the next `Take` fails.
    if ((digits != 6 && digits != 8) || !TakeNumber(rest, code, 16) || !Take(rest, "#") || !TakeNumber(rest, x) ||
        !Take(rest, "#") || !TakeNumber(rest, y) || !Take(rest, ">"))
        return false;
    // Without digits for the opacity, the colour is opaque: ff0000 becomes ff0000ff.
    if (digits == 6) code = code << 8 | 255;
    const auto part = [code](int shift) { return static_cast<uint8_t>(code >> shift); };
    color = {part(24), part(16), part(8), part(0)};
    distance = {static_cast<float>(x), static_cast<float>(y)};
    text = rest;
    return true;
}

}

void UUITextEffect::Refresh() {
    // Without this, `Parse` would return early for the same text and keep the styles of the old
    // field values.
    _parsed = nullptr;
    if (const auto text = Node()->Get<Text>()) text->SetAllDirty();
}

String UUITextEffect::Parse(const String& text) {
    if (text == _parsed && !_parsed.IsNull()) return _shown;
    _parsed = text;
    _styles.clear();
    Style usual;
    if (IsShadow) usual.shadow = {ShadowColor, ShadowDistance};
    if (IsOutline) usual.outline = {OutlineColor, OutlineDistance};
    std::vector<Copies> shadows, outlines;
    bool isUsual = false;
    std::string shown;
    const auto takeTag = [&](std::string_view& rest) {
        Copies copies;
        for (auto* stack : {&shadows, &outlines}) {
            const bool isShadow = stack == &shadows;
            auto after = rest;
            if (Take(after, isShadow ? "<s=" : "<o=") && TakeCopies(after, copies.color, copies.distance)) {
                stack->push_back(copies);
                rest = after;
                return true;
            }
            if (!stack->empty() && Take(rest, isShadow ? "</s>" : "</o>")) {
                stack->pop_back();
                return true;
            }
        }
        const bool isMarked = !shadows.empty() || !outlines.empty();
        // The c mark counts only within an open shadow or outline, and not within another c mark.
        // Otherwise it stays visible.
        if (isMarked && !isUsual && Take(rest, "<c>")) return isUsual = true;
        if (!isUsual || !Take(rest, "</c>")) return false;
        isUsual = false;
        return true;
    };
    for (auto rest = text.ViewOrEmpty(); !rest.empty();) {
        if (rest.front() == '<' && !shown.ends_with('\\') && takeTag(rest)) continue;
        auto style = usual;
        // The innermost open mark wins over outer marks and over the fields. Closing it brings the
        // outer one back.
        if (!isUsual && !shadows.empty()) style.shadow = shadows.back();
        if (!isUsual && !outlines.empty()) style.outline = outlines.back();
        // The search starts at 1 because the first character can be a '<' that isn't a mark. From
        // 0, `next` would be 0 and the loop would never end.
        const auto next = std::min(rest.find('<', 1), rest.size());
        const auto part = rest.substr(0, next);
        _styles.resize(_styles.size() + static_cast<size_t>(Utf16::Length(part)), style);
        shown += part;
        rest.remove_prefix(next);
    }
    return _shown = shown;
}

void UUITextEffect::ModifyMesh(UiMesh& mesh) {
    if (_styles.empty()) return;
    // Each character of a text has four vertices.
    const auto letters = std::exchange(mesh.Vertices, {});
    mesh.Triangles.clear();
    const auto add = [&](size_t first, const Copies* copies, Vector2 way) {
        UiVertex corners[4];
        for (size_t i = 0; i < 4; ++i) {
            auto& corner = corners[i] = letters[first + i];
            if (!copies) continue;
            corner.position = corner.position + copies->distance * way;
            const auto alpha = UseGraphicAlpha ? corner.color.a : 255;
            corner.color = copies->color;
            // Multiplies the opacities: 128 for the copy and 128 for the letter give 128 * 128 /
            // 255 = 64.
            corner.color.a = static_cast<uint8_t>(copies->color.a * alpha / 255);
        }
        mesh.AddQuad(corners);
    };
    const auto styleOf = [&](size_t vertex) -> const Style& {
        // Letters beyond the last style use that style. With three styles, vertex 16 belongs to
        // letter 4 and gets style 2.
        return _styles[std::min(vertex / 4, _styles.size() - 1)];
    };
    // All shadows are added before the first letter, so that no shadow covers a neighbouring
    // letter.
    for (size_t i = 0; i + 4 <= letters.size(); i += 4)
        if (const auto& style = styleOf(i); style.shadow) add(i, &*style.shadow, {1, 1});
    for (size_t i = 0; i + 4 <= letters.size(); i += 4) {
        // An outline is four copies, shifted diagonally. They are added before their own letter,
        // which therefore lies on top of them.
        if (const auto& style = styleOf(i); style.outline)
            for (const Vector2 way : {Vector2{1, 1}, {-1, 1}, {1, -1}, {-1, -1}}) add(i, &*style.outline, way);
        add(i, nullptr, {});
    }
}

}
