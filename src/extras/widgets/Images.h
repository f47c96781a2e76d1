#pragma once

#include "engine/widgets/Image.h"
#include "extras/fx/HslControl.h"

namespace vantrel {

VANTREL_ENUM(FlipType, int32_t, None = 0, Horizontal = 1, Vertical = 2, Both = 3)

/// An image that can be mirrored.
class UUIImage : public Image {
    VANTREL_OBJECT(UUIImage)
public:
    FlipType GetFlip() const noexcept { return _flip; }
    void SetFlip(FlipType flip) { Change(_flip, flip); }
    /// Turns mirroring on or off for the directions in `axes`. The other direction stays as it is.
    void Flip(FlipType axes, bool mirrored);

protected:
    void FillMesh(UiMesh& mesh) override;

private:
    FlipType _flip = FlipType::None;
};

/// An image that is visible only where another sprite, the mask, isn't transparent.
class MaskableImage : public UUIImage {
    VANTREL_OBJECT(MaskableImage)
public:
    void SetMask(const Link<vantrel::Sprite>& mask);
    Link<Texture> MainTexture() const override;

private:
    Link<vantrel::Sprite> _mask;
    mutable Link<Texture> _masked;
    mutable Link<vantrel::Sprite> _maskedSprite;
};

/// An image whose colours can be shifted. `HslWide` contains the changes: the hue in degrees from -180 to 180, and the
/// saturation and the lightness from -100 to 100. With 0 for all three, the image keeps its colours.
class ImageWithHSL : public Implements<UUIImage, IHsvChangeable> {
    VANTREL_OBJECT(ImageWithHSL)
public:
    Vector3 HslWide() const noexcept { return _hslWide; }
    void SetHslWide(Vector3 hsl) { Change(_hslWide, hsl); }
    // Hsl() and SetHsl() get and set `HslWide`, but with values from 0 to 1. Use them with the colours in
    // `OptionsStorage`, which have such values.
    Vector3 Hsl() const;
    void SetHsl(Vector3 hsl);

    Vector3 CurrentHsv() const override { return _hslWide; }
    void SetHsv(Vector3 value) override { SetHslWide(value); }
    void ResetHsv() override { SetHslWide({}); }
    Link<Texture> MainTexture() const override;

protected:
    void FillMesh(UiMesh& mesh) override;

private:
    Vector3 _hslWide;
    mutable Link<Texture> _shifted;  // keeps the changed texture in memory
};

}
