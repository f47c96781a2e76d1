#pragma once

#include <type_traits>

#include "net/CmdNotifier.h"
#include "net/ICmd.h"

namespace vantrel {

/// What callers hand to a command: a callback without arguments or one that takes the command, as a lambda, an `Action`
/// or `{this, &Screen::OnSent}`.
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

/// Gives a class with a `Notifier` the calls that set its callbacks. They are made before `Execute`, chain, and know
/// the command as what it is:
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

    // For whoever passes on or executes what another has made, whose callbacks these never meet.

    Ref<Self> Follow(CmdEvent event, const CmdCallback<Self>& handler) {
        return Base::Notifier.Follow(event, handler), This();
    }
    /// When nothing more comes: over or, for work that isn't a single request, finished.
    Ref<Self> FollowToEnd(const CmdCallback<Self>& handler) {
        constexpr bool isRequest = requires(Self& self) { self.IfOver(handler); };
        return Follow(isRequest ? CmdEvent::Over : CmdEvent::Finished, handler);
    }

    /// Calls back at once, on whatever thread the command reports.
    Ref<Self> SwitchNotifierToSyncMode() { return Base::Notifier.SwitchToSyncMode(), This(); }

protected:
    /// For further calls that chain.
    Ref<Self> This() noexcept { return static_cast<Self*>(this); }
};

}
