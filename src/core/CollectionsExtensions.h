#pragma once

#include "base/Exception.h"
#include "base/List.h"

namespace vantrel {

/// Functions that remove or copy parts of lists. `List` itself has functions such as Contains(), IndexOf() and
/// Select().
class CollectionsExtensions {
public:
    /// Removes an element and moves the last element into its place, which is fast but changes the order. Returns false
    /// if there is no such element.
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

    /// Returns exactly `count` elements, starting at index `from`. Throws if there aren't enough. (`List::Take` would
    /// return fewer elements.) But if the list is empty, returns an empty list and doesn't throw.
    template <class T>
    static List<T> Take(const List<T>& list, int32_t from, int32_t count) {
        if (list.Count() == 0) return list;
        CheckRange(list.Count(), from, count);
        return List<T>(list.Span().subspan(static_cast<size_t>(from), static_cast<size_t>(count)));
    }

    /// Splits a list into parts of `size` elements. The last part may be shorter.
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
