#pragma once

#include <atomic>
#include <cstring>
#include <memory>
#include <type_traits>
#include <utility>

#include "base/Pool.h"
#include "base/Ref.h"

namespace vantrel {

/// What a callback holds. Two are equal when they call the same method on the same receiver, or are one and the same.
struct CallbackTarget : Pooled {
    std::atomic<int32_t> refs{1};
    void (*invoke)() = nullptr;  // cast back by the typed callback
    void (*free)(const CallbackTarget*) = nullptr;
    const Object* receiver = nullptr;  // weakly counted
    std::byte method[16] = {};
    // For combined callbacks: called first, then this one's own.
    const CallbackTarget* before = nullptr;
    const CallbackTarget* own = nullptr;

    void AddRef() const noexcept { const_cast<CallbackTarget*>(this)->refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        if (const_cast<CallbackTarget*>(this)->refs.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }
    /// Keeps the receiver for a call. False when it is gone; true when there is none.
    bool TryHold() const noexcept { return !receiver || Object::CountsOf(receiver).TryAddRef(); }
    void SetReceiver(const Object& object) noexcept;
    bool Same(const CallbackTarget& other) const noexcept;
    int32_t GetHashCode() const noexcept;

    /// `before` and then `own`; takes a reference to each.
    static const CallbackTarget* Combine(const CallbackTarget* before, const CallbackTarget* own, void (*invoke)());
    /// `all` without the last callback equal to `part`, counted for the caller.
    static const CallbackTarget* Without(const CallbackTarget* all, const CallbackTarget* part);

private:
    void Free() const noexcept;
};

/// A callback whose arguments aren't known: what events and queues keep, compare and drop.
class Callback {
public:
    static constexpr bool IsPlainMemory = true;

    constexpr Callback() noexcept = default;
    Callback(const Callback& other) noexcept : _target(other._target) {
        if (_target) _target->AddRef();
    }
    Callback(Callback&& other) noexcept : _target(std::exchange(other._target, nullptr)) {}
    ~Callback() {
        if (_target) _target->Release();
    }
    Callback& operator=(Callback other) noexcept {
        std::swap(_target, other._target);
        return *this;
    }

    explicit operator bool() const noexcept { return _target; }
    const CallbackTarget* Target() const noexcept { return _target; }
    /// Equal callbacks have equal hashes.
    int32_t GetHashCode() const noexcept { return _target ? _target->GetHashCode() : 0; }

    friend bool operator==(const Callback& a, const Callback& b) noexcept {
        return a._target == b._target || (a._target && b._target && a._target->Same(*b._target));
    }
    friend bool operator==(const Callback& a, std::nullptr_t) noexcept { return !a._target; }

protected:
    explicit Callback(const CallbackTarget* counted) noexcept : _target(counted) {}

    const CallbackTarget* _target = nullptr;
};

template <class Signature>
class Func;

/// A callback: comparable, combinable with `+=` and `-=`, possibly absent. Bound to a method with
/// `Func(this, &Screen::OnClose)` it doesn't keep the receiver alive and does nothing once that is gone. A lambda keeps
/// what it captures: capture a `Weak`, or bind a method, wherever the callback outlives the call it is handed to.
template <class R, class... Args>
class Func<R(Args...)> : public Callback {
    using Invoke = R (*)(const CallbackTarget&, Args...);

public:
    constexpr Func() noexcept = default;
    constexpr Func(std::nullptr_t) noexcept {}
    template <class T, class Class, class Result, class... Params>
        requires std::is_base_of_v<Class, T>
    Func(T* receiver, Result (Class::*method)(Params...)) : Callback(Bind(receiver, method)) {}
    template <class T, class Class, class Result, class... Params>
        requires std::is_base_of_v<Class, T>
    Func(T* receiver, Result (Class::*method)(Params...) const) : Callback(Bind(receiver, method)) {}
    template <class T, class Method>
    Func(const Ref<T>& receiver, Method method) : Func(receiver.Get(), method) {}
    template <class F>
        requires(!std::is_base_of_v<Func, std::remove_cvref_t<F>> && std::is_invocable_r_v<R, F&, Args...>)
    Func(F function) {
        if constexpr (std::is_pointer_v<F>) {
            if (!function) return;
        }
        struct Lambda : CallbackTarget {
            explicit Lambda(F&& f) : function(std::move(f)) {}
            mutable F function;
        };
        _target = Finish(new Lambda(std::move(function)), [](const CallbackTarget& target, Args... args) -> R {
            return static_cast<R>(static_cast<const Lambda&>(target).function(std::forward<Args>(args)...));
        });
    }

    /// Calls what was a Func of this type. The caller holds it, and its receiver.
    static R CallHeld(const CallbackTarget& target, Args... args) {
        return reinterpret_cast<Invoke>(target.invoke)(target, std::forward<Args>(args)...);
    }

    /// Calling an absent callback throws; `SafeInvoke` doesn't.
    R operator()(Args... args) const {
        if (!_target) ThrowNullReference();
        const Func held(*this);  // the call may drop the callback it came from
        return Call(*held._target, std::forward<Args>(args)...);
    }
    R SafeInvoke(Args... args) const {
        if (_target) return (*this)(std::forward<Args>(args)...);
        return R();
    }

    /// Both, this one first; the result is the last one's.
    Func& operator+=(const Func& other) {
        if (!other._target) return *this;
        if (!_target) return *this = other;
        return *this = Func(CallbackTarget::Combine(_target, other._target, reinterpret_cast<void (*)()>(&CallBoth)),
                            Counted{});
    }
    Func& operator-=(const Func& other) {
        if (!_target || !other._target) return *this;
        return *this = Func(CallbackTarget::Without(_target, other._target), Counted{});
    }
    friend Func operator+(Func a, const Func& b) { return a += b; }
    friend Func operator-(Func a, const Func& b) { return a -= b; }

private:
    struct Counted {};
    Func(const CallbackTarget* target, Counted) noexcept : Callback(target) {}

    template <class Target>
    static const CallbackTarget* Finish(Target* target, Invoke invoke) noexcept {
        target->invoke = reinterpret_cast<void (*)()>(invoke);
        target->free = [](const CallbackTarget* dead) { delete static_cast<const Target*>(dead); };
        return target;
    }

    static R Call(const CallbackTarget& target, Args... args) {
        if (!target.TryHold()) return R();
        const auto held = Ref<const Object>::Adopt(target.receiver);
        return CallHeld(target, std::forward<Args>(args)...);
    }

    template <class T, class Method>
    static const CallbackTarget* Bind(T* receiver, Method method) {
        if (!receiver) ThrowNullReference();
        struct Bound : CallbackTarget {
            T* object;
            Method call;
        };
        static_assert(sizeof(Method) <= sizeof(CallbackTarget::method));
        auto* bound = new Bound();
        bound->object = receiver;
        bound->call = method;
        bound->SetReceiver(ObjectOf(receiver));
        std::memcpy(bound->method, &method, sizeof method);
        return Finish(bound, [](const CallbackTarget& target, Args... args) -> R {
            auto& self = static_cast<const Bound&>(target);
            return static_cast<R>((self.object->*self.call)(std::forward<Args>(args)...));
        });
    }

    static R CallBoth(const CallbackTarget& target, Args... args) {
        Call(*target.before, args...);
        return Call(*target.own, std::forward<Args>(args)...);
    }
};

template <class... Args>
using Action = Func<void(Args...)>;

}
