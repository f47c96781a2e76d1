#pragma once

#include "base/Action.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Records with keys and tokens of the player's accounts among the device's preferences: sealed, so that a copy of the
/// preferences is of no use elsewhere. Older versions kept them as plain text, which is read as well. For the main
/// thread.
class AccountStore {
public:
    /// Absent when there is none. One that is damaged is logged, set aside and counts as none. Throws an `IOException`
    /// while the device can't open it, and keeps it.
    template <class T>
    static Ref<T> Get(const String& key) {
        return Read(key, T::ThisType).template Cast<T>();
    }
    static void Set(const String& key, const Object& record);
    /// Stores what `merge` makes of the record that is stored now, maybe by another program; absent when there is none.
    template <class T, class Merge>
    static void Update(const String& key, Merge merge) {
        Change(key, T::ThisType, [&](const Ref<Object>& stored) -> Ref<Object> { return merge(stored.Cast<T>()); });
    }
    /// A single secret, not a record. One that isn't sealed is given as it is.
    static String GetText(const String& key);
    static void SetText(const String& key, const String& text);
    static void Delete(const String& key);

private:
    static Ref<Object> Read(const String& key, const TypeInfo& type);
    static void Change(const String& key, const TypeInfo& type, const Func<Ref<Object>(const Ref<Object>&)>& change);
    static void Put(const String& key, const String& text);
};

}
