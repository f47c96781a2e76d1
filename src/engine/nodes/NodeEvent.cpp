#include "engine/nodes/NodeEvent.h"

#include "base/Exception.h"
#include "base/FormerNames.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/Guarded.h"
#include "engine/EngineLog.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/TextValue.h"

namespace vantrel {

VANTREL_TYPE(MethodCall, Object,
    FIELD(Target),
    FIELD(Method),
    FIELD(With))
VANTREL_STRUCT(NodeCalls, FIELD(_wired, "Calls"))

namespace {

/// Returns the method with this name and number of parameters, or null if there is none. If a class and its base class
/// both have such a method, returns that of the class itself.
const MemberInfo* FindMethod(const TypeInfo& type, std::string_view name, size_t parameters) {
    for (const auto* each = &type; each; each = each->base)
        for (const auto& member : each->members)
            if (member.kind == MemberKind::Method && name == member.name && member.parameters.size() == parameters)
                return &member;
    const auto current = CurrentName(name);
    return current.empty() ? nullptr : FindMethod(type, current, parameters);
}

/// Converts a text from a template to the type of a parameter. Throws if the text doesn't fit.
Value FromText(const TypeInfo& type, const String& text) {
    // The type is known only at run time, so use raw memory for the variable. The largest type that `ReadText` can read
    // is a colour with 16 bytes.
    alignas(std::max_align_t) std::byte memory[16] = {};
    if (type.Variable().size > sizeof(memory) || !ReadText(type, text, memory))
        throw ArgumentException(Format("'{0}' is no {1}", text, type.name));
    auto value = Value::Copy(type, memory);
    // C++ doesn't call destructors in raw memory. A number needs none, but a string does.
    if (type.Variable().destroy) type.Variable().destroy(memory, 1);
    return value;
}

}

bool MethodCall::TryInvoke(Component& target, std::string_view method, const Value& argument) {
    const Value* const noArguments = nullptr;
    Value* const noResult = nullptr;
    // A component can have two methods with this name. If there is an argument, prefer the one with a parameter.
    const auto* found = argument.IsNull() ? nullptr : FindMethod(target.GetType(), method, 1);
    if (found) {
        found->call(&target, &argument, noResult);
        return true;
    }
    found = FindMethod(target.GetType(), method, 0);
    if (found) found->call(&target, noArguments, noResult);
    return found;
}

/// Calls `Method` of `Target`. The event does this each time it occurs. `argument` is the argument of the event. If the
/// template has defined a constant (`With`), the method gets this constant instead.
void MethodCall::Invoke(const Value& argument) const {
    auto* target = Target.Get();
    if (!target) return;
    auto argumentToPass = argument;
    if (!With.IsNull()) {
        const auto* member = FindMethod(target->GetType(), Method, 1);
        if (!member)
            throw ArgumentException(Format("{0} has no method {1} with one argument", target->ToString(), Method));
        argumentToPass = FromText(*member->parameters[0], With);
    }
    if (!TryInvoke(*target, Method, argumentToPass))
        throw ArgumentException(Format("{0} has no method {1}", target->ToString(), Method));
}

/// Connects a method to this event. Each time the event occurs, it then calls this method of `target`. `with` is a
/// constant that is passed to the method. If it is null, the argument of the event is passed.
void NodeCalls::Wire(const Link<Component>& target, const String& method, const String& with) {
    const auto call = New<MethodCall>();
    call->Target = target;
    call->Method = method;
    call->With = with;
    if (!_wired) _wired = List<Ref<MethodCall>>::New();
    _wired.Add(call);
}

void NodeCalls::CallWired(const Value& argument) const {
    if (!_wired) return;
    for (const auto& call : List(_wired))
        Guarded(EngineLog, "Wired call", call->Target.Get(), [&] { call->Invoke(argument); });
}

/// Calls `invoke` for each component of the node. `invoke` calls a method and returns false if the component doesn't
/// have it. The result is true if at least one component has the method.
template <class Invoke>
static bool SendToAll(const SceneNode& node, const Invoke& invoke) {
    bool isHandled = false;
    for (const auto& component : node.GetAll<Component>())
        if (component) Guarded(EngineLog, "Message", component.Get(), [&] { isHandled |= invoke(*component); });
    return isHandled;
}

bool SendMessage(const SceneNode& node, std::string_view method, const Value& argument) {
    return SendToAll(node, [&](Component& component) { return MethodCall::TryInvoke(component, method, argument); });
}

bool SendText(const SceneNode& node, std::string_view method, const String& constant) {
    if (constant.IsNull()) return SendMessage(node, method);
    return SendToAll(node, [&](Component& component) {
        const auto* member = FindMethod(component.GetType(), method, 1);
        return MethodCall::TryInvoke(component, method, member ? FromText(*member->parameters[0], constant) : Value());
    });
}

}
