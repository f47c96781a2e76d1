#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <utility>

#include "base/Dictionary.h"
#include "base/Equality.h"
#include "base/HashSet.h"
#include "base/List.h"
#include "base/TypeInfo.h"

namespace vantrel {

class UserEditGuard;
template <class TValue, class TKey>
class CachedList;

/// A type of object that has its own function to merge a new copy from the server. The old object itself stays, so
/// references to it remain valid.
template <class T>
concept IUpdatable = requires(T& held, UserEditGuard& user, const Ref<T>& received) { held.Update(user, received); };

/// Merges data from the server into the player's state. A class can define how its objects are merged:
///
///     void Update(UserEditGuard& user, const Ref<UserSkillData>& other);
///
/// Write this Update() with the functions below: they merge single values, objects and collections. If a class has no
/// Update(), CopyMembers() copies all members of its objects. Update() can also raise an event, for example
/// `user.Experience().OnChanged`. The handlers of the event run after the `UserEditGuard` is closed.
class UpdatableUtils {
    struct Ignore {
        void operator()(const auto&...) const noexcept {}
    };

public:
    /// Sets a value. Returns true if the value has changed.
    template <class T>
    static bool Update(T& data, const std::type_identity_t<T>& other) {
        if (AreEqual(data, other)) return false;
        data = other;
        return true;
    }

    /// Merges the object `received` from the server into `held`. If only one of the two is null, `held` is replaced by
    /// `received`, and `onReplaced(user)` is called.
    template <class T, class OnReplaced = Ignore>
    static void Update(UserEditGuard& user, Ref<T>& held, const std::type_identity_t<Ref<T>>& received,
                       OnReplaced onReplaced = {}) {
        if (held && received) {
            const int64_t start = Milliseconds();
            Merge(user, held, received);
            CheckTime(T::ThisType, start);
        } else if (held || received) {
            held = received;
            onReplaced(user);
        }
    }

    /// Merges a list of objects. Two objects belong together if they have equal keys, for example `&Unit::Id`. Objects
    /// that weren't received are removed, and new ones are added at the end. If `received` is null, nothing changes.
    template <class T, std::invocable<const Ref<T>&> Key, class OnAdd = Ignore, class OnRemove = Ignore>
    static void UpdateAll(UserEditGuard& user, List<Ref<T>>& held, const std::type_identity_t<List<Ref<T>>>& received,
                          Key key, OnAdd onAdd = {}, OnRemove onRemove = {}) {
        if (!Adopt(user, held, received, onAdd)) return;
        using KeyType = std::remove_cvref_t<std::invoke_result_t<Key&, const Ref<T>&>>;
        auto receivedByKey = Dictionary<KeyType, Ref<T>>::New();
        for (const auto& item : received) receivedByKey.TryAdd(std::invoke(key, item), item);
        auto heldKeys = HashSet<KeyType>::New();
        for (int32_t i = held.Count() - 1; i >= 0; --i) {
            Ref<T> item = held[i];
            const KeyType itemKey = std::invoke(key, item);
            if (const auto* receivedItem = receivedByKey.Find(itemKey)) {
                heldKeys.Add(itemKey);
                Merge(user, item, *receivedItem);
            } else {
                onRemove(user, item);
                held.RemoveAt(i);
            }
        }
        for (const auto& item : received) {
            if (!heldKeys.Add(std::invoke(key, item))) continue;  // the list already contains this object
            onAdd(user, item);
            held.Add(item);
        }
    }

    /// Merges a list of objects that have no key. Two objects belong together if `isSame(a, b)` returns true. Use this
    /// only for short lists, because it compares each object in `held` with each one in `received`.
    template <class T, std::predicate<const Ref<T>&, const Ref<T>&> IsSame, class OnAdd = Ignore,
              class OnRemove = Ignore>
    static void UpdateAll(UserEditGuard& user, List<Ref<T>>& held, const std::type_identity_t<List<Ref<T>>>& received,
                          IsSame isSame, OnAdd onAdd = {}, OnRemove onRemove = {}) {
        if (!Adopt(user, held, received, onAdd)) return;
        const auto find = [&](const List<Ref<T>>& list, const Ref<T>& item) {
            for (const auto& each : list.Span())
                if (isSame(item, each)) return each;
            return Ref<T>();
        };
        for (int32_t i = held.Count() - 1; i >= 0; --i) {
            Ref<T> item = held[i];
            if (const auto fresh = find(received, item)) {
                Merge(user, item, fresh);
            } else {
                onRemove(user, item);
                held.RemoveAt(i);
            }
        }
        for (const auto& item : received) {
            if (find(held, item)) continue;
            onAdd(user, item);
            held.Add(item);
        }
    }

