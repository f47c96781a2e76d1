#pragma once

#include "base/DateTime.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The functions of a popup's context that its view calls.
class IPopupContext : public Interface {
public:
    /// Sets the action that closes the popup. Its parameter is true if the popup must close immediately.
    virtual void SetCloseAction(Action<bool> action) = 0;
    virtual void OnClosed() = 0;
};

/// The state of a popup that closes automatically at a certain time.
class IDeadlineState : public Interface {
public:
    virtual std::optional<DateTime> Deadline() const = 0;
};

[[noreturn]] void ThrowNoState(const Object& context);

/// The functions that `PopupContext` and `PopupContextRefreshable` have in common.
template <class Base>
class PopupContextOver : public Implements<Base, IPopupContext> {
public:
    void SetCloseAction(Action<bool> action) override { _closeAction = std::move(action); }
    void OnClosed() override {}
    /// Closes the popup immediately. Use this function before you open another popup or screen. Otherwise both can be
    /// visible for one frame.
    void CloseImmediately() { _closeAction.SafeInvoke(true); }
    void CloseInNextFrame() { _closeAction.SafeInvoke(false); }
    virtual void ClosePopup() { CloseInNextFrame(); }

private:
    Action<bool> _closeAction;
};

class PopupContextBase : public PopupContextOver<Context> {
    VANTREL_OBJECT(PopupContextBase)
};
class PopupContextRefreshableBase : public PopupContextOver<RefreshableContext> {
    VANTREL_OBJECT(PopupContextRefreshableBase)
};

/// A popup. `Set` is called when the popup is opened and fills the properties from the state.
template <class TState>
class PopupContext : public Implements<PopupContextBase, IContextWithState> {
public:
    using State = TState;

    Property<Ref<TState>> PopupState;

    Ref<Object> RawState() const override { return PopupState.Value(); }
    void SetState(const Ref<Object>& state) override {
        PopupState.Set(state.template Cast<TState>());
        if (!state && !NullableState()) ThrowNoState(*this);
        Set();
    }

protected:
    const Ref<TState>& CurrentState() const { return PopupState.Value(); }
    /// Returns true if the popup can be opened without a state.
    virtual bool NullableState() const { return true; }
    virtual void Set() = 0;
};

/// A popup that also shows data from the player's state.
template <class TState>
class PopupContextRefreshable : public Implements<PopupContextRefreshableBase, IContextWithState> {
public:
    using State = TState;

    Ref<TState> CurrentState;

    Ref<Object> RawState() const override { return CurrentState; }
    void SetState(const Ref<Object>& state) override {
        CurrentState = state.template Cast<TState>();
        if (!state && !NullableState()) ThrowNoState(*this);
        Set();
    }

protected:
    virtual bool NullableState() const { return true; }
    virtual void Set() { this->MarkAsDirtyAndResubscribe(); }
};

}
