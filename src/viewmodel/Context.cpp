#include "viewmodel/Context.h"

#include "base/List.h"
#include "base/Register.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "viewmodel/IPurchaseGate.h"
#include "viewmodel/VariableContext.h"
#include "viewmodel/containers/IContextCollection.h"
#include "viewmodel/properties/FieldProperty.h"

namespace vantrel {

static constinit Logger Log("ContextHelper");

VANTREL_TYPE(Context, Object, FIELD(IsBusy))

NotFoundException::NotFoundException(bool dependencyAdded)
    : Exception("The path leads to nothing yet"), DependencyAdded(dependencyAdded) {}

std::span<const TypeInfo* const> Command::Parameters() const { return _method->parameters; }

void Command::Execute(std::initializer_list<Value> args) const {
    if (args.size() != _method->parameters.size())
        throw ArgumentException(Format("{0} takes {1} arguments", _method->name, _method->parameters.size()));
    // The command may remove the last reference to its object, for example when it closes the screen.
    const Ref held(_receiver);
    const auto* method = _method;
    method->call(held.Get(), args.begin(), nullptr);
}

void Context::Enable() {
    MainThread::CheckCurrent();
    if (_enabled) return;
    _enabled = true;
    const Ref held(this);
    EnableImpl();
}

void Context::Disable() {
    MainThread::CheckCurrent();
    if (!_enabled) return;
    _enabled = false;
    const Ref held(this);
    DisableImpl();
}

void Context::PassGate(const Ref<Resources>& price, Action<> buy) {
    Service<IPurchaseGate>()->Pass(price, std::move(buy));
}

void Context::EnableImpl() {
    OnEnabled();
    EnableChildren();
}

void Context::DisableImpl() {
    DisableChildren();
    OnDisabled();
}

void Context::EnableChildren() {
    for (const auto& child : GetChildren()) child->Enable();
}

void Context::DisableChildren() {
    for (const auto& child : GetChildren()) child->Disable();
}

static bool IsProperty(const MemberInfo& member) { return member.type->Is(PropertyBase::ThisType); }

static const void* MemberAddress(const MemberInfo& member, const Object& object) {
    return reinterpret_cast<const char*>(&object) + member.offset;
}

/// Adds the child contexts of `context` to `children`. These are all members that are contexts, with those of the base
/// classes first.
static void AddChildren(const TypeInfo& type, const Context& context, List<Ref<Context>>& children) {
    // End the recursion at `Context`, because it has no members that are contexts.
    if (&type == &Context::ThisType) return;
    AddChildren(*type.base, context, children);
    for (const auto& member : type.members) {
        // Skip members that can't contain a context. Also skip members that are listed as `HIDDEN`, because they refer
        // to contexts of other owners. Such members have no name in JSON.
        if (!member.IsStored() || member.json.empty() || member.type->kind != TypeKind::Class) continue;
        if (!member.type->Is(Context::ThisType)) continue;
        if (const auto& child = *static_cast<const Ref<Object>*>(MemberAddress(member, context)))
            children.Add(child.Cast<Context>());
    }
}

List<Ref<Context>> Context::GetChildren() const {
    auto children = List<Ref<Context>>::New();
    AddChildren(GetType(), *this, children);
    return children;
}

namespace {

/// Follows a path from a context to the context or member at its end.
class Walk {
public:
    Walk(Context* start, PathSteps path, const Link<IBinding>& binding)
        : _node(start), _path(path), _binding(binding) {}

    /// Returns the object that has the member named by the last step of the path. Returns null if the path is wrong.
    Ref<Object> ToLast() {
        while (!_path.empty()) {
            const auto& step = _path.front();
            // A number in the path leads to an item of a list, for example "Rows[3]". The list has a placeholder for
            // each index, which always holds the current item. It calls the binding when the item is replaced.
            if (const auto list = step.Index >= 0 ? _node.As<IContextCollection>() : nullptr) {
                StepThrough(*list->GetItemPlaceholder(step.Index));
            // Only the last name is left. The caller finds the member with this name.
            } else if (_path.size() == 1) {
                return _node;
            } else {
                const auto* member = _node->GetType().FindMember(step.Name.View());
                if (!member || member->kind == MemberKind::Method) {
                    // If `_node` can be replaced by a context of another type, that type may have the member. So it is
                    // only an error if `_node` can't change its type.
                    if (!_canChangeType)
                        Log.ErrorFormat("Failed to get field '{0}' in {1}", step.Name, _node->GetType().Name());
                    return nullptr;
                }
                StepInto(*member);
            }
            if (!_node) throw NotFoundException(_isFollowed);
            _path = _path.subspan(1);
        }
        return nullptr;
    }

