#include "view/widgets/Images.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"

namespace vantrel {

VANTREL_TYPE(UUIImage, Image, "Assets.Core.Views.EngineUI.UUIImage", FIELD(_flip, "FlipType"))
VANTREL_TYPE(MaskableImage, UUIImage, "Assets.Core.Views.EngineUI.MaskableImage", FIELD(_mask, "DefaultMask"))
VANTREL_TYPE(ImageWithHSL, UUIImage, "Assets.Core.Views.EngineUI.ImageWithHSL", FIELD(_hslWide, "HslWide"))

void UUIImage::Flip(FliType axes, bool mirrored) {
    const auto bits = static_cast<int32_t>(axes), now = static_cast<int32_t>(_flip);
    SetFlip(static_cast<FliType>(mirrored ? now | bits : now & ~bits));
}

/// Draws the image. Mirrors it in the directions that `_flip` names.
void UUIImage::FillMesh(UiMesh& mesh) {
    Image::FillMesh(mesh);
    if (_flip == FliType::None) return;
    const auto doubleCenter = Rectangle().Rect().Center() * 2;
    // Each vertex moves to the opposite side of the centre. `Both` mirrors both axes.
    for (auto& vertex : mesh.Vertices) {
        if (_flip != FliType::Vertical) vertex.position.x = doubleCenter.x - vertex.position.x;
        if (_flip != FliType::Horizontal) vertex.position.y = doubleCenter.y - vertex.position.y;
    }
}

void MaskableImage::SetMask(const Link<vantrel::Sprite>& mask) {
    if (_mask == mask) return;
    _mask = mask;
    _masked = nullptr;
    SetVerticesDirty();
}

/// Returns a copy of the texture that is transparent where the mask is transparent. Keeps the last copy.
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
    // Only fill the part of the texture that the sprite uses.
    for (auto y = static_cast<int32_t>(area.y); y < static_cast<int32_t>(area.Max().y); ++y)
        for (auto x = static_cast<int32_t>(area.x); x < static_cast<int32_t>(area.Max().x); ++x) {
            // The mask can have another size, so find the corresponding point.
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
