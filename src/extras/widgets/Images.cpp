#include "extras/widgets/Images.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(UUIImage, Image, FIELD(_flip, "FlipType"))
VANTREL_TYPE(MaskableImage, UUIImage, FIELD(_mask, "DefaultMask"))
VANTREL_TYPE(ImageWithHSL, UUIImage, FIELD(_hslWide, "HslWide"))

void UUIImage::Flip(FlipType axes, bool mirrored) {
    const auto bits = static_cast<int32_t>(axes), now = static_cast<int32_t>(_flip);
    SetFlip(static_cast<FlipType>(mirrored ? now | bits : now & ~bits));
}

/// Draws the image. `Horizontal` swaps left and right, `Vertical` swaps top and bottom, and `Both` does both.
void UUIImage::FillMesh(UiMesh& mesh) {
    Image::FillMesh(mesh);
    if (_flip == FlipType::None) return;
    const auto doubleCenter = Rectangle().Rect().Center() * 2;
    // A vertex at `center + distance` moves to `center - distance`, which is the same as `2 * center - position`.
    for (auto& vertex : mesh.Vertices) {
        if (_flip != FlipType::Vertical) vertex.position.x = doubleCenter.x - vertex.position.x;
        if (_flip != FlipType::Horizontal) vertex.position.y = doubleCenter.y - vertex.position.y;
    }
}

void MaskableImage::SetMask(const Link<vantrel::Sprite>& mask) {
    if (_mask == mask) return;
    _mask = mask;
    _masked = nullptr;
    SetVerticesDirty();
}

/// Returns a copy of the texture that is transparent where the mask is transparent. Creates a new copy only if the
/// sprite or the mask has changed.
Link<Texture> MaskableImage::MainTexture() const {
    const auto original = UUIImage::MainTexture();
    const auto& sprite = ShownSprite();
    if (!original || !_mask || !_mask->Texture) return original;
    if (_masked && _maskedSprite == sprite) return _masked;
    _maskedSprite = sprite;
    const auto masked = New<Texture>(original->Width(), original->Height());
    const auto& area = sprite->Rect;
    const auto& maskArea = _mask->Rect;
    const auto& mask = *_mask->Texture;
    // The texture can contain several sprites. Only copy the area of this sprite.
    for (auto y = static_cast<int32_t>(area.y); y < static_cast<int32_t>(area.Max().y); ++y)
        for (auto x = static_cast<int32_t>(area.x); x < static_cast<int32_t>(area.Max().x); ++x) {
            // The mask can be larger or smaller than the sprite. So calculate the position relative to the sprite, from
            // 0 to 1, and use the pixel at the same relative position of the mask.
            const Vector2 relative{(static_cast<float>(x) + 0.5f - area.x) / area.width,
                                   (static_cast<float>(y) + 0.5f - area.y) / area.height};
            const auto onMask = maskArea.Min() + maskArea.Size() * relative;
            auto pixel = original->At(x, y);
            pixel.a = static_cast<uint8_t>(
                pixel.a * mask.At(static_cast<int32_t>(onMask.x), static_cast<int32_t>(onMask.y)).a / 255);
            masked->Row(y)[x] = pixel;
        }
    _masked = masked;
    return _masked;
}

Vector3 ImageWithHSL::Hsl() const {
    return {HslHelper::HueFrom360(_hslWide.x), HslHelper::SaturationOrLightnessFrom100(_hslWide.y),
            HslHelper::SaturationOrLightnessFrom100(_hslWide.z)};
}
void ImageWithHSL::SetHsl(Vector3 hsl) {
    SetHslWide({HslHelper::HueTo360(hsl.x), HslHelper::SaturationOrLightnessTo100(hsl.y),
                HslHelper::SaturationOrLightnessTo100(hsl.z)});
}

Link<Texture> ImageWithHSL::MainTexture() const {
    return _shifted = HslHelper::Shift(UUIImage::MainTexture(), _hslWide);
}

void ImageWithHSL::FillMesh(UiMesh& mesh) {
    UUIImage::FillMesh(mesh);
    if (_hslWide == Vector3()) return;
    for (auto& vertex : mesh.Vertices) vertex.color = HslHelper::Shift(vertex.color, _hslWide);
}

}
