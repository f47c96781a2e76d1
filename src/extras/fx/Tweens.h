#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "view/fx/Tweener.h"
#include "view/fx/Tweens.h"

namespace vantrel {

class Graphic;

/// The base class of tweens that change the size of a rectangle. In `From` and `To`, x is the width and y is the
/// height.
class SizeTweener : public Tweener {
    VANTREL_OBJECT(SizeTweener)
public:
    using Tweener::Play;
    using Tweener::PlayReverse;
    void Play(float newDuration);
    void PlayReverse(float newDuration);

protected:
    Vector2 SizeAt(float progress) const;
    bool ValidTarget() const override;
};

/// Changes the width and the height of a rectangle. `UUITweenSizeDelta` changes its `SizeDelta` instead, which is the
/// size minus the distance between the anchors.
class UUITweenSize : public SizeTweener {
    VANTREL_OBJECT(UUITweenSize)
public:
    void TweenValue(float progress) override;
};

class UUITweenSizeDelta : public SizeTweener {
    VANTREL_OBJECT(UUITweenSizeDelta)
public:
    void TweenValue(float progress) override;
};

class UUITweenColor : public ColorTweener {
    VANTREL_OBJECT(UUITweenColor)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_graphic); }
    void SetColor(const Color& color) override;

private:
    Link<Graphic> _graphic;
};

class UUITweenRendererColor : public ColorTweener {
    VANTREL_OBJECT(UUITweenRendererColor)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_material); }
    void SetColor(const Color& color) override;

private:
    Link<Material> _material;
};

}
