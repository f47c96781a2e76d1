#pragma once

#include "base/Ref.h"

namespace vantrel {

/// The parameters of a screen or popup. They say which one they belong to, so that `Open` needs nothing else:
///
///     class UnitInfoState : public StateFor<FormType::UnitInfoForm> { ... };
///     AppViewModel::Forms()->Open(New<UnitInfoState>(unit));
template <auto Type>
class StateFor : public Object {
public:
    static constexpr auto Opens = Type;
};

/// A screen or popup with its parameters. Functions that open one take this object. Callers pass one of these instead:
///
///     Open(New<UnitInfoState>(unit));                                 a state that derives from `StateFor`
///     Open(FormType::QuestsForm);                                     a screen without parameters
///     Open({FormType::MyItemsForm, New<BlackMarketState>(category)}); a state that several screens share
template <class T>
struct ToOpen {
    T Type;
    Ref<Object> State;

    ToOpen(T type, Ref<Object> state = nullptr) : Type(type), State(std::move(state)) {}
    template <class S>
        requires std::is_same_v<decltype(S::Opens), const T>
    ToOpen(const Ref<S>& state) : ToOpen(S::Opens, Ref<Object>(state)) {}
    /// The state already says what it opens, so don't repeat it.
    template <class S>
        requires requires { S::Opens; }
    ToOpen(T, const Ref<S>&) = delete;
};

}
