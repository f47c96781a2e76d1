#pragma once

#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <iterator>
#include <span>
#include <utility>

#include "base/Equality.h"
#include "base/ListStorage.h"
#include "base/Sequence.h"

namespace vantrel {

/// Iterates over a list. It keeps the elements alive, and throws if the list has changed since the loop began.
template <class T>
class ListIterator {
public:
    using iterator_concept = std::forward_iterator_tag;
    using iterator_category = std::forward_iterator_tag;
    using value_type = std::remove_const_t<T>;
    using difference_type = std::ptrdiff_t;
    using pointer = T*;
    using reference = T&;

    ListIterator() noexcept = default;
    ListIterator(ListBlock* block, T* item) noexcept : _block(block), _item(item) {
        if (_block) _block->AddRef();
    }
    ListIterator(const ListIterator& other) noexcept : ListIterator(other._block, other._item) {}
    ListIterator(ListIterator&& other) noexcept : _block(std::exchange(other._block, nullptr)), _item(other._item) {}
    ~ListIterator() {
        if (_block) _block->Release();
    }
    ListIterator& operator=(ListIterator other) noexcept {
        std::swap(_block, other._block);
        std::swap(_item, other._item);
        return *this;
    }

    T& operator*() const noexcept { return *_item; }
    T* operator->() const noexcept { return _item; }
    T* Place() const noexcept { return _item; }
    ListIterator& operator++() {
        if (_block->outdated.load(std::memory_order_acquire)) ThrowCollectionModified();
        ++_item;
        return *this;
    }
    ListIterator operator++(int) {
        auto before = *this;
        ++*this;
        return before;
    }
    friend bool operator==(const ListIterator& a, const ListIterator& b) noexcept { return a._item == b._item; }

private:
    ListBlock* _block = nullptr;
    T* _item = nullptr;
};

/// A list of elements of one type. It is a handle: copies share their elements. `List<T>()` is null, and `New()`
/// creates an empty list. Using a null list or a wrong index throws. If a list changes while a loop runs over it, the
/// loop throws. If you need to change the list in the loop, loop over a `Clone()`.
template <class T>
class List : public Sequence<List<T>, T> {
public:
    using value_type = T;
    static constexpr bool IsPlainMemory = true;

    constexpr List() noexcept = default;
    constexpr List(std::nullptr_t) noexcept {}
    List(std::initializer_list<T> items) : List(std::span<const T>(items.begin(), items.size())) {}
    explicit List(std::span<const T> items) : List(New()) { AddRange(items); }
    List(const List& other) noexcept : _storage(other._storage) {
        if (_storage) _storage->AddRef();
    }
    List(List&& other) noexcept : _storage(std::exchange(other._storage, nullptr)) {}
    ~List() {
        if (_storage) _storage->Release();
    }
    List& operator=(List other) noexcept {
        std::swap(_storage, other._storage);
        return *this;
    }

    static List New(int32_t capacity = 0) {
        static_assert(alignof(T) <= 8);
        List list;
        list._storage = new ListStorage(TraitsOf<T>);
        if (capacity) list._storage->Reserve(capacity);
        return list;
    }
    /// Creates a list with this number of default values.
    static List OfSize(int32_t count) {
        List list = New();
        if (count < 0) ThrowIndexOutOfRange();
        list._storage->Reserve(count);
        for (int32_t i = 0; i < count; ++i) list._storage->AddDefault();
        return list;
    }

    bool IsNull() const noexcept { return !_storage; }
    explicit operator bool() const noexcept { return _storage; }
    int32_t Count() const { return Storage().Count(); }
    using Sequence<List, T>::Count;

    T& operator[](int32_t index) { return Items()[Checked(index)]; }
    const T& operator[](int32_t index) const { return Items()[Checked(index)]; }
    const T& First() const { return NotEmpty(), Items()[0]; }
    const T& Last() const { return NotEmpty(), Items()[Count() - 1]; }
    /// Returns the elements as a plain array, for fast loops. Don't add or remove elements during such a loop, because
    /// this can free the array.
    std::span<T> Span() { return {Items(), static_cast<size_t>(Count())}; }
    std::span<const T> Span() const { return {Items(), static_cast<size_t>(Count())}; }

