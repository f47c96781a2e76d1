#pragma once

#include "base/Ref.h"
#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Stores records with keys and tokens of the player's accounts in the device's preferences. The records are encrypted,
/// so a copy of the preferences is useless on another device. Plain text from older versions can be read too. Use this
/// class only on the main thread.
class AccountStore {
public:
    /// Returns the record that is stored under the key, or null if there is none. Each record is stored twice. If one
    /// copy is missing or damaged, restores it from the other one. If the device can't decrypt the record right now,
    /// throws an `IOException` and keeps the record.
    template <class T>
    static Ref<T> Get(const String& key) {
        return Read(key, T::ThisType).template Cast<T>();
    }
    static void Set(const String& key, const Object& record);
    /// Call this if the player's preferences were deleted, so that Get() doesn't bring back the accounts.
    static void DeleteCopies();
    /// Like Get(), but returns a single text, such as a token, instead of a record. The text can also be unencrypted,
    /// because older versions stored it in this way.
    static String GetText(const String& key);
    static void SetText(const String& key, const String& text);
    static void Delete(const String& key);

private:
    static Ref<Object> Read(const String& key, const TypeInfo& type);
};

}
