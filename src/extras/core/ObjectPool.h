#pragma once

#include "base/Action.h"
#include "base/List.h"

namespace vantrel {

/// Writes to the console that an object was released twice, which is a mistake in the code.
void ReportReleasedTwice();

/// Reuses objects. Get() returns the object that was released last, or a new one. Release each object only once. Can
/// only be used on the main thread.
template <class T>
class ObjectPool {
public:
    /// `actionOnGet` is called for each object that Get() returns, `actionOnRelease` for each released object, and
    /// `actionOnCreate` for each new one. `functionCreate` creates objects if the class has no default constructor. All
    /// callbacks may be null.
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
        // If the same object is released twice in a row, ignore the second call. Otherwise two callers of Get() would
        // later get the same object. Other repeated calls aren't noticed.
        if (_stack.Count() && _stack.Last() == element) return ReportReleasedTwice();
        _onRelease.SafeInvoke(*element);
        _stack.Add(element);
    }

private:
    /// Creates an object with `functionCreate`. If this callback is null, uses the default constructor, or throws if
    /// the class has none.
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
