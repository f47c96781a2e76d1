#pragma once

#include "base/Object.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace vantrel {

/// Small values of this device that outlive the program, as the settings manager keeps them: the locale, the sound
/// switch, sort orders. Missing ones read as "", 0 and 0.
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
    /// Changes are kept for good only from here on. What can't be kept now, as the disk is full, holds until the
    /// program ends and is stored with the next change.
    void Save() noexcept;

private:
    static IPreferences& Store() { return System::Preferences(); }
};

}