    /// Merges a dictionary of objects. Calls `onAdd(user, key, object)` before it adds an object, `onRemove(user, key,
    /// object)` before it removes one, and `onUpdate(user, key, held, received)` before it merges two.
    template <class K, class T, class OnAdd = Ignore, class OnRemove = Ignore, class OnUpdate = Ignore>
    static void UpdateAll(UserEditGuard& user, Dictionary<K, Ref<T>>& held,
                          const std::type_identity_t<Dictionary<K, Ref<T>>>& received, OnAdd onAdd = {},
                          OnRemove onRemove = {}, OnUpdate onUpdate = {}) {
        const auto added = [&](UserEditGuard&, const auto& item) { onAdd(user, item.Key, item.Value); };
        if (!Adopt(user, held, received, added)) return;
        for (const auto& key : held.Keys()) {
            Ref<T> item = held[key];
            if (const auto* fresh = received.Find(key)) {
                onUpdate(user, key, item, *fresh);
                Merge(user, item, *fresh);
            } else {
                onRemove(user, key, item);
                held.Remove(key);
            }
        }
        for (const auto& item : received) {
            if (held.ContainsKey(item.Key)) continue;
            added(user, item);
            held.Add(item.Key, item.Value);
        }
    }

    /// Merges a `CachedList`. Two objects belong together if their `Key()` is equal.
    template <class T, class K, class OnAdd = Ignore, class OnRemove = Ignore>
    static void UpdateAll(UserEditGuard& user, CachedList<T, K>& held,
                          const std::type_identity_t<CachedList<T, K>>& received, OnAdd onAdd = {},
                          OnRemove onRemove = {}) {
        if (!Adopt(user, held, received, onAdd)) return;
        for (int32_t i = held.Count() - 1; i >= 0; --i) {
            Ref<T> item = held[i];
            if (const auto fresh = received.Get(item->Key())) {
                Merge(user, item, fresh);
            } else {
                onRemove(user, item);
                held.RemoveAt(i);
            }
        }
        for (const auto& item : received) {
            if (held.Contains(item)) continue;
            onAdd(user, item);
            held.Add(item);
        }
    }

    /// Copies the members that are listed in the `VANTREL_TYPE` of T. Objects to which they refer aren't cloned, so
    /// `to` and `from` then share them.
    template <class T>
    static void CopyMembers(T& to, const T& from) {
        CopyMembers(T::ThisType, &to, &from);
    }

    static void CopyMember(const MemberInfo& member, Object* to, const Object* from);

    /// Returns a hash of all data in an object and in the objects that it refers to, or 0 for null. Different data can
    /// have equal hashes.
    static int32_t CalcHash(const Ref<const Object>& record);

private:
    /// Returns true if both collections exist and must be merged. If `held` is null, replaces it by `received` and
    /// calls `onAdd` for each item.
    template <class Items, class OnAdd>
    static bool Adopt(UserEditGuard& user, Items& held, const Items& received, const OnAdd& onAdd) {
        if (!received) return false;
        if (held) return true;
        held = received;
        for (const auto& item : received) onAdd(user, item);
        return false;
    }

    template <class T>
    static void Merge(UserEditGuard& user, const Ref<T>& held, const Ref<T>& received) {
        static_assert(sizeof(T));  // without this, the concept would be false for a type that is only declared
        if constexpr (IUpdatable<T>)
            held->Update(user, received);
        else
            CopyMembers(*held, *received);
    }

    static void CopyMembers(const TypeInfo& type, Object* to, const Object* from);
    static int64_t Milliseconds();
    static void CheckTime(const TypeInfo& type, int64_t start);
};

}
