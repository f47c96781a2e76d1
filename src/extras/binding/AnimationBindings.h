#pragma once

#include "extras/fx/AnimationStates.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/CommandBindings.h"
#include "view/binding/NumericBindings.h"
#include "view/fx/Tweener.h"

namespace vantrel {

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
