#pragma once

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Small values that the device keeps for the player, also beyond this installation. Failures of the device's side
/// reach the caller.
class ICloudStorage : public Interface {
public:
    virtual bool IsExist(const String& key) = 0;
    virtual String GetString(const String& key) = 0;
    virtual float GetFloat(const String& key) = 0;
    virtual int32_t GetInt(const String& key) = 0;
    virtual void SetString(const String& key, const String& value) = 0;
    virtual void SetFloat(const String& key, float value) = 0;
    virtual void SetInt(const String& key, int32_t value) = 0;
    virtual void DeleteAll() = 0;
    virtual void DeleteKey(const String& key) = 0;
    /// What was written is kept for good from here on.
    virtual void Save() = 0;
};

class CloudStorageManager {
public:
    /// The device's own; one that keeps nothing where there is none.
    static Ref<ICloudStorage> Create();
};

}
