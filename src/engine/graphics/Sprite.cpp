/*
 * Creates sprites that cover a whole texture, and converts pixel rectangles to fractions of the
 * texture's size.
 */
#include "engine/graphics/Sprite.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Sprite, EngineAsset,
    FIELD(Texture),
    FIELD(Rect),
    FIELD(Pivot),
    FIELD(Border),
    FIELD(PixelsPerUnit))

Link<Sprite> Sprite::Of(const Link<vantrel::Texture>& texture) {
    const auto sprite = New<Sprite>();
    sprite->SetName(texture->Name());
    sprite->Texture = texture;
    sprite->Rect = {0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    return sprite;
}

Vector4 Sprite::Uv(const Vector4& inset) const noexcept {
    const auto* texture = Texture.Get();
    // Avoids a division by zero.
    if (!texture || texture->Width() == 0 || texture->Height() == 0) return {0, 0, 1, 1};
    const auto width = static_cast<float>(texture->Width()), height = static_cast<float>(texture->Height());
    // With a texture width of 200, `Rect.x` 50, `Rect.width` 100 and insets of 10, left is 60 /
    // 200 = 0.3 and right 140 / 200 = 0.7.
    return {(Rect.x + inset.x) / width, (Rect.y + inset.y) / height, (Rect.x + Rect.width - inset.z) / width,
            (Rect.y + Rect.height - inset.w) / height};
}

}
