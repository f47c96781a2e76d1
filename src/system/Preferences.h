#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Small values that are stored on the device: texts, floats and integers, each with a key. Can be used by any thread.
class IPreferences : public Interface {
public:
    virtual bool Contains(const String& key) const = 0;
    // GetString(), GetFloat() and GetInt() return "" or 0 if the value is missing or has another type.
    virtual String GetString(const String& key) const = 0;
    virtual float GetFloat(const String& key) const = 0;
    virtual int32_t GetInt(const String& key) const = 0;
    virtual void SetString(const String& key, const String& value) = 0;
    virtual void SetFloat(const String& key, float value) = 0;
    virtual void SetInt(const String& key, int32_t value) = 0;
    virtual void Delete(const String& key) = 0;
    virtual void DeleteAll() = 0;
    /// Writes all changes to the disk. Throws an `IOException` if this fails.
    virtual void Save() = 0;
};

/// Opens preferences in a file that only this user can read.
Ref<IPreferences> OpenPreferences(const String& path);

}
