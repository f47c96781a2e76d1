#pragma once

#include "base/DateTime.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// What a popup's view tells its context.
class IPopupContext : public Interface {
public:
    /// How it closes itself; true for at once.
    virtual void SetCloseAction(Action<bool> action) = 0;
    virtual void OnClosed() = 0;
};

/// A popup's record with the moment at which the popup closes by itself, if any.
class IDeadlineState : public Interface {
public:
    virtual std::optional<DateTime> Deadline() const = 0;
};

[[noreturn]] void ThrowNoState(const Object& context);

/// See `PopupContext` and `PopupContextRefreshable`.
template <class Base>
class PopupContextOver : public Implements<Base, IPopupContext> {
public:
    void SetCloseAction(Action<bool> action) override { _closeAction = std::move(action); }
    void OnClosed() override {}
    void Close(bool sync) { _closeAction.SafeInvoke(sync); }
    virtual void ClosePopup() { Close(false); }

private:
    Action<bool> _closeAction;
};

class PopupContextBase : public PopupContextOver<SimpleContext> {
    VANTREL_OBJECT(PopupContextBase)
};
class PopupContextRefreshableBase : public PopupContextOver<RefreshableContext> {
    VANTREL_OBJECT(PopupContextRefreshableBase)
};

/// A popup that shows the record it was opened with: `Set` fills it.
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
    /// Whether it can be opened without a record.
    virtual bool NullableState() const { return true; }
    virtual void Set() = 0;
};

/// A popup that shows something of the player's state as well.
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
