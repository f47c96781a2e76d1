#pragma once

#include "base/List.h"

namespace vantrel {

// Lists of the alliance's records come only when there is something in them.

template <class T>
List<T> OrEmpty(const List<T>& items) {
    return items ? items : List<T>::New();
}

template <class T>
void AddTo(List<Ref<T>>& items, const Ref<T>& item) {
    if (!items) items = List<Ref<T>>::New();
    items.Add(item);
}

/// Removes all whose member has this value. Gives the first of them; null when there was none.
template <class T, class Member>
Ref<T> RemoveFrom(List<Ref<T>>& items, Member T::*member, const std::type_identity_t<Member>& value) {
    if (!items) return nullptr;
    const auto isIt = [&](const Ref<T>& item) { return (*item).*member == value; };
    Ref<T> first = items.FirstOrDefault(isIt);
    if (first) items.RemoveAll(isIt);
    return first;
}

}
