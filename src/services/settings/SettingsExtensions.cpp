/*
 * Keeps records as JSON text in the device's preferences. The templates in the header supply the
 * type as `TypeInfo` and an untyped pointer, so the code here is shared by all record types.
 */
#include "services/settings/SettingsExtensions.h"

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"

namespace vantrel {

static constinit Logger Log("SettingsExtensions");

/// Reads a stored record into `to`. Returns false if there is no record or if it is damaged. Deletes a damaged record
/// if `deleteIfBroken` is true.
bool SettingsExtensions::TryRead(LocalSettings& settings, const String& key, bool deleteIfBroken, const TypeInfo& type,
                                 void* to) {
    MainThread::CheckCurrent();
    if (key.IsNull()) throw ArgumentNullException("key");
    const String json = settings.GetString(key);
    // An empty text counts as no record, so it is neither logged nor deleted.
    if (String::IsNullOrEmpty(json)) return false;
    try {
        // A failed parse may leave `to` partly filled. Get() therefore returns a new empty value
        // when this function returns false.
        JsonCore::DeserializeStr(json, type, to);
        return true;
    } catch (const Exception&) {
        const auto e = ExceptionRef::Current();
        if (!deleteIfBroken) {
            Log.ErrorFormat(e, "Failed to load local saved user data!\nKey: '{0}'", key);
            return false;
        }
        Log.ErrorFormat(e, "Failed to load local saved user data! Saved data will be reseted!\nKey: '{0}'", key);
        settings.DeleteKey(key);
        settings.Save();
        return false;
    }
}

void SettingsExtensions::Write(LocalSettings& settings, const String& key, const String& json) {
    MainThread::CheckCurrent();
    if (key.IsNull()) throw ArgumentNullException("key");
    // Set() passes a null text for a null record, so this check also rejects null records.
    if (json.IsNull()) throw ArgumentNullException("data");
    settings.SetString(key, json);
    settings.Save();
}

}
