#pragma once

#include "engine/graphics/Texture.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector4.h"

namespace vantrel {

/// A part of a texture that is drawn as one picture.
class Sprite final : public EngineAsset {
    VANTREL_OBJECT(Sprite)
public:
    Link<vantrel::Texture> Texture;
    /// In pixels of the texture.
    vantrel::Rect Rect;
    /// The part of its size that lies at the node's place.
    Vector2 Pivot{0.5f, 0.5f};
    /// What a sliced image doesn't stretch, in pixels: left, bottom, right, top.
    Vector4 Border;
    float PixelsPerUnit = 100;

    Vector2 Size() const noexcept { return Rect.Size(); }
    bool HasBorder() const noexcept { return Border != Vector4(); }
    /// Its place in the texture, from 0 to 1: left, bottom, right, top.
    Vector4 OuterUv() const noexcept { return Uv({}); }
    /// The same without the border.
    Vector4 InnerUv() const noexcept { return Uv(Border); }

    /// All of a texture.
    static Link<Sprite> Of(const Link<vantrel::Texture>& texture);

private:
    Vector4 Uv(const Vector4& inset) const noexcept;
};

}
