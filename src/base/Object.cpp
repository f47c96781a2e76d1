#include "base/Object.h"

#include <new>

#include "base/Loan.h"
#include "base/Pool.h"
#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

Object::~Object() = default;

String Object::ToString() const { return GetType().FullName(); }

int32_t Object::GetHashCode() const {
    const auto address = reinterpret_cast<uintptr_t>(this) >> 4;
    return static_cast<int32_t>(address ^ (address >> 32));
}

bool RefCounts::TryAddRef() noexcept {
    int32_t count = strong.load(std::memory_order_relaxed);
    while (count > 0) {
        if (strong.compare_exchange_weak(count, count + 1, std::memory_order_acq_rel, std::memory_order_relaxed))
            return true;
    }
    return false;
}

void RefCounts::ReleaseWeak() noexcept {
    // The only one left needs no counting.
    if (weak.load(std::memory_order_acquire) == 1 || weak.fetch_sub(1, std::memory_order_acq_rel) == 1)
        FreeBlock(this, size);
}

void Object::ReleaseLast() const noexcept {
    auto& counts = Counts();
    auto& strong = counts.strong;
    int32_t count = strong.load(std::memory_order_acquire);  // after all that others did with the object
    const bool isLent = counts.isLent.load(std::memory_order_relaxed);
    // Without weak references and loans the object is the caller's alone.
    if (isLent || counts.weak.load(std::memory_order_acquire) != 1) {
        if (count != 1 || !strong.compare_exchange_strong(count, RefCounts::Leaving)) return Release();
        if (isLent) {
            if (Loan::Leave(*this)) return;
            // A borrower may have taken a reference of its own before its loan ended.
            if (count = RefCounts::Leaving; !strong.compare_exchange_strong(count, RefCounts::Destroyed)) {
                strong.fetch_add(1 - RefCounts::Leaving);
                return Release();
            }
        }
    }
    // A destructor may hand out `this` for the length of a call (to unsubscribe, say): that doesn't start the
    // destruction again, and weak references stay absent.
    strong.store(RefCounts::Destroyed, std::memory_order_relaxed);
    const_cast<Object*>(this)->~Object();
    counts.ReleaseWeak();
}

void* Object::operator new(size_t size) {
    static_assert(sizeof(RefCounts) <= HeaderSize);
    size += HeaderSize;
    auto* block = static_cast<char*>(AllocateBlock(size));
    new (block) RefCounts{.size = static_cast<uint32_t>(size)};
    return block + HeaderSize;
}

void Object::operator delete(void* object) noexcept {
    // Only reached when a constructor throws; nobody else may delete a counted object.
    if (!object) return;
    auto* counts = reinterpret_cast<RefCounts*>(static_cast<char*>(object) - HeaderSize);
    FreeBlock(counts, counts->size);
}

}
