#pragma once

#include <type_traits>

#include "net/CmdNotifier.h"
#include "net/ICmd.h"

namespace vantrel {

/// A callback for a command. It can be a lambda, an `Action` or a method, `{this, &Screen::OnSent}`. It takes either no
/// argument or the command.
template <class TCmd>
class CmdCallback {
public:
    CmdCallback(std::nullptr_t) noexcept {}
    template <class F>
        requires(std::is_invocable_v<F&> || std::is_invocable_v<F&, const Ref<TCmd>&>)
    CmdCallback(F callback)
        : _handler([callback = std::move(callback)](const Ref<ICmd>& cmd) mutable {
              if constexpr (std::is_base_of_v<Callback, F>)
                  if (!callback) return;
              if constexpr (std::is_invocable_v<F&>)
                  callback();
              else
                  callback(Ref<TCmd>(static_cast<TCmd*>(cmd.Get())));
          }) {}
    template <class T, class Class>
    CmdCallback(T* receiver, void (Class::*method)()) : CmdCallback(Action<>(receiver, method)) {}
    template <class T, class Class, class Param>
    CmdCallback(T* receiver, void (Class::*method)(Param))
        : CmdCallback(Action<const Ref<TCmd>&>(receiver, method)) {}

    operator const CmdNotifier::Handler&() const noexcept { return _handler; }

private:
    CmdNotifier::Handler _handler;
};

/// Adds IfOk(), IfError() and similar functions to a command class. They set the callbacks in its `Notifier`. Call them
/// before Execute(). They return the command, so the calls can be chained:
///
///     New<RenameCmd>(name)
///         ->IfOk({this, &Screen::OnRenamed})
///         ->IfError([](const Ref<RenameCmd>& cmd) { ... })
///         ->Execute();
template <class Self, class Base>
class CmdCallbacks : public Base {
public:
    using Base::Base;

    Ref<Self> IfStarting(const CmdCallback<Self>& handler) { return Base::Notifier.SetOnStarting(handler), This(); }
    Ref<Self> IfOk(const CmdCallback<Self>& handler) { return Base::Notifier.SetOnOk(handler), This(); }
    Ref<Self> IfError(const CmdCallback<Self>& handler) { return Base::Notifier.SetOnError(handler), This(); }
    Ref<Self> IfFinished(const CmdCallback<Self>& handler) { return Base::Notifier.SetOnFinished(handler), This(); }

    // Adds a callback to a command that other code has created. It doesn't replace the callbacks of that code.

    Ref<Self> Follow(CmdEvent event, const CmdCallback<Self>& handler) {
        return Base::Notifier.Follow(event, handler), This();
    }
    /// Adds a callback for the last event of a command. This is `Over` for requests to a server, and `Finished` for
    /// other commands. `Over` is reported even if the player's session has ended. Then a request reports no other
    /// event.
    Ref<Self> FollowToEnd(const CmdCallback<Self>& handler) {
        constexpr bool IsRequest = requires(Self& self) { self.IfOver(handler); };
        return Follow(IsRequest ? CmdEvent::Over : CmdEvent::Finished, handler);
    }

    /// Makes the command call its callbacks on the thread on which it is running. Without this, a command that was
    /// created on the main thread calls its callbacks there.
    Ref<Self> SwitchNotifierToSyncMode() { return Base::Notifier.SwitchToSyncMode(), This(); }

protected:
    /// The return value of functions that can be chained.
    Ref<Self> This() noexcept { return static_cast<Self*>(this); }
};

}
