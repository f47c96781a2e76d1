#pragma once

#include <atomic>
#include <cstring>
#include <memory>
#include <type_traits>
#include <utility>

#include "base/Ref.h"

namespace vantrel {

/// The function that a callback calls. If this is a method, the `receiver` is the object whose method is called. All
/// copies of a callback share one target, which is deleted together with the last copy. Two targets are equal if they
/// call the same method of the same object.
struct CallbackTarget {
    std::atomic<int32_t> refs{1};
    void (*invoke)() = nullptr;  // the typed function, cast back by `Func`
    void (*free)(const CallbackTarget*) = nullptr;
    const Object* receiver = nullptr;  // the object whose method is called, or null. This is a weak reference.
    std::byte method[16] = {};
    // Only for combined callbacks: `before` is called first, then `own`.
    const CallbackTarget* before = nullptr;
    const CallbackTarget* own = nullptr;

    void AddRef() const noexcept { const_cast<CallbackTarget*>(this)->refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        if (const_cast<CallbackTarget*>(this)->refs.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }
    /// Returns false if the object whose method is called has been destroyed. Returns true for callbacks without such
    /// an object, such as lambdas.
    bool IsReceiverAlive() const noexcept { return !receiver || Object::CountsOf(receiver).IsAlive(); }
    /// Keeps the object whose method is called alive, by adding a reference to it. Returns false if the object has
    /// already been destroyed. Returns true if the callback has no such object.
    bool TryHold() const noexcept { return !receiver || Object::CountsOf(receiver).TryAddRef(); }
    void SetReceiver(const Object& object) noexcept;
    bool Same(const CallbackTarget& other) const noexcept;
    int32_t GetHashCode() const noexcept;

    /// Returns a target that calls `before` and then `own`. The new target holds a reference to each of them.
    static const CallbackTarget* Combine(const CallbackTarget* before, const CallbackTarget* own, void (*invoke)());
    /// Returns `all` without the last callback that equals `part`, or null if none is left. The caller owns a reference
    /// to the result.
    static const CallbackTarget* Without(const CallbackTarget* all, const CallbackTarget* part);

private:
    void Free() const noexcept;
};

/// The common base class of all types of `Action`. It doesn't depend on the parameters of the callback. So an event or
/// a queue can store, compare and remove callbacks with different parameters.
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
    /// Equal callbacks have equal hash codes.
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

/// A callback, which may be null. Callbacks can be compared, and combined with `+=` and `-=`.
///
/// A callback to a method, such as `Func(this, &Screen::OnClose)`, doesn't keep its object alive. After the object is
/// destroyed, the callback does nothing. But a lambda keeps everything alive that it captures. If an object stores a
/// lambda that captures a `Ref` to this object, the object is never destroyed. So bind a method there, or capture a
/// `Weak`.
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

    /// Calls the function of a target. The target must come from a callback with the same types of arguments, and the
    /// caller must keep it alive. Does nothing if the receiver has been destroyed. Otherwise keeps the receiver alive
    /// during the call.
    static R Call(const CallbackTarget& target, Args... args) {
        if (!target.TryHold()) return R();
        const auto receiver = Ref<const Object>::Adopt(target.receiver);
        return reinterpret_cast<Invoke>(target.invoke)(target, std::forward<Args>(args)...);
    }

    /// Throws if the callback is null. SafeInvoke() does nothing then.
    R operator()(Args... args) const {
        if (!_target) ThrowNullReference();
        const Func held(*this);  // the call may destroy the callback that it came from
        return Call(*held._target, std::forward<Args>(args)...);
    }
    R SafeInvoke(Args... args) const {
        if (_target) return (*this)(std::forward<Args>(args)...);
        return R();
    }

    /// Combines two callbacks. The left one is called first. The result of the call is that of the right one.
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
