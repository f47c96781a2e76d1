#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/fx/Tweens.h"

namespace vantrel {

/// Plays a tween forward, or back.
class UUITweenColorBinding : public BooleanBinding {
    VANTREL_OBJECT(UUITweenColorBinding)
    /// That of its own node if absent.
    Link<Tweener> Tween;

protected:
    void ApplyNewValue(bool newValue) override;
};
class UUITweenSizeBinding : public UUITweenColorBinding {
    VANTREL_OBJECT(UUITweenSizeBinding)
};
class UUITweenPositionSimpleBinding : public UUITweenColorBinding {
    VANTREL_OBJECT(UUITweenPositionSimpleBinding)
};
class UUIPlayTweenWithDirectionBinding : public UUITweenColorBinding {
    VANTREL_OBJECT(UUIPlayTweenWithDirectionBinding)
};

/// Moves its node from one place to another and fades it, each time the property becomes true. The node may have an
/// `AlfaTweener` of its own, with the curve of the fading.
class UUITweenPositionBinding : public BooleanBinding {
    VANTREL_OBJECT(UUITweenPositionBinding)
    float Duration = 0;
    float StartAlpha = 0;
    float TargetAlpha = 0;
    Vector3 StartPosition;
    Vector3 TargetPosition;
    /// It starts as high as this one.
    Link<SceneNode> LookAtObject;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;
    /// Nobody who comes back later is told it any more.
    void WhenDisabled() override;

private:
    Vector3 Start() const;
    Link<AlfaTweener> Fading() const;
};

}
