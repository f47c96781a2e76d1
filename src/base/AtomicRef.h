#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

#include "base/Ref.h"

namespace vantrel {

/// A reference that one thread can replace while others read it, for example to publish a new configuration. Load()
/// returns a `Ref`, which keeps the object alive.
template <class T>
class AtomicRef {
public:
    constexpr AtomicRef() noexcept = default;
    AtomicRef(const AtomicRef&) = delete;
    ~AtomicRef() { Store(nullptr); }

    Ref<T> Load() const noexcept {
        const uintptr_t object = Lock();
        Ref<T> ref(reinterpret_cast<T*>(object));
        _object.store(object, std::memory_order_release);
        return ref;
    }
    void Store(Ref<T> ref) noexcept {
        const uintptr_t before = Lock();
        _object.store(reinterpret_cast<uintptr_t>(ref.Detach()), std::memory_order_release);
        // Release the old object only now, after unlocking. Its destructor may take long. If it used this `AtomicRef`,
        // it would even wait for the lock forever.
        Ref<T>::Adopt(reinterpret_cast<T*>(before));
    }

private:
    static constexpr uintptr_t Busy = 1;  // objects have even addresses, so this bit is free

    /// Locks the pointer, so that no thread replaces it while another one adds a reference to the object. This takes
    /// only a few instructions.
    uintptr_t Lock() const noexcept {
        uintptr_t object;
        while ((object = _object.fetch_or(Busy, std::memory_order_acquire)) & Busy) std::this_thread::yield();
        return object;
    }

    mutable std::atomic<uintptr_t> _object{0};
};

}
