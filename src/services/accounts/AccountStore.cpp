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

constexpr char DamagedEnding[] = ".damaged";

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

/// Decrypts a stored record. Returns its JSON, or null if the record is missing or damaged, or was encrypted on another
/// device. Older versions stored the JSON without encryption. Such a record starts with "{".
String Decrypt(const String& stored, const String& key, const Vault& vault) {
    return stored.StartsWith("{") ? stored : vault.Open(stored, key);
}

/// Parses the decrypted JSON of a record. Throws if the record is damaged.
Ref<Object> Parse(const String& json, const TypeInfo& type) {
    if (json.IsNull()) throw FormatException("The record was changed, or sealed on another device");
    Ref<Object> record;
    JsonCore::DeserializeStr(json, type, &record);
    return record;
}

}

/// Restores records that are missing or damaged in the preferences. If the second copy is damaged too, only notes that
/// the record is lost.
void AccountStore::Restore() {
    Guarded(Log, "Failed to restore the accounts", [] {
        const auto copies = Copies();
        const auto keys = copies->Keys();
        if (keys.Count() == 0) return;
        const auto vault = TheVault();
        const auto copyVault = CopyVault();
        auto& preferences = System::Preferences();
        for (const auto& key : keys) {
            const auto stored = preferences.GetString(key);
            if (!Decrypt(stored, key, *vault).IsNull()) continue;
            const auto json = copyVault->Open(copies->GetString(key), key);
            Log.WarnFormat("The record \"{0}\" is damaged. Its second copy is {1}", key,
                           json.IsNull() ? "damaged too" : "used");
            if (!json.IsNull())
                preferences.SetString(key, vault->Seal(json, key));
            else if (stored == "" && !preferences.Contains(key + DamagedEnding))
                preferences.SetString(key + DamagedEnding, copies->GetString(key));
        }
        preferences.Save();
    });
}

bool AccountStore::IsLost(const String& key) {
    const auto& preferences = System::Preferences();
    return !preferences.Contains(key) && preferences.Contains(key + DamagedEnding);
}

void AccountStore::DeleteCopies() { System::Files().Delete(PathOf("accounts.copy")); }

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
        const auto json = Decrypt(stored, key, *vault);
        const auto record = Parse(json, type);
        KeepCopy(key, json);  // older versions stored no copy
        return record;
    } catch (const std::exception&) {
        // Don't log the exception's message, because it may quote the stored text.
        Log.ErrorFormat("Can't read the record \"{0}\", it is set aside: {1}", key,
                        ExceptionRef::Current()->TypeName());
        preferences.SetString(key + DamagedEnding, stored);
        preferences.Delete(key);
        Guarded(Log, "Failed to store what was set aside", [&] { preferences.Save(); });
        return nullptr;
    }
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
