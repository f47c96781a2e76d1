/*
 * Keeps objects as JSON text, one per key, in the storage that Create() selects. Create() has to
 * run first, because Storage() dereferences its pointer.
 */
#include "platform/device/NativeDeviceSettingManager.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "json/JsonMain.h"

namespace vantrel {

static constinit Logger Log("NativeDeviceSettingManager");

Ref<Object> NativeDeviceSettingManager::Read(const String& key, const TypeInfo& type, bool deleteOnException) {
    MainThread::CheckCurrent();
    if (key.IsNull()) throw ArgumentNullException("key");
    try {
        const auto json = Storage().GetString(key);
        // Missing or empty text counts as no record, so nothing is logged or deleted.
        if (String::IsNullOrEmpty(json)) return nullptr;
        Ref<Object> data;
        JsonCore::DeserializeStr(json, type, &data);
        return data;
    } catch (const std::exception&) {
        const auto failure = ExceptionRef::Current();
        if (!deleteOnException) {
            Log.ErrorFormat(failure, "Failed to load local saved user data!\nKey: '{0}'", key);
            return nullptr;
        }
        Log.ErrorFormat(failure, "Failed to load local saved user data! Saved data will be reseted!\nKey: '{0}'", key);
        // Exceptions from these two calls reach the caller, because the handler doesn't cover
        // itself.
        Storage().DeleteKey(key);
        Storage().Save();
        return nullptr;
    }
}

void NativeDeviceSettingManager::Set(const String& key, const Ref<Object>& data) {
    MainThread::CheckCurrent();
    if (key.IsNull()) throw ArgumentNullException("key");
    if (!data) throw ArgumentNullException("data");
    // The JSON is complete before the storage is touched, so if the conversion throws, the old
    // record remains.
    Storage().SetString(key, JsonMain::ToJsonStr(data));
    Storage().Save();
}

}
