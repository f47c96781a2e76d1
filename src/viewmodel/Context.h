#pragma once

#include <concepts>
#include <span>

#include "base/Exception.h"
#include "net/CmdCallbacks.h"
#include "viewmodel/Ask.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

class Context;
class IContextCollection;
class Resources;
struct MemberInfo;

/// One step of a path through contexts. It is the name of a member, or an index such as "[3]" in a list.
struct PathStep {
    String Name;
    int32_t Index = -1;
};
using PathSteps = std::span<const PathStep>;

/// Thrown if an object on a path is null at the moment. If `DependencyAdded` is true, the object can be set later. The
/// binding is then called and follows its path again.
class NotFoundException : public Exception {
public:
    explicit NotFoundException(bool dependencyAdded);
    const bool DependencyAdded;
};

/// A property at the end of a path. The property is a part of another object, so this class also keeps that object
/// alive.
class FoundProperty {
public:
    FoundProperty() = default;
    FoundProperty(Ref<Object> owner, PropertyBase* property) noexcept
        : _owner(std::move(owner)), _property(property) {}

    explicit operator bool() const noexcept { return _property; }
    PropertyBase* operator->() const noexcept { return _property; }
    PropertyBase* Get() const noexcept { return _property; }
    /// Returns the property as the type `T`. Returns null if the property has another type.
    template <class T>
    T* As() const noexcept {
        return dynamic_cast<T*>(_property);
    }

private:
    Ref<Object> _owner;
    PropertyBase* _property = nullptr;
};

/// A method of a context that a template can call, for example when a button is tapped.
class Command {
public:
    Command() = default;
    Command(Ref<Object> receiver, const MemberInfo* method) noexcept
        : _receiver(std::move(receiver)), _method(method) {}

    explicit operator bool() const noexcept { return _method; }
    std::span<const TypeInfo* const> Parameters() const;
    /// Calls the method. `args` must match its parameters.
    void Execute(std::initializer_list<Value> args = {}) const;

private:
    Ref<Object> _receiver;
    const MemberInfo* _method = nullptr;
};

/// A pointer to a context, such as `Context*` or `Ref<Context>`. `Context::Ask` refuses to store one: when the player
/// answers, the context may already show something else.
template <class T>
concept PointsToContext = requires(const T& pointer) {
    { *pointer } -> std::convertible_to<const Context&>;
};

/// The data and the actions of a screen or of a part of a screen. Templates bind to its properties, lists, parts and
/// methods by name. Use this class as the base of a row, panel or popup that only shows data passed to it. If it reads
/// the player's state, use `RefreshableContext`.
///
///     class HelpContext : public Context {
///         VANTREL_OBJECT(HelpContext)
///         StringProperty Title;
///         Child<ContextList<HelpRowContext>> Rows;
///         void OnCloseClick();
///     };
///     VANTREL_TYPE(HelpContext, Context, FIELD(Title), FIELD(Rows), METHOD(OnCloseClick))
///
/// If a field is a context, it is enabled and disabled together with its owner. If the field only refers to a context
/// of another owner, prevent this: list the field as `HIDDEN` in the type table. Use this class only on the main
/// thread.
class Context : public Object {
    VANTREL_OBJECT(Context)
    /// True while a command of this context is running. Templates then disable the buttons that would start another
    /// one.
    BoolProperty IsBusy;

    bool Enabled() const noexcept { return _enabled; }
    void Enable();
    void Disable();

    /// Returns the property at the end of the path. The result is empty if the path names a member that doesn't exist.
    /// Throws `NotFoundException` if an object on the path is null at the moment. If an object on the path is replaced
    /// later, `binding` is called, so that it can search again.
    FoundProperty FindProperty(PathSteps path, const Link<IBinding>& binding);
    /// Like `FindProperty`, but returns a method.
    Command FindCommand(PathSteps path, const Link<IBinding>& binding);
    /// Like `FindProperty`, but returns a list.
    Ref<IContextCollection> FindCollection(PathSteps path, const Link<IBinding>& binding);
    /// Returns the context at the end of the path. Returns null if the path leads to something else.
    Ref<Context> FindInnerContext(PathSteps path, const Link<IBinding>& binding);

protected:
    virtual void EnableImpl();
    virtual void DisableImpl();
    /// Called before the children are enabled.
    virtual void OnEnabled() {}
    /// Called after the children were disabled.
    virtual void OnDisabled() {}
    virtual void EnableChildren();
    virtual void DisableChildren();
    List<Ref<Context>> GetChildren() const;

