#pragma once

#include "core/settings/LocalSettings.h"
#include "json/JsonMain.h"

namespace vantrel {

/// Reads and writes records in the device's preferences. Use this class only on the main thread. All functions throw if
/// the key is null.
class SettingsExtensions {
public:
    /// Returns the record that is stored under the key, or null if there is none. A damaged record is logged and
    /// treated as missing. It is deleted if `deleteIfBroken` is true.
    template <class T>
    static Held<T> Get(LocalSettings& settings, const String& key, bool deleteIfBroken) {
        Held<T> data{};
        return TryRead(settings, key, deleteIfBroken, *TypeOf<T>, &data) ? data : Held<T>{};
    }
    /// Stores the record and saves the preferences. Throws if the record is null.
    template <class T>
    static void Set(LocalSettings& settings, const String& key, const T& data) {
        Write(settings, key, JsonMain::ToJsonStr(data));
    }
    template <class T>
    static void Set(LocalSettings& settings, const String& key, const Ref<T>& data) {
        Write(settings, key, data ? JsonMain::ToJsonStr(data) : String());
    }

private:
    static bool TryRead(LocalSettings& settings, const String& key, bool deleteIfBroken, const TypeInfo& type,
                        void* to);
    /// Stores the text and saves the preferences. Throws if the text is null.
    static void Write(LocalSettings& settings, const String& key, const String& json);
};

}
