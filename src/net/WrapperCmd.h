#pragma once

#include <concepts>
#include <mutex>

#include "base/List.h"
#include "base/Void.h"
#include "net/CmdCallbacks.h"
#include "net/FaultDto.h"

namespace vantrel {

/// A command that does local work or executes other commands. Its caller uses it like a single call to a server.
/// Subclasses override Execute(). It must report the start and the result to `Notifier`, which calls the callbacks of
/// the caller. Begin() and Finish() do this. After that, the command can be executed again.
class BaseWrapperCmd : public Implements<Object, ICmd> {
public:
    explicit BaseWrapperCmd(String commandName) : Notifier(this), _tag(std::move(commandName)) {}

    String Tag() const override { return _tag; }

    /// The reason of a failure. Set it before you report an error.
    Ref<vantrel::FaultDto> FaultDto;

protected:
    /// Reports the start of the command. If `isPossible` is false, ends the command with an error and returns false.
    bool Begin(bool isPossible = true) {
        Notifier.OnStarting();
        if (isPossible)
            Notifier.OnRequestStart();
        else
            End(/*isOk=*/false);
        return isPossible;
    }
    void End(bool isOk) noexcept {
        if (isOk)
            Notifier.OnOk();
        else
            Notifier.OnError();
        Notifier.OnFinished();
    }
    /// Ends the command: with an error if `FaultDto` is set, and successfully otherwise.
    void Finish() noexcept { End(!FaultDto); }
    /// Ends the command with a fault. If the command already has a fault, keeps the first one.
    void Fail(const Ref<vantrel::FaultDto>& fault) noexcept;

    CmdNotifier Notifier;
    bool _errorPopupEnabled = true;

    // The following functions are for commands with several steps.

    /// Runs a step. If it throws, the command ends with this exception as its fault.
    void RunStep(const Action<>& step) noexcept;
    template <class TCmd>
    using PartEnd = Action<const Ref<TCmd>&, const Ref<vantrel::FaultDto>&>;

    /// Executes another command as a part of this one. `onEnd` is called once when the other command has ended. It
    /// receives its fault, or null if it has succeeded.
    template <class TCmd>
    void StartPart(const Ref<TCmd>& cmd, std::type_identity_t<PartEnd<TCmd>> onEnd) {
        // If the caller has disabled the error popup of this command, the other command must not show one either.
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
            // After the end of the player's session, a game command reports neither `Ok` nor `Error`, only `Over`. Then
            // the part has failed. After `Ok` or `Error`, this call does nothing.
            ->FollowToEnd([part](const Ref<TCmd>& cmd) { part->End(cmd, New<vantrel::FaultDto>()); })
            ->Execute();
    }
    /// Executes another command, `cmd`, as a part of this one. If `cmd` succeeds, `next` is called with it. If `cmd`
    /// fails, this command ends with the fault of `cmd`.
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
    /// Executes several commands at the same time. `take` is called for each command that succeeds, but never for two
    /// at once. `next` is called when all commands have ended, even if some have failed. The member `FaultDto` of this
    /// command then contains the first fault, so Finish() ends this command with an error.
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
    /// Executes another command as the last part. This command ends with the same result.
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

    std::mutex _mutex;  // protects what parts do that run at the same time
    int32_t _awaited = 0;
    const String _tag;
};

/// A wrapper command with an input and a result. Use `Void` if there is no input or no result:
///
///     class GetNetworkStateCmd : public WrapperCmd<GetNetworkStateCmd, Void, NetworkState> { ... };
template <class Self, class TInput, class TOutput>
class WrapperCmd : public CmdCallbacks<Self, BaseWrapperCmd> {
public:
    Held<TInput> Dto{};
    /// The result of the command. Set it before you report OK.
    Held<TOutput> ResultDto{};

    Ref<Self> IfRequestStart(const CmdCallback<Self>& handler) {
        return this->Notifier.SetOnRequestStart(handler), this->This();
    }
    Ref<Self> DisableErrorPopup() { return this->_errorPopupEnabled = false, this->This(); }

protected:
    using CmdCallbacks<Self, BaseWrapperCmd>::CmdCallbacks;
};

}
