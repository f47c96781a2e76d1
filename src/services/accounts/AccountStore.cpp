#include "services/accounts/AccountStore.h"

#include "base/Exception.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "system/Files.h"
#include "system/Preferences.h"
#include "system/System.h"
#include "system/Vault.h"

namespace vantrel {

namespace {

constinit Logger Log("AccountStore");

String PathOf(const char* file) { return JoinPath(System::Files().DataFolder(), file); }
Ref<Vault> TheVault() { return New<Vault>(PathOf("accounts.key")); }

// There is a second copy of the records. It has its own file and its own key, so one damaged file loses no accounts.
Ref<IPreferences> Copies() { return OpenPreferences(PathOf("accounts.copy")); }
Ref<Vault> CopyVault() { return New<Vault>(PathOf("accounts.copy.key")); }

void KeepCopy(const String& key, const String& json) {
    Guarded(Log, "Failed to store the second copy of the accounts", [&] {
        const auto copies = Copies();
        const auto vault = CopyVault();
        if (vault->Open(copies->GetString(key), key) == json) return;
        copies->SetString(key, vault->Seal(json, key));
        copies->Save();
    });
}

/// Returns the record that is stored under the key, or null if there is none or if it is damaged. Throws if the
/// encryption key can't be read right now, because the record isn't damaged in this case.
Ref<Object> Open(const IPreferences& from, const String& key, const TypeInfo& type, Ref<Vault> (*openVault)()) {
    const auto stored = from.GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    const auto vault = openVault();
    try {
        // Older versions stored the JSON without encryption. Such a record starts with "{".
        const auto json = stored.StartsWith("{") ? stored : vault->Open(stored, key);
        if (json.IsNull()) throw FormatException("The record was changed, or sealed on another device");
        Ref<Object> record;
        JsonCore::DeserializeStr(json, type, &record);
        return record;
    } catch (const std::exception&) {
        // Don't log the exception's message, because it may quote the stored text.
        Log.WarnFormat("The record \"{0}\" is damaged: {1}", key, ExceptionRef::Current()->TypeName());
        return nullptr;
    }
}

}

void AccountStore::DeleteCopies() { System::Files().Delete(PathOf("accounts.copy")); }

/// Reads the record from the preferences. If it is missing or damaged there, reads the second copy. Then stores the
/// record in both places.
Ref<Object> AccountStore::Read(const String& key, const TypeInfo& type) {
    auto record = Open(System::Preferences(), key, type, &TheVault);
    if (!record) record = Open(*Copies(), key, type, &CopyVault);
    if (record) Guarded(Log, "Failed to restore a record", [&] { Set(key, *record); });
    return record;
}

void AccountStore::Set(const String& key, const Object& record) {
    const auto json = JsonCore::SerializeStr(&record);
    SetText(key, json);
    KeepCopy(key, json);
}

String AccountStore::GetText(const String& key) {
    const auto stored = System::Preferences().GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    const auto opened = TheVault()->Open(stored, key);
    return opened.IsNull() ? stored : opened;
}

void AccountStore::SetText(const String& key, const String& text) {
    auto& preferences = System::Preferences();
    const auto vault = TheVault();
    const auto stored = preferences.GetString(key);
    if (String::IsNullOrEmpty(stored) || vault->Open(stored, key) != text)
        preferences.SetString(key, vault->Seal(text, key));
    preferences.Save();
}

void AccountStore::Delete(const String& key) {
    System::Preferences().Delete(key);
    System::Preferences().Save();
}

}
