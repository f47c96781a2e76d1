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

Ref<Vault> TheVault() { return New<Vault>(JoinPath(System::Files().DataFolder(), "accounts.key")); }

/// Decrypts a stored record and parses its JSON. Older versions stored the JSON without encryption. Such a record
/// starts with "{". Throws if the record is damaged or was encrypted on another device.
Ref<Object> Open(const String& stored, const String& key, const TypeInfo& type, const Vault& vault) {
    const String json = stored.StartsWith("{") ? stored : vault.Open(stored, key);
    if (json.IsNull()) throw FormatException("The record was changed, or sealed on another device");
    Ref<Object> record;
    JsonCore::DeserializeStr(json, type, &record);
    return record;
}

}

/// Returns the stored record, or null if there is none. Moves a damaged record to another key, so that it isn't lost,
/// and also returns null.
Ref<Object> AccountStore::Read(const String& key, const TypeInfo& type) {
    auto& preferences = System::Preferences();
    const auto stored = preferences.GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    // This throws if the encryption key can't be read right now. Do it before `try`, because the record isn't damaged
    // in this case and must stay where it is.
    const auto vault = TheVault();
    try {
        return Open(stored, key, type, *vault);
    } catch (const std::exception&) {
        // Don't log the exception's message, because it may quote the stored text.
        Log.ErrorFormat("Can't read the record \"{0}\", it is set aside: {1}", key,
                        ExceptionRef::Current()->TypeName());
        preferences.SetString(key + ".damaged", stored);
        preferences.Delete(key);
        Guarded(Log, "Failed to store what was set aside", [&] { preferences.Save(); });
        return nullptr;
    }
}

void AccountStore::Set(const String& key, const Object& record) { SetText(key, JsonCore::SerializeStr(&record)); }

/// Replaces the record that is stored under `key` by the result of `change`. `change` receives the stored record, or
/// null if there is none or it can't be read. Until the new record is stored, no other program can save the
/// preferences, so no changes of another program are lost.
void AccountStore::Change(const String& key, const TypeInfo& type,
                          const Func<Ref<Object>(const Ref<Object>&)>& change) {
    System::Preferences().Update([&] {
        Ref<Object> record;
        if (const auto stored = System::Preferences().GetString(key); !String::IsNullOrEmpty(stored))
            Guarded(Log, "A damaged record is ignored",
                    [&] { record = Open(stored, key, type, *TheVault()); });
        // If the encryption key can't be read right now, `record` is null although the stored record isn't damaged.
        // Put() needs the key too, so it throws and doesn't replace the stored record.
        Put(key, JsonCore::SerializeStr(change(record).Get()));
    });
}

String AccountStore::GetText(const String& key) {
    const auto stored = System::Preferences().GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    const auto opened = TheVault()->Open(stored, key);
    return opened.IsNull() ? stored : opened;
}

void AccountStore::SetText(const String& key, const String& text) {
    Put(key, text);
    System::Preferences().Save();
}

void AccountStore::Put(const String& key, const String& text) {
    auto& preferences = System::Preferences();
    const auto vault = TheVault();
    const auto stored = preferences.GetString(key);
    if (String::IsNullOrEmpty(stored) || vault->Open(stored, key) != text)
        preferences.SetString(key, vault->Seal(text, key));
}

void AccountStore::Delete(const String& key) {
    System::Preferences().Delete(key);
    System::Preferences().Save();
}

}
