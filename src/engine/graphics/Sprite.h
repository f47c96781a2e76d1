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
    /// The point of the sprite that lies at the node's position. (0, 0) is the lower left corner and (1, 1) the upper
    /// right one.
    Vector2 Pivot{0.5f, 0.5f};
    /// The edges that aren't stretched if the image is `Sliced`. Left, bottom, right and top, in pixels.
    Vector4 Border;
    float PixelsPerUnit = 100;

    Vector2 Size() const noexcept { return Rect.Size(); }
    bool HasBorder() const noexcept { return Border != Vector4(); }
    /// The sprite's place in the texture, from 0 to 1. Left, bottom, right and top.
    Vector4 OuterUv() const noexcept { return Uv({}); }
    /// The place of the sprite without its `Border` in the texture, from 0 to 1. Left, bottom, right and top.
    Vector4 InnerUv() const noexcept { return Uv(Border); }

    /// Creates a sprite from a whole texture.
    static Link<Sprite> Of(const Link<vantrel::Texture>& texture);

private:
    Vector4 Uv(const Vector4& inset) const noexcept;
};

}
