#pragma once

#include "screens/wizard/views/WizardClients.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"
#include "view/widgets/Tabs.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// The question mark of a screen with tabs. It starts the tutorial of the current tab, even if the player has already
/// completed it. With `RunWizardOnSwitchTab`, tutorials that aren't completed also start when the player opens their
/// tab.
class SimpleWizardFormHelper : public Implements<Component, IHandlesPointerClick> {
    VANTREL_OBJECT(SimpleWizardFormHelper)
    class WizardTab : public Object {
        VANTREL_OBJECT(WizardTab)
        int32_t Tab = 0;
        int32_t RunStep = 0;
    };
    Link<BaseTabManager> TabManager;
    List<Ref<WizardTab>> Wizards = List<Ref<WizardTab>>::New();
    /// Steps that already explain their tab. While such a step is active and its tab is open, the question mark does
    /// nothing.
    List<Ref<WizardTab>> CancelStartWizards = List<Ref<WizardTab>>::New();
    bool RunWizardOnSwitchTab = false;
    /// The step to start on all tabs. Used only if `RunOnAnyTab` is true.
    int32_t AnyTabRunStep = 0;
    bool RunOnAnyTab = false;
    bool HideOnNotHandledTabs = false;
    /// Seconds that the player must stay on a tab before its tutorial starts automatically.
    float StartDelay = 0;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void WhenCreated() override;
    void WhenDestroyed() override;

private:
    void SelectedIndexChanged();
    void ProcessTab();
    void RunTargetStep(bool evenFinished) const;

    int32_t _changes = 0;
    const Action<> _onTab{this, &SimpleWizardFormHelper::SelectedIndexChanged};
};

/// Checks the tutorials again when the player opens one of the tabs in `Tabs`, because a tutorial may be waiting for
/// this.
class WizardTabEventHelper : public Component {
    VANTREL_OBJECT(WizardTabEventHelper)
    Link<BaseTabManager> TabManager;
    List<int32_t> Tabs;

protected:
    void WhenCreated() override { TabManager->OnSelectedIndexChanged.Subscribe(_onTab); }
    void WhenDestroyed() override;

private:
    void ProcessTab();
    Routine TellLater(int32_t tab);

    const Action<> _onTab{this, &WizardTabEventHelper::ProcessTab};
};

/// A question mark that shows an explanation. The context provides the key of the text. `ExtraPath` can provide a
/// second one.
class WizardFormHelperBinding : public Implements<Binding, IHandlesPointerClick> {
    VANTREL_OBJECT(WizardFormHelperBinding)
    VANTREL_NESTED_ENUM(ViewTypes, int32_t, Default = 0, SimpleType = 1)

    BindingPath ExtraPath;
    bool ShowExtraText = false;
    bool ShowGirl = true;
    /// `Default` uses the assistant's popup and `SimpleType` uses a simple popup.
    ViewTypes Type = ViewTypes::Default;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void RegisterPaths() override;
};

class FormWizardHelperState : public StateFor<PopupType::FormWizardHelperSimplePopup> {
public:
    String Text;
    explicit FormWizardHelperState(const String& text) : Text(text) {}
};

/// Shows the texts of a `WizardFormHelperBinding` in a simple popup.
class FormWizardHelperSimplePopupContext : public PopupContext<FormWizardHelperState> {
    VANTREL_OBJECT(FormWizardHelperSimplePopupContext)
    StringProperty Text;

protected:
    void Set() override { Text.Set(CurrentState()->Text); }
};

/// Closes the current screen if one of the tutorials in `Wizards` is running, because the screen would cover what the
/// tutorial points at.
class AutostartWizardHelper : public WizardClient {
    VANTREL_OBJECT(AutostartWizardHelper)
    List<WizardKindId> Wizards;

protected:
    void WizardChanged() override;
};

/// Starts a tutorial that the context requests. The context provides a number: 2 requests the first tutorial in the
/// list, 4 the second one, 8 the third one, and so on. The sum of these numbers requests several tutorials. Only the
/// first one that can start is started.
class WizardModeBinding : public NumericBinding {
    VANTREL_OBJECT(WizardModeBinding)
    /// The tutorials for the values 2, 4, 8 and so on.
    List<WizardKindId> Wizards;
    /// Tutorials whose first step is skipped, because it only waits for this screen.
    List<WizardKindId> BegunAtOnce;

protected:
    void ApplyNewValue(double value) override;

private:
    Routine StartLater(int32_t mode);
};

/// Completes a step in `RunOnSteps` or cancels its tutorial when the context's property becomes false.
class WizardBooleanHelperBinding : public BooleanBinding {
    VANTREL_OBJECT(WizardBooleanHelperBinding)
    VANTREL_NESTED_ENUM(Actions, int32_t, Cancel = 0, ExplicitCall = 1)

    Actions Action = Actions::Cancel;
    List<int32_t> RunOnSteps;
    /// If false, the property is checked only when a step starts.
    bool HandlePropertyChanges = false;

protected:
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(bool newValue) override;

private:
    void HandleWizardStep() const;

    bool _value = true;
    EventSubscriber _subscriber;
};

}
