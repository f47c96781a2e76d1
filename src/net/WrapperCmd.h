#pragma once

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
    void End(bool isOk) {
        if (isOk)
            Notifier.OnOk();
        else
            Notifier.OnError();
        Notifier.OnFinished();
    }

    CmdNotifier Notifier;

private:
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

protected:
    using CmdCallbacks<Self, BaseWrapperCmd>::CmdCallbacks;
};

}
