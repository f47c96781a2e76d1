#pragma once

#include "core/settings/LocalSettings.h"
#include "json/JsonMain.h"

namespace vantrel {

/// Records among the device's small values. For the main thread; an absent key throws.
class SettingsExtensions {
public:
    /// Absent when there is none. What can't be read is logged and counts as none; `deleteIfBroken` removes it.
    template <class T>
    static Held<T> Get(LocalSettings& settings, const String& key, bool deleteIfBroken) {
        Held<T> data{};
        return TryRead(settings, key, deleteIfBroken, *TypeOf<T>, &data) ? data : Held<T>{};
    }
    /// For good at once.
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
    /// An absent text throws.
    static void Write(LocalSettings& settings, const String& key, const String& json);
};

}
