#pragma once

#include "engine/widgets/Image.h"
#include "view/fx/HslControl.h"

namespace vantrel {

VANTREL_ENUM(FliType, int32_t, None = 0, Horizontal = 1, Vertical = 2, Both = 3)

/// An image that can be mirrored.
class UUIImage : public Image {
    VANTREL_OBJECT(UUIImage)
public:
    FliType GetFlip() const noexcept { return _flip; }
    void SetFlip(FliType flip) { Change(_flip, flip); }
    /// Along one axis, or both; the other one stays.
    void Flip(FliType axes, bool mirrored);

protected:
    void FillMesh(UiMesh& mesh) override;

private:
    FliType _flip = FliType::None;
};

/// Only what another sprite covers can be seen of it.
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

/// An image whose colours can be shifted. Its `HslWide` is in degrees from -180 to 180 and twice in -100 to 100.
class ImageWithHSL : public Implements<UUIImage, IHsvChangeable> {
    VANTREL_OBJECT(ImageWithHSL)
public:
    Vector3 HslWide() const noexcept { return _hslWide; }
    void SetHslWide(Vector3 hsl) { Change(_hslWide, hsl); }
    /// In parts from 0 to 1, as presets have it.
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
    mutable Link<Texture> _shifted;  // so that it stays
};

}
