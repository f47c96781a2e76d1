#pragma once

#include "engine/graphics/Renderer.h"
#include "view/binding/families/CommandBindings.h"
#include "view/binding/families/NumericBindings.h"
#include "view/fx/AnimationStates.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

/// Sets a number of an animator, also anew when that has forgotten it with its node.
class AnimatorPropertyBinding : public NumericBinding {
    VANTREL_OBJECT(AnimatorPropertyBinding)
    /// That of its own node if absent.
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

/// One of several animators gets one number, the others another.
class UUIAnimatorParameterBinding : public MultiValueBinding<Link<Animator>> {
    VANTREL_OBJECT(UUIAnimatorParameterBinding)
    String AnimationParameterName;
    int32_t ClickedObjectParameterValueToSet = 0;
    int32_t IgnoredObjectParameterValueToSet = 0;

protected:
    void SetNewValue(const Link<Animator>& chosen) override;
};

/// Replays the default animation of a timer with each change.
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

/// Lets a bar run after a value, the slower the nearer it is.
class LoadingProgressAnimatorBinding : public PropertyBinding {
    VANTREL_OBJECT(LoadingProgressAnimatorBinding)
    BindingPath EndValue;
    /// A component that is an `IProgressBar`.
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

/// Lets the bar of its node grow evenly, so that it is full when the time is over.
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
    FoundProperty _left;
    float _speed = 0;
};

/// Shows how a building is made: its animator begins with "Start", goes on with "Building" and finishes with "End".
class BuildAnimatorBinding : public Implements<PropertyBinding, IAnimatorControl> {
    VANTREL_OBJECT(BuildAnimatorBinding)
    /// For a range of levels.
    class AnimationLevel : public Object {
        VANTREL_OBJECT(AnimationLevel)
        Link<vantrel::Animator> Animator;
        int32_t MinLevel = 0;
        int32_t MaxLevel = 0;  // 0 for any

        // The effect when the player has seen that it is finished.

        /// Plays "End" meanwhile.
        Link<vantrel::Animator> FinishVFXAnimator;
        /// These renderers are drawn with this material, one value of which goes from the first number to the second.
        Link<Material> MaterialToChange;
        List<Link<Renderer>> MaterialChangingRenderers = List<Link<Renderer>>::New();
        float FinishVFXMinRange = 0, FinishVFXMaxRange = 0;
        float FinishVFXDelay = 0, FinishVFXPlayTime = 0;  // seconds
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
    Ref<AnimationLevel> Look() const;
    /// As it is at present, without what led to it.
    void Show();
    void Begin();
    void Finish(bool fromStart);
    Routine PlayFinish(Link<Animator> animator, bool fromStart);
    Routine PlayFinishEffect(Ref<AnimationLevel> look);
    void EndFinishEffect();

    FoundProperty _inProgress, _justBuilt, _finishEffect;
    int32_t _level = 0;
    bool _isBuilding = false;
    bool _hasEffect = false;
    Routine _finishing, _effectRun;
    Link<Animator> _effect;
    std::vector<std::pair<Link<Renderer>, Link<Material>>> _materials;  // as they were before the effect
};

/// The same for a building outside of the sector, shown to its owner. Each change of the property begins it anew.
class AnnexBuildAnimatorBinding : public PropertyBinding {
    VANTREL_OBJECT(AnnexBuildAnimatorBinding)
    BindingPath InProgress;
    BindingPath IsCurrentUser;
    /// How far it is; 0 again once that has been shown.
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
