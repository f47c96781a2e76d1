#pragma once

#include <span>

#include "base/Exception.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

class IContextCollection;
struct MemberInfo;

/// One step of a path through contexts: the name of a member, or for "[3]" an item of a list.
struct PathStep {
    String Name;
    int32_t Index = -1;
};
using PathSteps = std::span<const PathStep>;

/// A path led to something that isn't there yet. The binding is told once it may be, if it was noted on the way.
class NotFoundException : public Exception {
public:
    explicit NotFoundException(bool dependencyAdded);
    const bool DependencyAdded;
};

/// A property that a path led to, together with the object it lives in.
class FoundProperty {
public:
    FoundProperty() = default;
    FoundProperty(Ref<Object> owner, PropertyBase* property) noexcept
        : _owner(std::move(owner)), _property(property) {}

    explicit operator bool() const noexcept { return _property; }
    PropertyBase* operator->() const noexcept { return _property; }
    PropertyBase* Get() const noexcept { return _property; }
    /// Null when it is a property of another kind.
    template <class T>
    T* As() const noexcept {
        return dynamic_cast<T*>(_property);
    }

private:
    Ref<Object> _owner;
    PropertyBase* _property = nullptr;
};

/// A method of a context, as a button calls it.
class Command {
public:
    Command() = default;
    Command(Ref<Object> receiver, const MemberInfo* method) noexcept
        : _receiver(std::move(receiver)), _method(method) {}

    explicit operator bool() const noexcept { return _method; }
    std::span<const TypeInfo* const> Parameters() const;
    /// `args` as many as there are parameters.
    void Execute(std::initializer_list<Value> args = {}) const;

private:
    Ref<Object> _receiver;
    const MemberInfo* _method = nullptr;
};

/// What a screen or a part of it shows and does: its properties, lists, parts and commands, each found by its name.
///
///     class HelpContext : public SimpleContext {
///         VANTREL_OBJECT(HelpContext)
///         StringProperty Title;
///         Child<ContextList<HelpRowContext>> Rows;
///         void OnCloseClick();
///     };
///     VANTREL_TYPE(HelpContext, SimpleContext, nullptr, FIELD(Title), FIELD(Rows), METHOD(OnCloseClick))
///
/// Contexts among the fields are its parts: they are enabled and disabled with it. One that somebody else looks after
/// is tabled as `HIDDEN`. Main thread only.
class Context : public Object {
    VANTREL_OBJECT(Context)
    bool Enabled() const noexcept { return _enabled; }
    void Enable();
    void Disable();

    /// What is at the end of the path; absent when there is no such member. The binding is noted wherever the path
    /// leads through something that may be replaced. Throws `NotFoundException` when nothing is there at present.
    FoundProperty FindProperty(PathSteps path, const Link<IBinding>& binding);
    Command FindCommand(PathSteps path, const Link<IBinding>& binding);
    Ref<IContextCollection> FindCollection(PathSteps path, const Link<IBinding>& binding);
    /// The context that the whole path leads to, or nothing.
    Ref<Context> FindInnerContext(PathSteps path, const Link<IBinding>& binding);

protected:
    virtual void EnableImpl();
    virtual void DisableImpl();
    /// Before its parts.
    virtual void OnEnabled() {}
    /// After its parts.
    virtual void OnDisabled() {}
    virtual void EnableChildren();
    virtual void DisableChildren();
    List<Ref<Context>> GetChildren() const;

private:
    bool _enabled = false;
};

/// The type of a part that holds contexts of one kind, as its owner's table tells it.
template <class T>
constexpr TypeInfo Holding(const char* name, const TypeInfo& holder) {
    return {.name = name, .kind = TypeKind::Class, .base = &holder, .element = TypeOf<T>};
}

/// One that doesn't refresh from the player's state: rows, panels and popups that show what they are given.
using SimpleContext = Context;

/// A part of a context that is made with it and never replaced.
template <class T>
class Child {
public:
    static constexpr bool IsPlainMemory = true;

    Child() : _context(New<T>()) {}
    template <class... Args>
        requires(sizeof...(Args) > 0)
    explicit Child(Args&&... args) : _context(New<T>(std::forward<Args>(args)...)) {}
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    T* operator->() const noexcept { return _context.Get(); }
    T& operator*() const noexcept { return *_context.Get(); }
    operator const Ref<T>&() const noexcept { return _context; }
    /// Among others of several kinds, as the tabs of a screen.
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<T*, U*>)
    operator Ref<U>() const noexcept {
        return _context;
    }

private:
    const Ref<T> _context;
};
template <class T>
struct TypeFor<Child<T>> : TypeFor<T> {};

}
