#pragma once

#include <concepts>
#include <mutex>

#include "base/List.h"
#include "base/Void.h"
#include "net/CmdCallbacks.h"
#include "net/FaultDto.h"

namespace vantrel {

/// Work that looks like one call to a server: local, or made of other commands. Its `Execute` reports through the
/// notifier: starting, maybe request start, then OK or error, then finished. It may run again after that.
class BaseWrapperCmd : public Implements<Object, ICmd> {
public:
    explicit BaseWrapperCmd(String commandName) : Notifier(this), _tag(std::move(commandName)) {}

    String Tag() const override { return _tag; }

    /// To be set before an error is reported.
    Ref<vantrel::FaultDto> FaultDto;

protected:
    /// Reports the start. False when the work can't be done: the command has ended with an error then.
    bool Begin(bool isPossible = true) {
        Notifier.OnStarting();
        if (isPossible)
            Notifier.OnRequestStart();
        else
            End(false);
        return isPossible;
    }
    void End(bool isOk) noexcept {
        if (isOk)
            Notifier.OnOk();
        else
            Notifier.OnError();
        Notifier.OnFinished();
    }
    /// With an error if there is a fault.
    void Finish() noexcept { End(!FaultDto); }
    /// With a fault, which counts if it is the first.
    void Fail(const Ref<vantrel::FaultDto>& fault) noexcept;

    CmdNotifier Notifier;
    bool _errorPopupEnabled = true;

    // For a command of several steps.

    /// Runs one; what it throws is the command's fault, and its end.
    void RunStep(const Action<>& step) noexcept;
    template <class TCmd>
    using PartEnd = Action<const Ref<TCmd>&, const Ref<vantrel::FaultDto>&>;

    /// Executes another command as a part of this one and tells its end, once: with a fault, or with none.
    template <class TCmd>
    void StartPart(const Ref<TCmd>& cmd, std::type_identity_t<PartEnd<TCmd>> onEnd) {
        // What its caller wants goes for its parts as well.
        if constexpr (requires { cmd->DisableErrorPopup(); })
            if (!_errorPopupEnabled) cmd->DisableErrorPopup();

        struct Part : Object {
            PartEnd<TCmd> OnEnd;
            void End(const Ref<TCmd>& cmd, const Ref<vantrel::FaultDto>& fault) {
                std::exchange(OnEnd, nullptr).SafeInvoke(cmd, fault);
            }
        };
        const auto part = New<Part>();
        part->OnEnd = std::move(onEnd);
        cmd->Follow(CmdEvent::Ok, [part](const Ref<TCmd>& cmd) { part->End(cmd, nullptr); })
            ->Follow(CmdEvent::Error, [part](const Ref<TCmd>& cmd) { part->End(cmd, FaultOf(*cmd)); })
            // A game command says nothing else when the player's session is over.
            ->FollowToEnd([part](const Ref<TCmd>& cmd) { part->End(cmd, New<vantrel::FaultDto>()); })
            ->Execute();
    }
    /// Executes another command as a part of this one. `next`, which gets it, is the step after its success; its fault
    /// is this one's, and its end.
    template <class TCmd, std::invocable<const Ref<TCmd>&> Next>
    void Await(const Ref<TCmd>& cmd, Next next) {
        cmd->SwitchNotifierToSyncMode();
        StartPart(cmd, [held = Ref(this), next](const Ref<TCmd>& cmd, const Ref<vantrel::FaultDto>& fault) {
            if (fault)
                held->Fail(fault);
            else
                held->RunStep([&] { next(cmd); });
        });
    }
    /// The same with several at once. `take` gets those that succeed, one at a time. `next` is the step after the last
    /// of all; the first fault, if any, is this command's then.
    template <class TCmd, std::invocable<const Ref<TCmd>&> Take>
    void AwaitAll(const List<Ref<TCmd>>& commands, Take take, const Action<>& next) {
        if (commands.Count() == 0) return next();
        _awaited = commands.Count();
        for (const auto& cmd : commands) {
            cmd->SwitchNotifierToSyncMode();
            StartPart(cmd, [held = Ref(this), take, next](const Ref<TCmd>& cmd, const Ref<vantrel::FaultDto>& fault) {
                held->OnPartFinished(fault, [&] { take(cmd); }, next);
            });
        }
    }
    /// Executes another command as the last part: this one ends as that does.
    template <class TCmd>
    void EndWith(const Ref<TCmd>& cmd) {
        StartPart(cmd, [held = Ref(this)](const Ref<TCmd>&, const Ref<vantrel::FaultDto>& fault) {
            if (fault) held->FaultDto = fault;
            held->End(!fault);
        });
    }

private:
    template <class TCmd>
    static Ref<vantrel::FaultDto> FaultOf(const TCmd& cmd) {
        Ref<vantrel::FaultDto> fault;
        if constexpr (std::is_base_of_v<BaseWrapperCmd, TCmd>)
            fault = cmd.FaultDto;
        else
            fault = cmd.Response()->FaultDto;
        return fault ? fault : New<vantrel::FaultDto>();
    }
    void OnPartFinished(Ref<vantrel::FaultDto> fault, const Action<>& take, const Action<>& next) noexcept;

    std::mutex _mutex;  // of what commands that run at once do here
    int32_t _awaited = 0;
    const String _tag;
};

/// With its input and its result, `Void` for a missing one:
///
///     class GetNetworkStateCmd : public WrapperCmd<GetNetworkStateCmd, Void, NetworkState> { ... };
template <class Self, class TInput, class TOutput>
class WrapperCmd : public CmdCallbacks<Self, BaseWrapperCmd> {
public:
    Held<TInput> Dto{};
    /// To be set before OK is reported.
    Held<TOutput> ResultDto{};

    Ref<Self> IfRequestStart(const CmdCallback<Self>& handler) {
        return this->Notifier.SetOnRequestStart(handler), this->This();
    }
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }

protected:
    using CmdCallbacks<Self, BaseWrapperCmd>::CmdCallbacks;
};

}
