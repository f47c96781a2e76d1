#pragma once

#include <coroutine>
#include <exception>
#include <utility>

#include "base/Ref.h"

namespace vantrel {

/// A condition that a routine waits for. KeepWaiting() is called in each frame. The routine continues when it returns
/// false.
class IWaitCondition : public Interface {
public:
    virtual bool KeepWaiting() = 0;
};

/// A coroutine on the main thread that runs over several frames:
///
///     Routine ShowOneByOne(Ref<ItemList> items) {
///         for (const auto& item : items->All()) {
///             item->Show();
///             co_yield nullptr;                  // waits for the next frame
///         }
///         co_yield New<WaitForFrames>(3);
///     }
///
/// Pass arguments by value, because the routine continues after the call. Nothing runs before the first Step(). Don't
/// write a lambda with captures inside `co_yield`, because g++ 12 destroys it twice. Copies of a Routine refer to one
/// coroutine.
class Routine {
public:
    struct promise_type {
        Ref<IWaitCondition> Condition;
        std::exception_ptr Failure;
        int32_t Refs = 0;

        Routine get_return_object() noexcept { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        std::suspend_always yield_value(Ref<IWaitCondition> condition) noexcept {
            Condition = std::move(condition);
            return {};
        }
        template <class T>
        std::suspend_always yield_value(const Ref<T>& condition) noexcept {
            return yield_value(Ref<IWaitCondition>(condition));
        }
        std::suspend_always yield_value(std::nullptr_t) noexcept { return yield_value(Ref<IWaitCondition>()); }
        void return_void() noexcept {}
        void unhandled_exception() noexcept { Failure = std::current_exception(); }
    };

    constexpr Routine() noexcept = default;
    Routine(const Routine& other) noexcept : Routine(other._handle) {}
    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
    ~Routine() {
        if (_handle && --_handle.promise().Refs == 0) _handle.destroy();
    }
    Routine& operator=(Routine other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }

    explicit operator bool() const noexcept { return static_cast<bool>(_handle); }
    friend bool operator==(const Routine& a, const Routine& b) noexcept { return a._handle == b._handle; }

    /// Runs the routine until it waits again. Returns false if it has ended. If the routine throws, it ends and the
    /// exception is passed on.
    bool Step() const {
        const Routine held(*this);  // the step may destroy all other references to the routine
        auto& promise = held._handle.promise();
        promise.Condition = nullptr;
        if (held._handle.done()) return false;
        held._handle.resume();
        if (promise.Failure) std::rethrow_exception(std::exchange(promise.Failure, nullptr));
        return !held._handle.done();
    }
    /// The condition that the routine is waiting for. Null means that it waits for the next frame.
    const Ref<IWaitCondition>& Condition() const noexcept { return _handle.promise().Condition; }

private:
    using Handle = std::coroutine_handle<promise_type>;

    explicit Routine(Handle handle) noexcept : _handle(handle) {
        if (_handle) ++_handle.promise().Refs;
    }

    Handle _handle;
};

}
