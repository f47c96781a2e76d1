#pragma once

#include "base/Exception.h"
#include "base/List.h"

namespace vantrel {

/// Ways to take lists apart. What a list can do itself (`Contains`, `IndexOf`, `Select`, ...) is its own method.
class CollectionsExtensions {
public:
    /// Removes without keeping the order: the last element takes the place. False when there is no such element.
    template <class T>
    static bool RemoveFast(List<T>& list, const std::type_identity_t<T>& item) {
        return RemoveFastAt(list, list.IndexOf(item));
    }
    template <class T>
    static bool RemoveFastAt(List<T>& list, int32_t index) {
        const int32_t last = list.Count() - 1;
        if (index == -1 || index > last) return false;
        if (index < last - 1) {
            list[index] = list[last];
            index = last;
        }
        list.RemoveAt(index);
        return true;
    }

    template <class T>
    static T GetAndRemoveAt(List<T>& list, int32_t index) {
        if (index < 0 || index >= list.Count()) throw ArgumentException("index < 0 || index >= list.Count()");
        T item = std::as_const(list)[index];
        list.RemoveAt(index);
        return item;
    }

    /// Exactly `count` elements from a position on, or an error; see `List::Take` for "at most". An empty list is given
    /// back itself.
    template <class T>
    static List<T> Take(const List<T>& list, int32_t from, int32_t count) {
        if (list.Count() == 0) return list;
        CheckRange(list.Count(), from, count);
        return List<T>(list.Span().subspan(static_cast<size_t>(from), static_cast<size_t>(count)));
    }

    /// In pieces of `size`; the last one may be shorter.
    template <class T>
    static List<List<T>> Split(const List<T>& list, int32_t size) {
        if (size < 1) throw ArgumentException("size");
        auto pieces = List<List<T>>::New();
        const auto items = list.Span();
        for (size_t i = 0; i < items.size(); i += static_cast<size_t>(size))
            pieces.Add(List<T>(items.subspan(i, std::min(static_cast<size_t>(size), items.size() - i))));
        return pieces;
    }

private:
    static void CheckRange(int32_t available, int32_t from, int32_t count) {
        if (from < 0)
            throw ArgumentException("Argument 'from' represents index and must be greater or equals to zero.");
        if (count < 1) throw ArgumentException("Argument 'count' must be greater than zero.");
        if (count > available - from) throw ArgumentException("Impossible to take specified items count.");
    }
};

}
