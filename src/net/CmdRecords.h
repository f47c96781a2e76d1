#pragma once

#include <type_traits>

#include "base/Ref.h"
#include "base/Void.h"

namespace vantrel {

/// Creates the record that a command sends: `MakeInput<RenameInput>([&](auto& input) { input.Name = name; })`.
template <class T, class Fill>
Ref<T> MakeInput(Fill fill) {
    const auto input = New<T>();
    fill(*input);
    return input;
}

/// Base class for commands that receive a record of the type `TOut` from the server. Override OnOk(output) to use the
/// record. If `TOut` is Void, the command receives no record.
template <class TOut, class Base>
class CmdOutput : public Base {
protected:
    /// `output` is null if the server has sent no record.
    virtual void OnOk(const Held<TOut>& output) {}
    void OnOk() override { OnOk(this->Response()->Output()); }
};
template <class Base>
class CmdOutput<Void, Base> : public Base {
protected:
    void OnOk() override {}
};

/// Like CmdOutput, but for commands that change the state of the player or the alliance. The server usually sends only
/// a record, but it can also send the complete new state. Override OnOkPartial() for responses without this state, and
/// OnOkFull() for responses with it.
template <class TOut, class Base>
class RefreshCmdOutput : public Base {
protected:
    virtual void OnOkFull(const Held<TOut>& output) {}
    virtual void OnOkPartial(const Held<TOut>& output) {}

private:
    void OnOkFull() final { OnOkFull(this->Response()->Value); }
    void OnOkPartial() final { OnOkPartial(this->Response()->Value); }
};
template <class Base>
class RefreshCmdOutput<Void, Base> : public Base {};

/// Base class for commands that send a record of the type `TIn` to the server. The constructor creates the request from
/// the name of the server's method, or from a URL, and the record. If `TIn` is Void, the request contains no record.
template <class TIn, class TRequest, class Base>
class CmdInput : public Base {
protected:
    /// For commands that send no record.
    explicit CmdInput(const String& method)
        requires(std::is_same_v<TIn, Void>)
    {
        this->SetRequest(New<TRequest>(method));
    }
    CmdInput(const String& method, const Held<TIn>& input)
        requires(!std::is_same_v<TIn, Void>)
    {
        this->SetRequest(New<TRequest>(method, input));
    }
};

/// Combines CmdInput and CmdOutput.
template <class TIn, class TOut, class TRequest, class Base>
class CmdRecords : public CmdInput<TIn, TRequest, CmdOutput<TOut, Base>> {
protected:
    using CmdRecords::CmdInput::CmdInput;
};

}
