#pragma once

#include "engine/graphics/Renderer.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"
#include "view/fx/AnimationStates.h"
#include "view/fx/Tweens.h"

namespace vantrel {

/// Returns the animator that the template has set. If it is null, returns the animator of the binding's node.
Link<Animator> FindAnimator(const Link<Animator>& fromTemplate, const Component& binding);

/// Sets the parameter `PropertyName` of an animator to a number. `AnimatorPropertyWithOnEnableSetBinding` also sets it
/// each time the node becomes active.
class AnimatorPropertyBinding : public NumericBinding {
    VANTREL_OBJECT(AnimatorPropertyBinding)
    /// If null, the binding uses the animator of its own node.
    Link<vantrel::Animator> Animator;
    String PropertyName = "State";

protected:
    void ApplyNewValue(double value) override;
};
class AnimatorPropertyWithOnEnableSetBinding : public AnimatorPropertyBinding {
    VANTREL_OBJECT(AnimatorPropertyWithOnEnableSetBinding)
protected:
    void WhenEnabled() override;
};

/// Shows the construction of a building. The animator plays "Start", then "Building" and at the end "End".
class BuildAnimatorBinding : public Implements<PropertyBinding, IAnimatorControl> {
    VANTREL_OBJECT(BuildAnimatorBinding)
    /// The animator and the effects for a range of levels.
    class AnimationLevel : public Object {
        VANTREL_OBJECT(AnimationLevel)
        Link<vantrel::Animator> Animator;
        int32_t MinLevel = 0;
        int32_t MaxLevel = 0;  // 0 means that the animation fits every level, even below `MinLevel`

        // Fields for the effect that is played when `FinishEffect` becomes true.

        /// Plays the animation "End" during the finish effect, which is shown when the building is finished.
        Link<vantrel::Animator> FinishVFXAnimator;
        /// During the finish effect, `MaterialChangingRenderers` use this material. Its value with the name
        /// `FinishVFXShaderPropertyName` changes from `FinishVFXMinRange` to `FinishVFXMaxRange`.
        Link<Material> MaterialToChange;
        List<Link<Renderer>> MaterialChangingRenderers = List<Link<Renderer>>::New();
        float FinishVFXMinRange = 0, FinishVFXMaxRange = 0;
        float FinishVFXDelay = 0, FinishVFXPlayTime = 0;  // in seconds
    };
    BindingPath InProgress;
    BindingPath JustBuilt;
    BindingPath FinishEffect;
    String FinishVFXShaderPropertyName = "_Offset";
    List<Ref<AnimationLevel>> Animators = List<Ref<AnimationLevel>>::New();

    bool EnabledAnimationControl() const override { return IsEnabled(); }
    void SetEnabledAnimationControl(bool enabled) override { SetEnabled(enabled); }

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    Ref<AnimationLevel> CurrentAnimationLevel() const;
    /// Shows the current state of the building at once, without playing "Start" or "End".
    void Show();
    void PlayBuilding();
    void Finish(bool fromStart);
    Routine PlayFinish(Link<Animator> animator, bool fromStart);
    void StartFinishEffect(float delay);
    Routine PlayFinishEffect(Ref<AnimationLevel> look, float delay);
    void EndFinishEffect();

    FoundProperty _inProgress, _justBuilt, _finishEffect;
    int32_t _level = 0;
    bool _isBuilding = false;
    bool _hasEffect = false;
    bool _hasRisenUnseen = false;  // true if the player must still see that the level has risen
    Routine _finishing, _effectRun;
    Link<Animator> _effect;
    std::vector<std::pair<Link<Renderer>, Link<Material>>> _materials;  // the materials before the effect
};

/// When the condition becomes true, moves its node from one position to another and changes its opacity. If the node
/// has an `AlphaTweener`, this tween changes the opacity. Otherwise the binding adds one.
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
    Link<AlphaTweener> Fading() const;
};

}