    ListIterator<T> begin() { return {Storage().Block(), Items()}; }
    ListIterator<T> end() { return {nullptr, Items() + Count()}; }
    ListIterator<const T> begin() const { return {Storage().Block(), Items()}; }
    ListIterator<const T> end() const { return {nullptr, Items() + Count()}; }

    void Add(T item) { new (Storage().MakeRoom(Count(), 1)) T(std::move(item)); }
    void AddRange(std::span<const T> items) {
        const T* own = Items();
        if (items.data() >= own && items.data() < own + Count()) return AddRange(List(items).Span());
        if (const int32_t needed = Count() + static_cast<int32_t>(items.size()); needed > Storage().Capacity())
            Storage().Reserve(std::max(needed, 2 * Storage().Capacity()));
        for (const auto& item : items) Add(item);
    }
    void AddRange(const List& items) { AddRange(items.Span()); }
    void Insert(int32_t index, T item) { new (Storage().MakeRoom(index, 1)) T(std::move(item)); }
    void RemoveAt(int32_t index) { Storage().RemoveRange(index, 1); }
    void RemoveRange(int32_t index, int32_t count) { Storage().RemoveRange(index, count); }
    void Clear() { Storage().Clear(); }

    /// Returns the index of the first element that equals `item`, or -1.
    int32_t IndexOf(const T& item) const {
        const auto items = Span();
        for (size_t i = 0; i < items.size(); ++i)
            if (AreEqual(items[i], item)) return static_cast<int32_t>(i);
        return -1;
    }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    bool Remove(const T& item) {
        const int32_t index = IndexOf(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    /// Returns the index of the first element for which the test is true, or -1.
    template <std::predicate<const T&> Test>
    int32_t FindIndex(Test test) const {
        int32_t index = 0;
        for (const auto& item : *this) {
            if (test(item)) return index;
            ++index;
        }
        return -1;
    }
    /// Removes all elements for which the test is true. Returns their number.
    template <std::predicate<const T&> Test>
    int32_t RemoveAll(Test test) {
        List kept = New();
        for (const auto& item : std::as_const(*this))
            if (!test(item)) kept.Add(item);
        const int32_t removed = Count() - kept.Count();
        if (removed) Storage().Exchange(kept.Storage());
        return removed;
    }
    /// Sorts the list in place. `compare(a, b)` returns either a `bool`, which is true if `a` comes first, or a number,
    /// which is then negative.
    template <class Compare>
    void Sort(Compare compare) {
        Storage().Touch();
        const auto held = begin();  // the comparison may read or even change the list
        vantrel::Sort(Span(), std::move(compare));
    }
    void Reverse() {
        Storage().Touch();
        for (int32_t i = 0, j = Count() - 1; i < j; ++i, --j) std::swap(Items()[i], Items()[j]);
    }

    /// Returns a new list with the same elements. Null stays null.
    List Clone() const {
        List clone;
        if (_storage) clone._storage = _storage->Clone();
        return clone;
    }

    /// Returns true if `a` and `b` are handles of the same list. Doesn't compare the elements.
    friend bool operator==(const List& a, const List& b) noexcept { return a._storage == b._storage; }
    friend bool operator==(const List& a, std::nullptr_t) noexcept { return !a._storage; }

private:
    /// Throws if the list is null.
    ListStorage& Storage() const {
        if (!_storage) ThrowNullReference();
        return *_storage;
    }
    T* Items() const { return reinterpret_cast<T*>(Storage().Items()); }
    /// Returns `index`, or throws if the list has no element with this index.
    int32_t Checked(int32_t index) const {
        if (static_cast<uint32_t>(index) >= static_cast<uint32_t>(Count())) ThrowIndexOutOfRange();
        return index;
    }
    /// Throws if the list is empty.
    void NotEmpty() const {
        if (Count() == 0) ThrowEmptySequence();
    }

    ListStorage* _storage = nullptr;
};

}
