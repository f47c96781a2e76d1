#pragma once

#include "base/List.h"
#include "base/Value.h"
#include "core/EventNoExcept.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Calls a method of a component when an event occurs. Templates define such calls, for example that a click on a
/// button calls `Close` of a popup.
class MethodCall : public Object {
    VANTREL_OBJECT(MethodCall)
    Link<Component> Target;
    String Method;
    String With;  // the constant as text; if null, the argument of the event is passed

    void Invoke(const Value& argument) const;
    /// Calls the method of `target` with this name. A method without a parameter ignores the argument. A method with a
    /// parameter needs one. Returns false if the component has no such method.
    static bool TryInvoke(Component& target, std::string_view method, const Value& argument);
};

/// Calls the method with this name for each component of the node that has it. Returns false if no component has it.
/// Use this if the name is known only at run time. For example, a message from the device contains the name of the
/// method to call.
bool SendMessage(const SceneNode& node, std::string_view method, const Value& argument = {});
/// Like `SendMessage`, but for an argument that is stored as text. For example, an animation can call a method with a
/// constant. The text is converted to the type of the method's parameter. Null means no argument.
bool SendText(const SceneNode& node, std::string_view method, const String& constant);

/// The base class of `NodeEvent`. It contains the methods that a template has connected to the event. If a node is
/// copied, the events of the copy call the same methods. The subscribers of the event aren't copied, so code must
/// subscribe to the event of the copy again.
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

/// An event of a component. Templates can connect methods to it, and code can subscribe to it:
///
///     NodeEvent<> OnClick{"Button.OnClick"};             // a field, registered as FIELD(OnClick)
///     button->OnClick.Subscribe({this, &Screen::Buy});
///
/// The text "Button.OnClick" is the name of the event in the log. If a method or a subscriber throws, the exception is
/// logged and the others still run.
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
    /// Returns the event in the form that `EventSubscriber::Subscribe` needs.
    const EventNoExcept<Args...>& Event() const noexcept { return _event; }

private:
    EventNoExcept<Args...> _event;
};

}
