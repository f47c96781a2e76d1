#pragma once

#include "base/List.h"
#include "base/Value.h"
#include "core/EventNoExcept.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// A method of a component that a template names, with one constant or none.
class MethodCall : public Object {
    VANTREL_OBJECT(MethodCall)
    Link<Component> Target;
    String Method;
    String With;  // a number or a text, as the method takes it; absent: what the event tells, if anything

    void Invoke(const Value& argument) const;
    /// Calls a registered method by name. False when the component has none of this name that takes so much.
    static bool TryInvoke(Component& target, std::string_view method, const Value& argument);
};

/// Calls the method of all components of a node that have it, as the device's messages and animation marks do. False
/// when none has.
bool SendMessage(const SceneNode& node, std::string_view method, const Value& argument = {});
/// The same with a constant that a template tells, a number or a text, as each method takes it; absent for none.
bool SendText(const SceneNode& node, std::string_view method, const String& constant);

/// The calls that a template has wired to an event. They are all that a copy of the event takes over.
class NodeCalls {
public:
    static const TypeInfo ThisType;

    void Wire(const Link<Component>& target, const String& method, const String& with = nullptr);

protected:
    void CallWired(const Value& argument) const;

private:
    friend struct NodeCallsTypeTable;

    List<Ref<MethodCall>> _wired;
};

/// An event of a component that templates can wire to methods, and code can subscribe to:
///
///     NodeEvent<> OnClick{"Button.OnClick"};             // a field, registered as FIELD(OnClick)
///     button->OnClick.Subscribe({this, &Screen::Buy});
///
/// A failing call or subscriber is logged, and the others run all the same.
template <class... Args>
    requires(sizeof...(Args) <= 1)
class NodeEvent : public NodeCalls {
public:
    explicit NodeEvent(const char* tag) : _event(tag) {}

    void Subscribe(Action<Args...> action, String tag = nullptr) const {
        _event.Subscribe(std::move(action), std::move(tag));
    }
    void Unsubscribe(const Action<Args...>& action) const { _event.Unsubscribe(action); }
    void Dispatch(Args... args) const {
        if constexpr (sizeof...(Args) == 0)
            CallWired({});
        else
            CallWired(Value::Of(args)...);
        _event.Dispatch(args...);
    }
    /// For an `EventSubscriber`.
    const EventNoExcept<Args...>& Event() const noexcept { return _event; }

private:
    EventNoExcept<Args...> _event;
};

}
