#pragma once

#include "base/Ref.h"
#include "base/TypeInfo.h"
#include "platform/device/CloudStorage.h"

namespace vantrel {

/// Settings that the device keeps beyond this installation, as records. Main thread only.
class NativeDeviceSettingManager : public Object {
public:
    /// Before anything else.
    void Create() { _cloudStorage = CloudStorageManager::Create(); }

    ICloudStorage& Storage() const { return *_cloudStorage; }
    /// Absent when there is none. What can't be read is logged and counts as none; `deleteOnException` removes it.
    template <class T>
    Ref<T> Get(const String& key, bool deleteOnException) {
        return Read(key, T::ThisType, deleteOnException).template Cast<T>();
    }
    /// For good at once.
    void Set(const String& key, const Ref<Object>& data);

private:
    Ref<Object> Read(const String& key, const TypeInfo& type, bool deleteOnException);

    Ref<ICloudStorage> _cloudStorage;
};

}
