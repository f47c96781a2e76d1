#pragma once

#include "viewmodel/FormNavigation.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Takes the record that a screen or popup is opened with; absent when it is opened without one.
class IContextWithState : public Interface {
public:
    virtual Ref<Object> RawState() const = 0;
    /// Throws `InvalidCastException` for a record of another kind.
    virtual void SetState(const Ref<Object>& state) = 0;
};

/// See `FormContext`.
class FormContextBase : public RefreshableContext {
    VANTREL_OBJECT(FormContextBase)
    BoolProperty CanGoBack{true};
    BoolProperty CanClose{true};
    StringProperty TitleText;
    StringProperty HelpText;
    StringProperty ExtraHelpText;

    /// The tabs it was opened on.
    Ref<vantrel::TabNavigation> TabNavigation;

    void OnCloseClick() { Close(); }
    /// Closes the popup on top, or goes to the screen below.
    virtual void OnBackClick();
    virtual void Close();
};

/// A screen. It is opened with a `State` that tells what to show, and refreshed like any `RefreshableContext`.
///
///     struct UnitInfoState : Object { Ref<SceneObject> Unit; };
///     class UnitInfoContext : public FormContext<UnitInfoState> { ... };
template <class TState>
class FormContext : public Implements<FormContextBase, IContextWithState> {
public:
    using State = TState;

    Ref<TState> CurrentState;
    /// A default one when it was opened without.
    const Ref<TState>& NotEmptyState() {
        if (!CurrentState) CurrentState = New<TState>();
        return CurrentState;
    }

    Ref<Object> RawState() const override { return CurrentState; }
    void SetState(const Ref<Object>& state) override { CurrentState = state.template Cast<TState>(); }
};

}
