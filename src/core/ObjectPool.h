#pragma once

// The game doesn't use this: small allocations are pooled already, see `base/Pool.h`.

#include "base/Action.h"
#include "base/List.h"

namespace vantrel {

/// Tells on the console that an object came back to its pool twice.
void ReportReleasedTwice();

/// Objects that are used again and again, the last one given back first. Give each back once. For the main thread.
template <class T>
class ObjectPool {
public:
    /// Hooks for every object handed out, every one given back and every new one, and how to make one if not by its
    /// default constructor; all may be absent.
    explicit ObjectPool(Action<T&> actionOnGet = nullptr, Action<T&> actionOnRelease = nullptr,
                        Action<const Ref<T>&> actionOnCreate = nullptr, Func<Ref<T>()> functionCreate = nullptr)
        : _onGet(std::move(actionOnGet)),
          _onRelease(std::move(actionOnRelease)),
          _onCreate(std::move(actionOnCreate)),
          _create(std::move(functionCreate)) {}
    ObjectPool(const ObjectPool&) = delete;

    int32_t CountAll() const noexcept { return _countAll; }
    int32_t CountInactive() const { return _stack.Count(); }
    int32_t CountActive() const { return _countAll - CountInactive(); }

    Ref<T> Get() {
        Ref<T> element;
        if (const int32_t waiting = _stack.Count()) {
            element = _stack.Last();
            _stack.RemoveAt(waiting - 1);
        } else {
            element = Create();
            _onCreate.SafeInvoke(element);
            ++_countAll;
        }
        _onGet.SafeInvoke(*element);
        return element;
    }
    void Release(const Ref<T>& element) {
        // Handing it out to two users would mix their data; the second release is dropped.
        if (_stack.Count() && _stack.Last() == element) return ReportReleasedTwice();
        _onRelease.SafeInvoke(*element);
        _stack.Add(element);
    }

private:
    Ref<T> Create() const {
        if (_create) return _create();
        if constexpr (std::is_default_constructible_v<T>)
            return New<T>();
        else
            ThrowNullReference();
    }

    List<Ref<T>> _stack = List<Ref<T>>::New();
    Action<T&> _onGet;
    Action<T&> _onRelease;
    Action<const Ref<T>&> _onCreate;
    Func<Ref<T>()> _create;
    int32_t _countAll = 0;
};

}
