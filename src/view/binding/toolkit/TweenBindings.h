#pragma once

#include "view/binding/families/BooleanBinding.h"
#include "view/fx/Tweens.h"

namespace vantrel {

/// When the condition becomes true, moves its node from one position to another and changes its opacity. If the node
/// has an `AlfaTweener`, this tween changes the opacity. Otherwise the binding adds one.
class UUITweenPositionBinding : public BooleanBinding {
    VANTREL_OBJECT(UUITweenPositionBinding)
    float Duration = 0;
    float StartAlpha = 0;
    float TargetAlpha = 0;
    Vector3 StartPosition;
    Vector3 TargetPosition;
    /// If not null, the movement starts at the height of this node. The y coordinate of `StartPosition` is then
    /// ignored.
    Link<SceneNode> LookAtObject;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;
    /// Finishes the animation, so that it isn't visible when the node is shown again.
    void WhenDisabled() override;

private:
    Vector3 Start() const;
    Link<AlfaTweener> Fading() const;
};

// The game doesn't use the classes below.

/// Plays a tween forwards if the condition is true, otherwise backwards.
class UUITweenColorBinding : public BooleanBinding {
    VANTREL_OBJECT(UUITweenColorBinding)
    /// If null, the binding uses the tween of its own node.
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

}
