#pragma once

#include "engine/graphics/Texture.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector4.h"

namespace vantrel {

/// A part of a texture that is used as one picture.
class Sprite final : public EngineAsset {
    VANTREL_OBJECT(Sprite)
public:
    Link<vantrel::Texture> Texture;
    /// The part of the texture that the sprite shows, in pixels.
    vantrel::Rect Rect;
    /// A `SpriteRenderer` draws the sprite so that this point of it lies at the position of the node. (0, 0) is the
    /// lower left corner of the sprite and (1, 1) the upper right one.
    Vector2 Pivot{0.5f, 0.5f};
    /// The widths of the left, bottom, right and top edge, in pixels. An image of the type `ImageType::Sliced`
    /// stretches only the part between these edges.
    Vector4 Border;
    float PixelsPerUnit = 100;

    Vector2 Size() const noexcept { return Rect.Size(); }
    bool HasBorder() const noexcept { return Border != Vector4(); }
    /// The left, bottom, right and top side of the sprite in the texture, from 0 to 1.
    Vector4 OuterUv() const noexcept { return Uv({}); }
    /// Like `OuterUv`, but for the middle part of the sprite, which excludes the edges in `Border`.
    Vector4 InnerUv() const noexcept { return Uv(Border); }

    /// Creates a sprite from a whole texture.
    static Link<Sprite> Of(const Link<vantrel::Texture>& texture);

private:
    Vector4 Uv(const Vector4& inset) const noexcept;
};

}
