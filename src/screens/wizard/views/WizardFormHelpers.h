#pragma once

#include "screens/wizard/views/WizardClients.h"
#include "view/binding/families/NumericBindings.h"
#include "view/widgets/Tabs.h"
#include "viewmodel/PopupContext.h"

/// \file
/// By these, whole screens and their tabs take part in tutorials.

namespace vantrel {

/// The question mark of a screen with tabs: it starts the tutorial of the tab that is shown, also for players who know
/// it already. Those who don't may get it with the tab itself.
class SimpleWizardFormHelper : public Implements<Component, ITakesPointerClick> {
    VANTREL_OBJECT(SimpleWizardFormHelper)
    class WizardTab : public Object {
        VANTREL_OBJECT(WizardTab)
        int32_t Tab = 0;
        int32_t RunStep = 0;
    };
    Link<BaseTabManager> TabManager;
    List<Ref<WizardTab>> Wizards = List<Ref<WizardTab>>::New();
    /// Steps that aren't begun anew on their tabs.
    List<Ref<WizardTab>> CancelStartWizards = List<Ref<WizardTab>>::New();
    bool RunWizardOnSwitchTab = false;
    /// With `RunOnAnyTab` the same step for all.
    int32_t AnyTabRunStep = 0;
    bool RunOnAnyTab = false;
    bool HideOnNotHandledTabs = false;
    /// Seconds on the same tab before anything happens by itself.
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

/// Leads from one tab to another, or lets go when the player leaves the tab of a step.
class WizardTabClient : public WizardStepClient {
    VANTREL_OBJECT(WizardTabClient)
    VANTREL_NESTED_ENUM(ActionType, int32_t, SwitchTab = 0, HideWizard = 1, ShowOnlyForCurrentTab = 2, CancelWizard = 3)

    Link<BaseTabManager> TabManager;
    ActionType Action = ActionType::SwitchTab;
    int32_t TargetTab = 0;
    int32_t TabToSwitch = 0;

protected:
    void RunImplementation(const vantrel::Action<>&) override;
    void OnEnabled() override { TabManager->OnSelectedIndexChanged.Subscribe(_onTab); }
    void OnDisabled() override;

private:
    void HandleTab() const;

    const vantrel::Action<> _onTab{this, &WizardTabClient::HandleTab};
};

/// Tutorials that wait for a screen look again when one of these tabs is shown.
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

/// A question mark that explains: the context has the key of the text, and perhaps of a second one.
class WizardFormHelperBinding : public Implements<Binding, ITakesPointerClick> {
    VANTREL_OBJECT(WizardFormHelperBinding)
    VANTREL_NESTED_ENUM(ViewTypes, int32_t, Default = 0, SimpleType = 1)

    BindingPath ExtraPath;
    bool ShowExtraText = false;
    bool ShowGirl = true;
    /// By the assistant, or in a plain popup.
    ViewTypes Type = ViewTypes::Default;

    void OnPointerClick(PointerEvent& event) override;

protected:
    void RegisterPaths() override;
};

class FormWizardHelperState : public Object {
public:
    String Text;
    explicit FormWizardHelperState(const String& text) : Text(text) {}
};

/// That plain popup.
class FormWizardHelperSimplePopupContext : public PopupContext<FormWizardHelperState> {
    VANTREL_OBJECT(FormWizardHelperSimplePopupContext)
    StringProperty Text;

protected:
    void Set() override { Text.Set(CurrentState()->Text); }
};

/// A screen that would be in the way of some tutorials.
class AutostartWizardHelper : public WizardClient {
    VANTREL_OBJECT(AutostartWizardHelper)
    List<WizardKindId> Wizards;

protected:
    void WizardChanged() override;
};

/// The context asks for tutorials, by the bits of a number from the second on: the first that may start does.
class WizardModeBinding : public NumericBinding {
    VANTREL_OBJECT(WizardModeBinding)
    /// For 2, 4, 8 and so on.
    List<WizardKindId> Wizards;
    /// Their first step only waits for the screen.
    List<WizardKindId> BegunAtOnce;

protected:
    void ApplyNewValue(double value) override;

private:
    Routine StartLater(int32_t mode);
};

/// A step lasts as long as the context says yes.
class WizardBooleanHelperBinding : public BooleanBinding {
    VANTREL_OBJECT(WizardBooleanHelperBinding)
    VANTREL_NESTED_ENUM(Actions, int32_t, Cancel = 0, ExplicitCall = 1)

    Actions Action = Actions::Cancel;
    List<int32_t> RunOnSteps;
    /// Otherwise it only counts at the beginning of a step.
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
