#pragma once

// The game doesn't use this: what belongs to a session is cleared by its manager's `.OnStop`.

#include <mutex>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ISessionField : public Interface {
public:
    virtual void Reset() = 0;
};

/// A value that belongs to one session of the game. From any thread.
template <class T>
class SyncSessionField : public Implements<Object, ISessionField> {
public:
    T Value() const {
        const std::lock_guard lock(_mutex);
        return _value;
    }
    void Set(T value) {
        const std::lock_guard lock(_mutex);
        std::swap(_value, value);
    }
    void Reset() override { Set(T()); }

private:
    mutable std::mutex _mutex;
    T _value{};
};

/// Sets all values of a session back together.
class SessionManager {
public:
    template <class T>
    static Ref<SyncSessionField<T>> TakeSessionField() {
        auto field = New<SyncSessionField<T>>();
        Keep(field);
        return field;
    }
    static void Reset();

private:
    static void Keep(Ref<ISessionField> field);
};

}
