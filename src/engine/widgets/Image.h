#pragma once

#include <algorithm>

#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"
#include "engine/layout/LayoutParts.h"

namespace vantrel {

/// The way in which a sprite fills its rectangle. `Simple` stretches it. `Sliced` stretches it but keeps the size of
/// its borders. `Tiled` repeats it. `Filled` shows only a part of it.
VANTREL_ENUM(ImageType, int32_t, Simple = 0, Sliced = 1, Tiled = 2, Filled = 3)
VANTREL_ENUM(FillMethod, int32_t, Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4)

/// Shows a sprite. Without a sprite, shows a rectangle with a plain colour.
class Image : public Implements<Graphic, ILayoutElement> {
    VANTREL_OBJECT(Image)
public:
    const Link<vantrel::Sprite>& Sprite() const noexcept { return _sprite; }
    void SetSprite(const Link<vantrel::Sprite>& sprite);
    /// A sprite that temporarily replaces `Sprite`, for example while a button is pressed. Null if `Sprite` is shown.
    const Link<vantrel::Sprite>& OverrideSprite() const noexcept { return _override; }
    void SetOverrideSprite(const Link<vantrel::Sprite>& sprite);
    /// The sprite that is drawn: `OverrideSprite` or `Sprite`.
    const Link<vantrel::Sprite>& ShownSprite() const;

    ImageType Type() const noexcept { return _type; }
    void SetType(ImageType type) { Change(_type, type); }
    bool KeepsAspect() const noexcept { return _keepsAspect; }
    void SetKeepsAspect(bool keeps) { Change(_keepsAspect, keeps); }
    /// If false, a sliced image shows only its borders.
    void SetFillsCenter(bool fills) { Change(_fillsCenter, fills); }
    vantrel::FillMethod FillMethod() const noexcept { return _fillMethod; }
    void SetFillMethod(vantrel::FillMethod method) { Change(_fillMethod, method); }
    float FillAmount() const noexcept { return _fillAmount; }
    void SetFillAmount(float amount) { Change(_fillAmount, std::clamp(amount, 0.0f, 1.0f)); }
    /// The number of the side or corner where the filled part begins. The meaning depends on `FillMethod`:
    ///
    ///     Horizontal: 0 left, 1 right
    ///     Vertical:   0 bottom, 1 top
    ///     Radial90:   0 lower left, 1 upper left, 2 upper right, 3 lower right
    ///     Radial180:  0 bottom, 1 left, 2 top, 3 right
    ///     Radial360:  0 bottom, 1 right, 2 top, 3 left
    int32_t FillOrigin() const noexcept { return _fillOrigin; }
    void SetFillOrigin(int32_t origin) { Change(_fillOrigin, origin); }
    void SetFillsClockwise(bool clockwise) { Change(_fillsClockwise, clockwise); }

    /// Changes the rectangle to the size of the sprite.
    void SetNativeSize();
    /// The number of sprite pixels per unit of the rectangle.
    float PixelsPerUnit() const;

    LayoutSize SizeOn(int32_t axis) const override;
    Link<Texture> MainTexture() const override;

protected:
    void FillMesh(UiMesh& mesh) override;
    template <class T>
    void Change(T& value, const T& wanted) {
        if (value == wanted) return;
        value = wanted;
        SetVerticesDirty();
    }

private:
    /// Returns the area in which the sprite is drawn. If `KeepsAspect` is true, it has the proportions of the sprite,
    /// so it can be smaller than the rectangle of the node.
    Rect DrawnRect() const;
    void FillSliced(UiMesh& mesh, const Rect& rect) const;
    void FillTiled(UiMesh& mesh) const;
    void FillPart(UiMesh& mesh) const;
    void FillRadial(UiMesh& mesh, const Rect& rect, const Vector4& uv) const;

    Link<vantrel::Sprite> _sprite;
    Link<vantrel::Sprite> _override;
    ImageType _type = ImageType::Simple;
    bool _keepsAspect = false;
    bool _fillsCenter = true;
    vantrel::FillMethod _fillMethod = vantrel::FillMethod::Radial360;
    float _fillAmount = 1;
    int32_t _fillOrigin = 0;
    bool _fillsClockwise = true;
};

/// Shows a texture.
class RawImage : public Graphic {
    VANTREL_OBJECT(RawImage)
public:
    const Link<vantrel::Texture>& Texture() const noexcept { return _texture; }
    void SetTexture(const Link<vantrel::Texture>& texture);

    Link<vantrel::Texture> MainTexture() const override { return _texture; }

protected:
    void FillMesh(UiMesh& mesh) override;

private:
    Link<vantrel::Texture> _texture;
    /// The visible part of the texture, from 0 to 1. Outside this range, the texture repeats.
    Rect _uvRect{0, 0, 1, 1};
};

}
