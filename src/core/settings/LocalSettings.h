#pragma once

#include "base/Object.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace vantrel {

/// Small values that are stored on this device, such as the language, the sound switch and sort orders. Missing values
/// are returned as "" or 0.
class LocalSettings : public Object {
public:
    bool IsExist(const String& key) const { return Store().Contains(key); }
    String GetString(const String& key) const { return Store().GetString(key); }
    float GetFloat(const String& key) const { return Store().GetFloat(key); }
    int32_t GetInt(const String& key) const { return Store().GetInt(key); }
    void SetString(const String& key, const String& value) { Store().SetString(key, value); }
    void SetFloat(const String& key, float value) { Store().SetFloat(key, value); }
    void SetInt(const String& key, int32_t value) { Store().SetInt(key, value); }
    void DeleteAll() { Store().DeleteAll(); }
    void DeleteKey(const String& key) { Store().Delete(key); }
    /// Writes all changes to the disk. If this fails, for example because the disk is full, the changes remain in
    /// memory and are written by the next Save().
    void Save() noexcept;

private:
    static IPreferences& Store() { return System::Preferences(); }
};

}
