#pragma once

#include "engine/graphics/Renderer.h"
#include "view/binding/families/CommandBindings.h"
#include "view/binding/families/NumericBindings.h"
#include "view/fx/AnimationStates.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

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

// The game doesn't use the classes below.

class AnimatorTriggerBinding : public TriggerBinding {
    VANTREL_OBJECT(AnimatorTriggerBinding)
    Link<vantrel::Animator> Animator;
    String PropertyName = "State";

protected:
    void DoAction() override;
};

class AnimatorActivityBinding : public BooleanBinding {
    VANTREL_OBJECT(AnimatorActivityBinding)
    Link<vantrel::Animator> Animator;
    List<Link<vantrel::Animator>> TargetAnimators;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Shows which one of several animated nodes is chosen. The property at `Path` contains the index of its animator. This
/// animator's parameter `AnimationParameterName` is set to `ClickedObjectParameterValueToSet`. For the other animators,
/// the parameter is set to `IgnoredObjectParameterValueToSet`.
class UUIAnimatorParameterBinding : public MultiValueBinding<Link<Animator>> {
    VANTREL_OBJECT(UUIAnimatorParameterBinding)
    String AnimationParameterName;
    int32_t ClickedObjectParameterValueToSet = 0;
    int32_t IgnoredObjectParameterValueToSet = 0;

protected:
    void SetNewValue(const Link<Animator>& chosen) override;
};

/// Starts an `AnimationTimer` again each time the property at `Path` changes.
class AnimationTimerPropertyBinding : public PropertyBinding {
    VANTREL_OBJECT(AnimationTimerPropertyBinding)
    Link<AnimationTimer> AnimatorTimer;

protected:
    void OnChange() override;
};

class AnimationStateBinding : public NumericBinding {
    VANTREL_OBJECT(AnimationStateBinding)
protected:
    void ApplyNewValue(double value) override;
};

/// Moves the loading bar during one stage of the login. The bar moves towards the value at `EndValue`, where the stage
/// ends. It gets slower near this value, so that it doesn't stop if the stage takes long.
class LoadingProgressAnimatorBinding : public PropertyBinding {
    VANTREL_OBJECT(LoadingProgressAnimatorBinding)
    BindingPath EndValue;
    /// The progress bar, a component that implements `IProgressBar`.
    Link<Component> SliderReceiver;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void EachFrame() override;

private:
    FoundProperty _end;
    double _shown = 0;
};

/// Moves the progress bar of its node at constant speed, so that it is full when the remaining time is over.
class ProgressAnimatorBinding : public PropertyBinding {
    VANTREL_OBJECT(ProgressAnimatorBinding)
    BindingPath LeftTimePath;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;
    void EachFrame() override;
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    FoundProperty _remainingTime;
    float _speed = 0;
};

/// Animates the construction of a building outside the base. Only the owner of the building sees the animation. It is
/// updated each time the property at `Path` changes.
class AnnexBuildAnimatorBinding : public PropertyBinding {
    VANTREL_OBJECT(AnnexBuildAnimatorBinding)
    BindingPath InProgress;
    BindingPath IsCurrentUser;
    /// The path of the construction's progress. When the binding plays the end of the animation, it sets this property
    /// to 0, so that the end is played only once.
    BindingPath ProgressValue;
    Link<vantrel::Animator> Animator;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override { PropertyBinding::Unbind(), _inProgress = _isCurrentUser = _progress = {}; }
    void OnChange() override;

private:
    Routine Finish();
    FoundProperty _inProgress, _isCurrentUser, _progress;
};

}
