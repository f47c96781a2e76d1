#pragma once

#include "engine/audio/AudioMixer.h"
#include "engine/graphics/Renderer.h"
#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "view/fx/Tweener.h"

namespace vantrel {

class CanvasGroup;
class Graphic;

/// Moves its node. `From` and `To` are positions relative to the parent, or positions in the world if
/// `UseWorldPosition` is true.
class TweenPosition : public Tweener {
    VANTREL_OBJECT(TweenPosition)
public:
    using Tweener::Play;
    bool UseWorldPosition = false;

    void Play(Vector3 to, bool useWorldPosition);
    void Play(float duration, Vector3 to, bool useWorldPosition);
    void Play(float duration, Vector3 from, Vector3 to, bool useWorldPosition);

    void TweenValue(float progress) override;

protected:
    bool ValidTarget() const override { return true; }
};

/// Moves a rectangle of the user interface. `From` and `To` are relative to the anchors of the rectangle. If
/// `UseAnchoredPosition` is false, they have the same meaning as in `TweenPosition`.
class UUITweenPosition : public TweenPosition {
    VANTREL_OBJECT(UUITweenPosition)
public:
    bool UseAnchoredPosition = true;
    void TweenValue(float progress) override;
};

/// Rotates its node. The angles are in degrees.
class TweenRotation : public Tweener {
    VANTREL_OBJECT(TweenRotation)
public:
    void TweenValue(float progress) override;

protected:
    bool ValidTarget() const override { return true; }
};

/// The base class of tweens that change the opacity.
class AlphaTweener : public Tweener {
    VANTREL_OBJECT(AlphaTweener)
public:
    using Tweener::Play;
    float AlphaFrom = 0;
    float AlphaTo = 0;

    void Play(float from, float to);
    void Play(float from, float to, float duration);
    void TweenValue(float progress) override;

protected:
    virtual void SetAlpha(float alpha) {}
};

/// Changes the opacity of a graphic or a renderer. A renderer gets its own copy of its material, so that the opacity of
/// other objects with this material doesn't change.
class UUITweenAlpha : public AlphaTweener {
    VANTREL_OBJECT(UUITweenAlpha)
public:
    /// If true, the node is deactivated while it is completely transparent.
    bool DisableOnInvisible = false;

protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return _graphic || _material; }
    void SetAlpha(float alpha) override;

private:
    Link<Graphic> _graphic;
    Link<Material> _material;
};

class UUITweenCanvasGroupAlpha : public AlphaTweener {
    VANTREL_OBJECT(UUITweenCanvasGroupAlpha)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_group); }
    void SetAlpha(float alpha) override;

private:
    Link<CanvasGroup> _group;
};

/// The base class of tweens that change a colour.
class ColorTweener : public Tweener {
    VANTREL_OBJECT(ColorTweener)
public:
    using Tweener::Play;
    Color ColorFrom = Color::White();
    Color ColorTo = Color::White();

    void Play(const Color& from, const Color& to);
    void Play(const Color& from, const Color& to, float duration);
    void TweenValue(float progress) override;

protected:
    virtual void SetColor(const Color& color) {}
};

class UUITweenSpriteRendererColor : public ColorTweener {
    VANTREL_OBJECT(UUITweenSpriteRendererColor)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_renderer); }
    void SetColor(const Color& color) override;

private:
    Link<SpriteRenderer> _renderer;
};

/// Changes a parameter of a mixer, for example a volume, from `VolumeFrom` to `VolumeTo`. If the curve returns a value
/// above 1, the parameter goes beyond `VolumeTo` for a moment.
class TweenMixer : public Tweener {
    VANTREL_OBJECT(TweenMixer)
public:
    using Tweener::Play;
    Link<AudioMixer> Mixer;
    String ExposedParameter;
    float VolumeFrom = 0;
    float VolumeTo = -80;
    /// If true, starts from the current value of the mixer instead of `VolumeFrom`.
    bool FromCurrent = false;

    void Play() override;
    /// Changes a parameter of the mixer smoothly from its current value to `to`.
    void Run(const String& parameter, const Link<AudioMixer>& mixer, float to, float transitionTime);
    void TweenValue(float progress) override;

protected:
    void WhenEnabled() override;
    bool ValidTarget() const override { return static_cast<bool>(Mixer); }

private:
    bool TakeStart();
};

}
