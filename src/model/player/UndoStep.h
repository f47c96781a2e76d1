#pragma once

#include <algorithm>
#include <concepts>
#include <type_traits>
#include <utility>

#include "base/Action.h"
#include "base/List.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

class ConstructionObjInfo;
class UserEditGuard;

/// Takes one change of the player's state back. Whatever changes something for an action gives one, for its `OnUndo`:
///
///     OnUndo(Change(*data, &UserCitySkinData::CurrentSkinTypeId, skinTypeId));
///
/// The functions below put back what was there, whatever that was. For a change that others make at the same time too,
/// as to resources, take `Raise`.
using UndoStep = Action<UserEditGuard&>;

/// Several steps: what was done last is taken back first.
inline void UndoAll(const List<UndoStep>& steps, UserEditGuard& user) {
    for (int32_t i = steps.Count() - 1; i >= 0; --i) steps[i](user);
}

/// Sets a member of a record.
template <class T, class Owner, class V>
    requires std::is_base_of_v<Owner, T>
[[nodiscard]] UndoStep Change(T& record, V Owner::* member, std::type_identity_t<V> value) {
    return [record = Ref(&record), member, before = std::exchange(record.*member, std::move(value))](UserEditGuard&) {
        (*record).*member = before;
    };
}

/// The same for what `set(user, value)` sets and tells; `before` is what there is now.
template <class V, std::invocable<UserEditGuard&, const V&> Set>
[[nodiscard]] UndoStep Change(UserEditGuard& user, V before, const std::type_identity_t<V>& value, Set set) {
    set(user, value);
    return [set, before = std::move(before)](UserEditGuard& user) { set(user, before); };
}

/// Adds to a number of a record, or takes from it. The undo leaves alone what others add meanwhile.
template <class T, class Owner, class V>
    requires std::is_base_of_v<Owner, T>
[[nodiscard]] UndoStep Raise(T& record, V Owner::* member, std::type_identity_t<V> count) {
    record.*member += count;
    return [record = Ref(&record), member, count](UserEditGuard&) { (*record).*member -= count; };
}

/// Adds to a list.
template <class T>
[[nodiscard]] UndoStep Put(List<T> list, std::type_identity_t<T> item) {
    list.Add(item);
    return [=](UserEditGuard&) mutable { list.Remove(item); };
}

/// Takes from a list, if it is there. The undo puts it back in its place.
template <class T>
[[nodiscard]] UndoStep Take(List<T> list, std::type_identity_t<T> item) {
    const int32_t index = list.IndexOf(item);
    if (index >= 0) list.RemoveAt(index);
    return [=](UserEditGuard&) mutable {
        if (index >= 0) list.Insert(std::min(index, list.Count()), item);
    };
}

/// Changes nothing, but notes all members of a record's table as they are now, for whatever is done to them next.
template <class T>
[[nodiscard]] UndoStep Keep(T& record) {
    const auto before = New<T>();
    UpdatableUtils::CopyMembers(*before, record);
    return [record = Ref(&record), before](UserEditGuard&) { UpdatableUtils::CopyMembers(*record, *before); };
}

/// The subscribers of what is built, trained or researched hear of the undo.
[[nodiscard]] UndoStep Keep(ConstructionObjInfo& work);

}
