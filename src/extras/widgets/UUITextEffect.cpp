#include "extras/widgets/UUITextEffect.h"

#include <charconv>

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUITextEffect, Component,
    FIELD(IsShadow), FIELD(ShadowColor), FIELD(ShadowDistance), FIELD(IsOutline), FIELD(OutlineColor),
    FIELD(OutlineDistance), FIELD(UseGraphicAlpha), METHOD(Refresh))

namespace {

template <class T>
bool ReadNumber(std::string_view& text, T& number, int base = 10) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    if (error != std::errc()) return false;
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    return true;
}
bool SkipIfNext(std::string_view& text, std::string_view expected) {
    if (!text.starts_with(expected)) return false;
    text.remove_prefix(expected.size());
    return true;
}

/// Reads the end of an opening tag, for example "#ff0000#1#-1>" of "<s=#ff0000#1#-1>". It consists of the colour and
/// the distance to the right and upwards. The colour can have two more digits for the opacity. Returns false if the tag
/// is invalid.
bool ReadEffect(std::string_view& text, Color32& color, Vector2& distance) {
    // If the tag is invalid, `text` must not change, because the player then sees the tag as normal text.
    auto rest = text;
    uint32_t code = 0;
    int32_t x = 0, y = 0;
    if (!SkipIfNext(rest, "#")) return false;
    const auto digits = rest.find('#');
    if ((digits != 6 && digits != 8) || !ReadNumber(rest, code, 16) || !SkipIfNext(rest, "#") || !ReadNumber(rest, x) ||
        !SkipIfNext(rest, "#") || !ReadNumber(rest, y) || !SkipIfNext(rest, ">"))
        return false;
    // Without an opacity, the colour is opaque.
    if (digits == 6) code = code << 8 | 255;
    const auto part = [code](int shift) { return static_cast<uint8_t>(code >> shift); };
    color = {part(24), part(16), part(8), part(0)};
    distance = {static_cast<float>(x), static_cast<float>(y)};
    text = rest;
    return true;
}

}

void UUITextEffect::Refresh() {
    _parsed = nullptr;
    if (const auto text = Node()->Get<Text>()) text->SetAllDirty();
}

/// Returns the text without tags, and stores the effects of each character in `_styles`. "<s=...>" begins a shadow and
/// "<o=...>" an outline. "<c>" begins a part that ignores the tags around it.
String UUITextEffect::Parse(const String& text) {
    if (text == _parsed && !_parsed.IsNull()) return _shown;
    _parsed = text;
    _styles.clear();
    Style defaultStyle;
    if (IsShadow) defaultStyle.shadow = {ShadowColor, ShadowDistance};
    if (IsOutline) defaultStyle.outline = {OutlineColor, OutlineDistance};
    std::vector<Effect> shadows, outlines;
    bool isWithoutEffect = false;
    std::string visibleText;
    // Removes the tag at the beginning of `rest`. Returns false if there is none.
    const auto readTag = [&](std::string_view& rest) {
        Effect effect;
        // Effects can lie within each other. A letter gets the innermost shadow and the innermost outline.
        for (auto* stack : {&shadows, &outlines}) {
            const bool isShadow = stack == &shadows;
            auto after = rest;
            if (SkipIfNext(after, isShadow ? "<s=" : "<o=") && ReadEffect(after, effect.color, effect.distance)) {
                stack->push_back(effect);
                rest = after;
                return true;
            }
            if (!stack->empty() && SkipIfNext(rest, isShadow ? "</s>" : "</o>")) {
                stack->pop_back();
                return true;
            }
        }
        // Outside of effects, "<c>" is normal text.
        const bool hasEffect = !shadows.empty() || !outlines.empty();
        if (hasEffect && !isWithoutEffect && SkipIfNext(rest, "<c>")) return isWithoutEffect = true;
        if (!isWithoutEffect || !SkipIfNext(rest, "</c>")) return false;
        isWithoutEffect = false;
        return true;
    };
    for (auto rest = text.ViewOrEmpty(); !rest.empty();) {
        // A "<" behind a backslash doesn't begin a tag. The player sees both characters.
        if (rest.front() == '<' && !visibleText.ends_with('\\') && readTag(rest)) continue;
        auto style = defaultStyle;
        if (!isWithoutEffect && !shadows.empty()) style.shadow = shadows.back();
        if (!isWithoutEffect && !outlines.empty()) style.outline = outlines.back();
        // Add the text up to the next "<", which may begin a tag.
        const auto next = std::min(rest.find('<', 1), rest.size());
        const auto part = rest.substr(0, next);
        _styles.resize(_styles.size() + static_cast<size_t>(Utf16::Length(part)), style);
        visibleText += part;
        rest.remove_prefix(next);
    }
    return _shown = visibleText;
}

/// Adds the shadows and outlines to the mesh of the text. Later parts of a mesh cover earlier ones. So all shadows come
/// first, and then each letter after its outline.
void UUITextEffect::ModifyMesh(UiMesh& mesh) {
    if (_styles.empty()) return;
    // Each letter has four vertices. So the letter at vertex `i` has the style `_styles[i / 4]`.
    const auto letters = std::exchange(mesh.Vertices, {});
    mesh.Triangles.clear();
    // Adds a letter to the mesh. If `effect` isn't null, the letter is moved by the distance of the effect and has its
    // colour.
    const auto addLetter = [&](size_t first, const Effect* effect, Vector2 direction) {
        UiVertex corners[4];
        for (size_t i = 0; i < 4; ++i) {
            auto& corner = corners[i] = letters[first + i];
            if (!effect) continue;
            corner.position = corner.position + effect->distance * direction;
            const auto alpha = UseGraphicAlpha ? corner.color.a : 255;
            corner.color = effect->color;
            corner.color.a = static_cast<uint8_t>(effect->color.a * alpha / 255);
        }
        mesh.AddQuad(corners);
    };
    const auto styleOf = [&](size_t vertex) -> const Style& {
        return _styles[std::min(vertex / 4, _styles.size() - 1)];
    };
    for (size_t i = 0; i + 4 <= letters.size(); i += 4)
        if (const auto& style = styleOf(i); style.shadow) addLetter(i, &*style.shadow, {1, 1});
    for (size_t i = 0; i + 4 <= letters.size(); i += 4) {
        if (const auto& style = styleOf(i); style.outline)
            // An outline consists of four copies of the letter. Each is moved diagonally in another direction.
            for (const Vector2 direction : {Vector2{1, 1}, {-1, 1}, {1, -1}, {-1, -1}})
                addLetter(i, &*style.outline, direction);
        addLetter(i, nullptr, {});
    }
}

}
