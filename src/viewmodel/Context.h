#pragma once

#include <span>

#include "base/Exception.h"
#include "net/CmdCallbacks.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

class AlertPopupContextState;
class IContextCollection;
class Resources;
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
    /// What the player asked for here is on its way: templates grey the buttons that would ask for more.
    BoolProperty IsBusy;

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

    // What a tap does. Until its command is over `IsBusy` is set, and further taps are ignored. `onOk` comes only while
    // this still shows what the command was about: a screen that the player has left has nothing to close. What is told
    // in any case, as a message, is the command's own `IfOk`.
    //
    //     void FriendContext::OnRemoveClick() { Ask(Text("friends-remove"), New<RemoveFriendCmd>(_id)); }
    //     void FriendContext::OnGiftClick() { Do(New<SendGiftCmd>(_id), {this, &FriendContext::ShowThanks}); }

    template <class TCmd>
    using OnOk = std::type_identity_t<CmdCallback<TCmd>>;

    /// False for a tap that was ignored.
    template <class TCmd>
    bool Do(const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (IsBusy) return false;
        const Ref self(this);
        const auto subject = _subject;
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
    /// Once the player has agreed. It is done as it was asked about, whatever is shown by then. Nobody is asked while
    /// his answer would be ignored.
    template <class TCmd>
    void Ask(const String& question, const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (!IsBusy) Ask(question, Agreed(cmd, onOk));
    }
    /// With texts and buttons of its own; "OK" and "Yes" agree.
    template <class TCmd>
    void Ask(const Ref<AlertPopupContextState>& question, const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (!IsBusy) Ask(question, Agreed(cmd, onOk));
    }
    static void Ask(const String& question, Action<> onYes);
    static void Ask(const Ref<AlertPopupContextState>& question, Action<> onYes);
    /// Through the bank's gate, which sells what is missing and asks before much is spent. The price is the one that
    /// the button shows.
    template <class TCmd>
    void Buy(const Ref<Resources>& price, const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        if (!IsBusy) PassGate(price, Agreed(cmd, onOk));
    }
    /// `Do` for whoever asks the player in another way.
    template <class TCmd>
    Action<> Agreed(const Ref<TCmd>& cmd, const OnOk<TCmd>& onOk = nullptr) {
        return [self = Ref(this), cmd, onOk] { self->Do(cmd, onOk); };
    }
    /// From now on this shows another thing: what is on its way was about the last one.
    void ShowAnother() {
        ++_subject;
        IsBusy.Set(false);
    }

private:
    static void PassGate(const Ref<Resources>& price, Action<> buy);

    bool _enabled = false;
    uint32_t _subject = 0;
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
