#pragma once

#include <type_traits>

#include "base/Ref.h"
#include "base/Void.h"

namespace vantrel {

/// Hands a command the record of its answer.
template <class TOut, class Base>
class CmdOutput : public Base {
protected:
    /// The record is absent when nothing was sent.
    virtual void OnOk(const Held<TOut>& output) {}
    void OnOk() override { OnOk(this->Response()->Output()); }
};
template <class Base>
class CmdOutput<Void, Base> : public Base {
protected:
    void OnOk() override {}
};

/// Gives a command its constructor, with a method or address and the record to send, and its last step, `OnOk` with the
/// record of the answer. `Void` stands for a missing record.
template <class TIn, class TOut, class TRequest, class Base>
class CmdRecords : public CmdOutput<TOut, Base> {
protected:
    explicit CmdRecords(const String& method)
        requires(std::is_same_v<TIn, Void>)
    {
        this->SetRequest(New<TRequest>(method));
    }
    CmdRecords(const String& method, const Held<TIn>& input)
        requires(!std::is_same_v<TIn, Void>)
    {
        this->SetRequest(New<TRequest>(method, input));
    }
};

}
