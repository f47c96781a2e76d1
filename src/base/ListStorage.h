#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <type_traits>

#include "base/Pool.h"
#include "base/Throw.h"

namespace vantrel {

/// How a collection treats the elements it holds as plain memory. A null operation means that bytes do.
struct ElementTraits {
    uint32_t size;
    void (*construct)(void* at, size_t count);              // null: zero bytes are the default value
    void (*copy)(void* to, const void* from, size_t count);  // to raw memory
    void (*move)(void* to, void* from, size_t count);        // to raw memory, ending the old elements
    void (*destroy)(void* at, size_t count);
};

/// Types that live on when their bytes are moved elsewhere, and whose default value is all zero bytes. Records' usual
/// members (texts, references, collections) are; a struct made of them can say so with
/// `static constexpr bool IsPlainMemory = true`.
template <class T>
constexpr bool IsPlainMemory = [] {
    if constexpr (requires { T::IsPlainMemory; }) return T::IsPlainMemory;
    return std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_pointer_v<T>;
}();

template <class T>
struct ElementOperations {
    static void Construct(void* at, size_t count) { std::uninitialized_value_construct_n(static_cast<T*>(at), count); }
    static void Copy(void* to, const void* from, size_t count) {
        std::uninitialized_copy_n(static_cast<const T*>(from), count, static_cast<T*>(to));
    }
    static void Move(void* to, void* from, size_t count) {
        // Back to front or front to back, so that overlapping ranges are fine.
        auto* target = static_cast<T*>(to);
        auto* source = static_cast<T*>(from);
        const bool up = target > source;
        for (size_t n = 0; n < count; ++n) {
            const size_t i = up ? count - 1 - n : n;
            new (target + i) T(std::move(source[i]));
            source[i].~T();
        }
    }
    static void Destroy(void* at, size_t count) { std::destroy_n(static_cast<T*>(at), count); }
};

template <class T>
inline constexpr ElementTraits TraitsOf = {
    sizeof(T),
    IsPlainMemory<T> ? nullptr : &ElementOperations<T>::Construct,
    std::is_trivially_copyable_v<T> ? nullptr : &ElementOperations<T>::Copy,
    IsPlainMemory<T> || std::is_trivially_copyable_v<T> ? nullptr : &ElementOperations<T>::Move,
    std::is_trivially_destructible_v<T> ? nullptr : &ElementOperations<T>::Destroy,
};

class RefTarget;
template <class T>
class Ref;
template <class T>
class List;

/// A Common type that is looked at only once T is known: clang would want its definition here.
template <class Common, class T>
struct CommonOf {
    using Type = Common;
};

// References are counted the same way whatever they point to, and lists whatever they hold. One set of operations for
// all of them saves every record's source file from compiling its own.
template <class T>
    requires(!std::is_same_v<T, RefTarget>)
inline constexpr ElementTraits TraitsOf<Ref<T>> = TraitsOf<typename CommonOf<Ref<RefTarget>, T>::Type>;
template <class T>
    requires(!std::is_same_v<T, char>)
inline constexpr ElementTraits TraitsOf<List<T>> = TraitsOf<typename CommonOf<List<char>, T>::Type>;

/// The elements of a list in one block. Whoever walks the list holds the block; a list that changes meanwhile goes on
/// in a copy and marks the old block, so references into it stay good and the walk can tell.
struct ListBlock {
    std::atomic<int32_t> refs{1};
    int32_t count = 0;  // as the list had it when it left this block, or last changed it
    int32_t capacity = 0;
    std::atomic<bool> outdated{false};
    const ElementTraits* traits;

    std::byte* Items() noexcept { return reinterpret_cast<std::byte*>(this + 1); }
    void AddRef() noexcept { refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() noexcept {
        if (refs.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }

private:
    void Free() noexcept;
};

/// What a `List<T>` handle points to; knows its elements only as memory.
class ListStorage : public Pooled {
public:
    explicit ListStorage(const ElementTraits& traits) noexcept : _traits(&traits) {}
    ListStorage(const ListStorage&) = delete;

    void AddRef() const noexcept { _refs.fetch_add(1, std::memory_order_relaxed); }
    void Release() const noexcept {
        if (_refs.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

    int32_t Count() const noexcept { return _block ? _block->count : 0; }
    int32_t Capacity() const noexcept { return _block ? _block->capacity : 0; }
    std::byte* Items() const noexcept { return _block ? _block->Items() : nullptr; }
    ListBlock* Block() const noexcept { return _block; }
    const ElementTraits& Traits() const noexcept { return *_traits; }

    void Reserve(int32_t capacity);
    /// Opens `count` places of raw memory at `index`. The caller fills them at once, without failing.
    void* MakeRoom(int32_t index, int32_t count);
    /// Adds an element with its default value and gives its place.
    void* AddDefault();
    void RemoveRange(int32_t index, int32_t count);
    void Clear() { RemoveRange(0, Count()); }
    /// Makes the elements this list's own before one of them is moved; the list's walkers are told.
    void Touch();
    /// Swaps the elements with those of another list of the same type.
    void Exchange(ListStorage& other);
    ListStorage* Clone() const;

private:
    ~ListStorage() {
        if (_block) _block->Release();
    }
    void MoveTo(int32_t capacity);

    mutable std::atomic<int32_t> _refs{1};
    const ElementTraits* _traits;
    ListBlock* _block = nullptr;
};

}
