#pragma once

#include <mutex>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class ISessionField : public Interface {
public:
    virtual void Reset() = 0;
};

/// A value that is reset when the player's session ends. Can be used by any thread.
template <class T>
class SyncSessionField : public Implements<Object, ISessionField> {
public:
    T Value() const {
        const std::lock_guard lock(_mutex);
        return _value;
    }
    void Set(T value) {
        const std::lock_guard lock(_mutex);
        std::swap(_value, value);  // so the old value is destroyed only after the lock is released
    }
    void Reset() override { Set(T()); }

private:
    mutable std::mutex _mutex;
    T _value{};
};

/// Creates variables whose values are reset when the player's session ends. A manager doesn't need them, because it can
/// reset its own members: see `.OnStop` in `ModelManager.h`.
///
///     static const auto reportedId = SessionManager::TakeSessionField<int64_t>();  // 0 again for the next player
class SessionManager {
public:
    /// Creates a variable whose value is reset to the default when the player's session ends. The variable itself
    /// exists until the program ends.
    template <class T>
    static Ref<SyncSessionField<T>> TakeSessionField() {
        auto field = New<SyncSessionField<T>>();
        Keep(field);
        return field;
    }
    /// Resets the values of all session fields. The model calls this when it stops.
    static void Reset();

private:
    static void Keep(Ref<ISessionField> field);
};

}
