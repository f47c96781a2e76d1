#pragma once

#include "viewmodel/FormNavigation.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// A context that is opened with a state, which says what to show. The state is null if the caller passed none.
class IContextWithState : public Interface {
public:
    virtual Ref<Object> RawState() const = 0;
    /// Tells the context what to show. Throws `InvalidCastException` if the state has the wrong type.
    virtual void SetState(const Ref<Object>& state) = 0;
};

/// The part of `FormContext` that doesn't depend on the type of the state.
class FormContextBase : public RefreshableContext {
    VANTREL_OBJECT(FormContextBase)
    BoolProperty CanGoBack{true};
    BoolProperty CanClose{true};
    StringProperty TitleText;
    StringProperty HelpText;
    StringProperty ExtraHelpText;

    /// The tabs that the caller wants to see when the screen opens.
    Ref<vantrel::TabNavigation> TabNavigation;

    void OnCloseClick() { Close(); }
    /// Closes the topmost popup. If no popup is open, goes back to the previous screen.
    virtual void OnBackClick();
    virtual void Close();
};

/// A screen. The `State` that it is opened with says what to show. It is refreshed like any `RefreshableContext`.
///
///     class UnitInfoState : public StateFor<FormType::UnitInfoForm> { ... };
///     class UnitInfoContext : public FormContext<UnitInfoState> { ... };
template <class TState>
class FormContext : public Implements<FormContextBase, IContextWithState> {
public:
    using State = TState;

    Ref<TState> CurrentState;
    /// Returns the current state. Creates a default one if the screen was opened without a state.
    const Ref<TState>& NotEmptyState() {
        if (!CurrentState) CurrentState = New<TState>();
        return CurrentState;
    }

    Ref<Object> RawState() const override { return CurrentState; }
    void SetState(const Ref<Object>& state) override { CurrentState = state.template Cast<TState>(); }
};

}
