#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <new>
#include <type_traits>

#include "base/Throw.h"

namespace vantrel {

/// Functions with which a collection creates, copies, moves and destroys its elements. If a function is null, a plain
/// memory operation such as memcpy() is enough.
struct ElementTraits {
    uint32_t size;
    void (*construct)(void* at, size_t count);              // null if the default value consists of zero bytes
    void (*copy)(void* to, const void* from, size_t count);  // to uninitialised memory
    void (*move)(void* to, void* from, size_t count);        // to uninitialised memory; also destroys the old elements
    void (*destroy)(void* at, size_t count);
};

/// True for types that can be moved by copying their bytes, and whose default value consists of zero bytes. This holds
/// for texts, references and collections. A struct that consists of such members can declare `static constexpr bool
/// IsPlainMemory = true`.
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
        // The old and the new place can overlap. If the new place has higher addresses, begin with the last element.
        // Otherwise the first one would overwrite an element that hasn't moved yet.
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

/// `CommonOf<Common, T>::Type` is `Common` for every T. But the compiler needs the definition of `Common`
/// only when it knows T. The code below uses this for `Ref` and `List`, because this file doesn't know their
/// definitions.
template <class Common, class T>
struct CommonOf {
    using Type = Common;
};

// Lists of references use the same functions for every type of reference: those for `Ref<RefTarget>`. Lists of lists
// use those for `List<char>`. Otherwise the compiler would have to create these functions for each type again.
template <class T>
    requires(!std::is_same_v<T, RefTarget>)
inline constexpr ElementTraits TraitsOf<Ref<T>> = TraitsOf<typename CommonOf<Ref<RefTarget>, T>::Type>;
template <class T>
    requires(!std::is_same_v<T, char>)
inline constexpr ElementTraits TraitsOf<List<T>> = TraitsOf<typename CommonOf<List<char>, T>::Type>;

/// The memory that holds the elements of a list. A loop over the list keeps the block alive. If the list changes during
/// the loop, the list moves to a copy of the block and marks the old one as outdated. So the loop can still use its
/// current element, and throws at its next step.
struct ListBlock {
    std::atomic<int32_t> refs{1};
    int32_t count = 0;  // the number of elements when the list last used this block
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

/// The elements of a `List`. If a `List` is copied, both copies share this object. It doesn't know the type of the
/// elements, only their size and the functions to handle them.
class ListStorage {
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
    /// Makes room for `count` new elements at `index`, and returns the address of the first one. The caller must at
    /// once create the elements there. If a constructor threw, the list would contain invalid elements.
    void* MakeRoom(int32_t index, int32_t count);
    /// Adds an element with its default value and returns its address.
    void* AddDefault();
    void RemoveRange(int32_t index, int32_t count);
    void Clear() { RemoveRange(0, Count()); }
    /// Call this before you reorder the elements. If a loop is using them, the list moves to a copy of the elements.
    /// The loop keeps the old ones, and throws at its next step.
    void Touch();
    /// Swaps the elements with those of another list. Both must have the same element type.
    void Exchange(ListStorage& other);
    ListStorage* Clone() const;

private:
    ~ListStorage() {
        if (_block) _block->Release();
    }
    /// Moves the elements to a new block of memory with this capacity.
    void MoveTo(int32_t capacity);

    mutable std::atomic<int32_t> _refs{1};
    const ElementTraits* _traits;
    ListBlock* _block = nullptr;
};

}
