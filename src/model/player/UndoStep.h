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

/// Undoes one change of the player's state. Functions such as Change() change the state at once and return the step
/// that undoes this. The command passes the step to `AddUndo`, which executes it only if the command fails:
///
///     AddUndo(Change(*data, &UserCitySkinData::CurrentSkinTypeId, skinTypeId));
///
/// Most of the functions below restore the previous value. If something else can change the value at the same time, as
/// with resources, use Raise() instead.
using UndoStep = Action<UserEditGuard&>;

/// Undoes several steps, beginning with the last one.
inline void UndoAll(const List<UndoStep>& steps, UserEditGuard& user) {
    for (int32_t i = steps.Count() - 1; i >= 0; --i) steps[i](user);
}

/// Sets a member of an object in the player's state. The undo restores the previous value.
template <class T, class Owner, class V>
    requires std::is_base_of_v<Owner, T>
[[nodiscard]] UndoStep Change(T& record, V Owner::* member, std::type_identity_t<V> value) {
    return [record = Ref(&record), member, before = std::exchange(record.*member, std::move(value))](UserEditGuard&) {
        (*record).*member = before;
    };
}

/// Sets a value by calling `set(user, value)`. The undo calls `set(user, before)`, so `before` must be the current
/// value.
template <class V, std::invocable<UserEditGuard&, const V&> Set>
[[nodiscard]] UndoStep Change(UserEditGuard& user, V before, const std::type_identity_t<V>& value, Set set) {
    set(user, value);
    return [set, before = std::move(before)](UserEditGuard& user) { set(user, before); };
}

/// Adds a number to a member of an object in the player's state. The undo subtracts it again, so other changes of the
/// member are kept.
template <class T, class Owner, class V>
    requires std::is_base_of_v<Owner, T>
[[nodiscard]] UndoStep Raise(T& record, V Owner::* member, std::type_identity_t<V> count) {
    record.*member += count;
    return [record = Ref(&record), member, count](UserEditGuard&) { (*record).*member -= count; };
}

/// Adds an item to a list. The undo removes it.
template <class T>
[[nodiscard]] UndoStep Put(List<T> list, std::type_identity_t<T> item) {
    list.Add(item);
    return [=](UserEditGuard&) mutable { list.Remove(item); };
}

/// Removes an item from a list, if it is in the list. The undo inserts it at its old position.
template <class T>
[[nodiscard]] UndoStep Take(List<T> list, std::type_identity_t<T> item) {
    const int32_t index = list.IndexOf(item);
    if (index >= 0) list.RemoveAt(index);
    return [=](UserEditGuard&) mutable {
        if (index >= 0) list.Insert(std::min(index, list.Count()), item);
    };
}

/// Saves all members of an object in the player's state, without changing it. The undo restores the saved values, even
/// if the object has changed since then.
template <class T>
[[nodiscard]] UndoStep Keep(T& record) {
    const auto before = New<T>();
    UpdatableUtils::CopyMembers(*before, record);
    return [record = Ref(&record), before](UserEditGuard&) { UpdatableUtils::CopyMembers(*record, *before); };
}

/// Like the other Keep(), for the work on a building, a training or a research. The undo also raises the events of
/// `work`, so that the screens show the restored state.
[[nodiscard]] UndoStep Keep(ConstructionObjInfo& work);

}
