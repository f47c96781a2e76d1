#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

#include "base/Ref.h"

namespace vantrel {

/// A reference that one thread replaces while others read it: a configuration that is published whole. A reader gets a
/// `Ref` of its own and so keeps the object it found.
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
        // Dropped outside of the lock: that may run destructors.
        Ref<T>::Adopt(reinterpret_cast<T*>(before));
    }

private:
    static constexpr uintptr_t Busy = 1;  // free in every address

    /// For the few instructions between reading the pointer and counting the reference.
    uintptr_t Lock() const noexcept {
        uintptr_t object;
        while ((object = _object.fetch_or(Busy, std::memory_order_acquire)) & Busy) std::this_thread::yield();
        return object;
    }

    mutable std::atomic<uintptr_t> _object{0};
};

}
