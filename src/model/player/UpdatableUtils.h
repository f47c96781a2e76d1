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

/// A record that says how a fresh copy from the server is merged into it. It keeps its identity, so whoever refers to
/// it has the new state too.
template <class T>
concept IUpdatable = requires(T& held, UserEditGuard& user, const Ref<T>& received) { held.Update(user, received); };

/// Merges what the server sent into the player's state. A record takes part with
///
///     void Update(UserEditGuard& user, const Ref<UserSkillData>& other);
///
/// which copies plain values, merges records and collections of records with the functions below, and takes the rest
/// over. One without it gets all members of its table, see `CopyMembers`. Changes are announced by the wrappers'
/// events, which wait until the guard is closed.
class UpdatableUtils {
    struct Ignore {
        void operator()(const auto&...) const noexcept {}
    };

public:
    /// Sets a value and tells whether that changed it.
    template <class T>
    static bool Update(T& data, const std::type_identity_t<T>& other) {
        if (AreEqual(data, other)) return false;
        data = other;
        return true;
    }

    /// Merges a record. One that wasn't received goes, one that wasn't held is adopted: then `onReplaced(user)` runs.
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

    /// Merges a list of records, those together that have the same key: `&Unit::Id`, or whatever gives one. What isn't
    /// received any more goes, what is new comes last. A list that wasn't received at all changes nothing.
    template <class T, std::invocable<const Ref<T>&> Key, class OnAdd = Ignore, class OnRemove = Ignore>
    static void UpdateAll(UserEditGuard& user, List<Ref<T>>& held, const std::type_identity_t<List<Ref<T>>>& received,
                          Key key, OnAdd onAdd = {}, OnRemove onRemove = {}) {
        if (!Adopt(user, held, received, onAdd)) return;
        using KeyType = std::remove_cvref_t<std::invoke_result_t<Key&, const Ref<T>&>>;
        auto fresh = Dictionary<KeyType, Ref<T>>::New();
        for (const auto& item : received) fresh.TryAdd(std::invoke(key, item), item);
        auto known = HashSet<KeyType>::New();
        for (int32_t i = held.Count() - 1; i >= 0; --i) {
            Ref<T> item = held[i];
            const KeyType itemKey = std::invoke(key, item);
            if (const auto* match = fresh.Find(itemKey)) {
                known.Add(itemKey);
                Merge(user, item, *match);
            } else {
                onRemove(user, item);
                held.RemoveAt(i);
            }
        }
        for (const auto& item : received) {
            if (!known.Add(std::invoke(key, item))) continue;
            onAdd(user, item);
            held.Add(item);
        }
    }

    /// The same where no key tells it: `isSame(a, b)` is asked for each pair, so this is for short lists.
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

    /// The same for a dictionary. `onAdd` and `onRemove` get the key too; `onUpdate(user, key, held, received)` runs
    /// before each merge.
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

    /// The same for a list that knows its records by their keys.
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

    /// Sets all members that are in the table of T to those of another record; the two then share what lies below.
    template <class T>
    static void CopyMembers(T& to, const T& from) {
        CopyMembers(T::ThisType, &to, &from);
    }

    static void CopyMember(const MemberInfo& member, Object* to, const Object* from);

    /// Of a record's content, by its table and all below; 0 for an absent one. Different content may share a hash.
    static int32_t CalcHash(const Ref<const Object>& record);

private:
    /// False when nothing is left to merge: there was nothing received, or nothing held.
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
        static_assert(sizeof(T));  // the concept is silent about a type that is only declared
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