    // Use these functions to run a command after a tap. While it runs, `IsBusy` is true and further taps are ignored.
    // `onOk` is called only if the context is still enabled and still shows the thing that the command was about. For
    // work that must happen in any case, use `IfOk` of the command.
    //
    //     void FriendContext::OnRemoveClick() { Ask(Text("friends-remove"), New<RemoveFriendCmd>(_id)); }
    //     void FriendContext::OnGiftClick() { Do(New<SendGiftCmd>(_id), {this, &FriendContext::ShowThanks}); }

    template <class TCmd>
    using OnOk = std::type_identity_t<CmdCallback<TCmd>>;

    /// Runs the command. Returns false if another command of this context is still running.
    template <class TCmd>
    bool Do(const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (IsBusy) return false;
        const Ref self(this);
        const auto subject = _subject;  // changes when the context begins to show another thing
        if (const CmdNotifier::Handler& handler = onOk)
            cmd->Follow(CmdEvent::Ok, [self, subject, handler](const Ref<TCmd>& done) {
                if (self->Enabled() && self->_subject == subject) handler(done);
            });
        cmd->FollowToEnd([self, subject] {
            if (self->_subject == subject) self->IsBusy.Set(false);
        });
        IsBusy.Set(true);
        cmd->Execute();
        return true;
    }
    /// Asks the player and runs the command after a "Yes". The question is a text or a message box, for example a
    /// `Warning`. Doesn't ask while `IsBusy` is true.
    template <class Question, class TCmd>
    void Ask(const Question& question, const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (!IsBusy) vantrel::Ask(question, DoLater(cmd, onOk));
    }
    /// Asks the player and calls `onYes` with the chosen values after a "Yes". `onYes` can't capture anything: when the
    /// player answers, the screen may show something else than what the question was about.
    ///
    ///     Ask(question, [](int32_t typeId) { OpenShop(typeId); }, building->TypeId);
    template <class Question, class F, class... Chosen>
        requires((std::is_empty_v<F> || std::is_pointer_v<F>) && std::is_invocable_v<F, const Chosen&...> &&
                 (!PointsToContext<Chosen> && ...))
    static void Ask(const Question& question, F onYes, const Chosen&... chosen) {
        vantrel::Ask(question, [onYes, ... chosen = chosen] { onYes(chosen...); });
    }
    /// Runs a command that costs `price`. Before that, the player can buy missing resources and has to confirm a high
    /// price. Pass the price that the button shows.
    template <class TCmd>
    void Buy(const Ref<Resources>& price, const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (!IsBusy) PassGate(price, DoLater(cmd, onOk));
    }
    /// Returns an action that runs the command with Do(). Use it if neither `Ask` nor `Buy` fits, for example as the
    /// action of a button in a popup.
    template <class TCmd>
    Action<> DoLater(const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        return [self = Ref(this), cmd, onOk] { self->Do(cmd, onOk); };
    }
    /// Call this when the context begins to show another thing, for example another building. If a command for the old
    /// thing is still running, its `onOk` won't be called, and `IsBusy` becomes false at once.
    void ShowAnother() {
        ++_subject;
        IsBusy.Set(false);
    }

private:
    static void PassGate(const Ref<Resources>& price, Action<> buy);

    bool _enabled = false;
    uint32_t _subject = 0;
};

/// Returns the `ThisType` for a class template that holds contexts of type `T`, such as `ContextList<T>`. `holder` is
/// the `ThisType` of its base class. The result also contains `T`. So tests can check whether a path in a template,
/// such as "Rows[0].Name", leads to a real member of `T`.
template <class T>
constexpr TypeInfo Holding(const char* name, const TypeInfo& holder) {
    return {.name = name, .kind = TypeKind::Class, .base = &holder, .element = TypeOf<T>};
}

/// A part of a context. It is created with its owner and never replaced.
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
    /// Converts to a base class, for example for a list of tabs.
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
