#pragma once

// The game doesn't need this, because a `ContextList` accepts any sequence.

#include "base/Exception.h"
#include "base/List.h"

namespace vantrel {

/// A view of a list that may be null. A loop over null does nothing, but Count() and indexing throw. The view also
/// shows later changes of the list.
template <class T>
class SmartIEnumerable : public Sequence<SmartIEnumerable<T>, T> {
public:
    using value_type = T;
    static constexpr bool IsPlainMemory = true;

    SmartIEnumerable() noexcept = default;
    SmartIEnumerable(List<T> list) noexcept : _list(std::move(list)) {}
    SmartIEnumerable(std::initializer_list<T> items) : _list(items) {}

    bool IsNull() const noexcept { return _list.IsNull(); }
    int32_t Count() const { return Known().Count(); }
    using Sequence<SmartIEnumerable, T>::Count;
    const T& operator[](int32_t index) const { return Known()[index]; }
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    int32_t IndexOf(const T& item) const { return _list ? _list.IndexOf(item) : -1; }

    auto begin() const { return _list ? _list.begin() : ListIterator<const T>(); }
    auto end() const { return _list ? _list.end() : ListIterator<const T>(); }

private:
    const List<T>& Known() const {
        if (!_list) throw InvalidOperationException("Smart ienumerable not casted");
        return _list;
    }

    List<T> _list;
};

}
