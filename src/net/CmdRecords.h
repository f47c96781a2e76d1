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

/// Like CmdOutput, but for commands whose response may also contain the complete state of the player or the alliance.
/// OnOkFull() handles responses with this state, and OnOkPartial() handles responses without it.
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

/// Adds a constructor that takes the server's method or the URL, and the record to send. If `TIn` is Void, there is no
/// record.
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
