#pragma once

#include "base/List.h"

namespace vantrel {

// Lists in the alliance's data are null if they are empty. The following functions work with such lists.

template <class T>
List<T> OrEmpty(const List<T>& items) {
    return items ? items : List<T>::New();
}

template <class T>
void AddTo(List<Ref<T>>& items, const Ref<T>& item) {
    if (!items) items = List<Ref<T>>::New();
    items.Add(item);
}

/// Removes all items whose field `member` has this value. Returns the first removed item, or null if there was none.
template <class T, class Member>
Ref<T> RemoveFrom(List<Ref<T>>& items, Member T::*member, const std::type_identity_t<Member>& value) {
    if (!items) return nullptr;
    const auto hasValue = [&](const Ref<T>& item) { return (*item).*member == value; };
    Ref<T> firstRemoved = items.FirstOrDefault(hasValue);
    if (firstRemoved) items.RemoveAll(hasValue);
    return firstRemoved;
}

}
