#pragma once

#include "engine/audio/AudioMixer.h"
#include "engine/graphics/Renderer.h"
#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "view/fx/Tweener.h"

namespace vantrel {

class CanvasGroup;
class Graphic;
class RectTransform;

/// Moves its node.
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

/// Moves a rectangle, by default relative to its anchors.
class UUITweenPosition : public TweenPosition {
    VANTREL_OBJECT(UUITweenPosition)
public:
    bool UseAnchoredPosition = true;
    void TweenValue(float progress) override;
};

/// Turns its node; angles in degrees.
class TweenRotation : public Tweener {
    VANTREL_OBJECT(TweenRotation)
public:
    void TweenValue(float progress) override;

protected:
    bool ValidTarget() const override { return true; }
};

/// Base of those that change a rectangle's size to the first two of `To`.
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

/// Its width and height, wherever its anchors are.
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

/// Base of those that change how opaque something is.
class AlfaTweener : public Tweener {
    VANTREL_OBJECT(AlfaTweener)
public:
    using Tweener::Play;
    float AlfaFrom = 0;
    float AlfaTo = 0;

    void Play(float from, float to);
    void Play(float from, float to, float duration);
    void TweenValue(float progress) override;

protected:
    virtual void SetAlfa(float alfa) {}
};

/// Of a graphic, or of a renderer for itself alone.
class UUITweenAlfa : public AlfaTweener {
    VANTREL_OBJECT(UUITweenAlfa)
public:
    /// Switches the node off while nothing can be seen of it.
    bool DisableOnInvisible = false;

protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return _graphic || _material; }
    void SetAlfa(float alfa) override;

private:
    Link<Graphic> _graphic;
    Link<Material> _material;
};

class UUITweenCanvasGroupAlpha : public AlfaTweener {
    VANTREL_OBJECT(UUITweenCanvasGroupAlpha)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_group); }
    void SetAlfa(float alfa) override;

private:
    Link<CanvasGroup> _group;
};

/// Base of those that change a colour.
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

class UUITweenSpriteRendererColor : public ColorTweener {
    VANTREL_OBJECT(UUITweenSpriteRendererColor)
protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_renderer); }
    void SetColor(const Color& color) override;

private:
    Link<SpriteRenderer> _renderer;
};

/// Fades a value of a mixer, also beyond its ends where the curve goes there.
class TweenMixer : public Tweener {
    VANTREL_OBJECT(TweenMixer)
public:
    using Tweener::Play;
    Link<AudioMixer> Mixer;
    String ExposedParameter;
    float VolumeFrom = 0;
    float VolumeTo = -80;
    /// Begins where the mixer's value is.
    bool FromCurrent = false;

    void Play() override;
    /// From the present value.
    void Run(const String& parameter, const Link<AudioMixer>& mixer, float to, float transitionTime);
    void TweenValue(float progress) override;

protected:
    void WhenEnabled() override;
    bool ValidTarget() const override { return static_cast<bool>(Mixer); }

private:
    bool TakeStart();
};

}