    /// Returns the context at the end of the path. Returns null if there is none at the moment.
    Ref<Context> ToContext() {
        for (const auto& step : _path) {
            if (!_node || String::IsNullOrEmpty(step.Name)) break;
            const auto* member = _node->GetType().FindMember(step.Name.View());
            if (member && member->kind != MemberKind::Method) {
                StepInto(*member);
            } else if (const auto list = step.Index >= 0 ? _node.As<IContextCollection>() : nullptr) {
                StepThrough(*list->GetItemPlaceholder(step.Index));
            } else {
                _node = nullptr;
            }
        }
        return _node.As<Context>();
    }

    const String& LastName() const { return _path.front().Name; }

private:
    /// Replaces `_node` by the value of its member. If this value is a `VariableContext`, `_node` becomes the context
    /// inside it, because paths don't name the `VariableContext` itself. If the member is a property or a
    /// `VariableContext`, the binding is called when the member gets another value.
    void StepInto(const MemberInfo& member) {
        // `_node` may hold the only reference to this object and is overwritten below. So keep the object alive.
        const Ref held(_node);
        _isFollowed = false;
        _canChangeType = false;
        if (IsProperty(member)) {
            auto* property = static_cast<PropertyBase*>(const_cast<void*>(MemberAddress(member, *held)));
            property->AddCrossBinding(_binding);
            _isFollowed = true;
            _node = property->GetRawValue().ToObject();
        } else {
            _node = Value::Get(*held, member).ToObject();
            if (const auto holder = _node.As<VariableContextBase>()) StepThrough(*holder);
        }
    }
    /// Sets `_node` to the context that the `VariableContext` holds at the moment. The binding is called when the
    /// `VariableContext` gets another context.
    void StepThrough(VariableContextBase& holder) {
        holder.AddCrossBinding(_binding);
        _isFollowed = true;
        _canChangeType = true;
        _node = holder.BaseValue();
    }

    Ref<Object> _node;
    PathSteps _path;
    const Link<IBinding>& _binding;
    /// True if the binding will be called when `_node` is replaced by another object.
    bool _isFollowed = false;
    /// True if `_node` can be replaced by a context of another type, which may not have the same members.
    bool _canChangeType = false;
};

}

FoundProperty Context::FindProperty(PathSteps path, const Link<IBinding>& binding) {
    Walk walk(this, path, binding);
    const auto owner = walk.ToLast();
    const auto* member = owner ? owner->GetType().FindMember(walk.LastName().View()) : nullptr;
    if (!member || member->kind == MemberKind::Method) return {};
    if (IsProperty(*member))
        return {owner, static_cast<PropertyBase*>(const_cast<void*>(MemberAddress(*member, *owner)))};
    // The member is a plain field, but bindings can only read properties. So return a property that reads the field.
    const auto constantProperty = New<FieldProperty>(owner, *member);
    return {constantProperty, constantProperty.Get()};
}

Command Context::FindCommand(PathSteps path, const Link<IBinding>& binding) {
    Walk walk(this, path, binding);
    const auto owner = walk.ToLast();
    const auto* member = owner ? owner->GetType().FindMember(walk.LastName().View()) : nullptr;
    if (!member || member->kind != MemberKind::Method) return {};
    return {owner, member};
}

/// Logs a warning if the path leads to something else.
Ref<IContextCollection> Context::FindCollection(PathSteps path, const Link<IBinding>& binding) {
    Walk walk(this, path, binding);
    const auto owner = walk.ToLast();
    if (!owner) return nullptr;
    const auto* member = owner->GetType().FindMember(walk.LastName().View());
    if (member && member->kind != MemberKind::Method && !IsProperty(*member))
        if (auto list = Value::Get(*owner, *member).ToObject().As<IContextCollection>()) return list;
    const auto& name = walk.LastName();
    Log.WarnFormat("Cannot bind Collection '{0}' in node '{1}'", String::IsNullOrEmpty(name) ? String("<EMPTY>") : name,
                   owner);
    return nullptr;
}

Ref<Context> Context::FindInnerContext(PathSteps path, const Link<IBinding>& binding) {
    return Walk(this, path, binding).ToContext();
}

}
