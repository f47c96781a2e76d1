/*
 * Keeps account records and texts in the preferences, each sealed by a vault. Set() turns a record
 * into JSON and passes it to SetText(), which seals and saves it. Read() goes the opposite way.
 * The name of the preference is also passed to Seal() and Open(), so both must get the same one.
 */
#include "services/login/AccountStore.h"

#include "base/Exception.h"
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

}

// Returns null if nothing is stored or if the record can't be read. A text that starts with "{" is
// parsed as it is, without the vault.
Ref<Object> AccountStore::Read(const String& key, const TypeInfo& type) {
    const auto stored = System::Preferences().GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    try {
        const String json = stored.StartsWith("{") ? stored : TheVault()->Open(stored, key);
        // This joins the path of malformed JSON: the handler below logs the error type and deletes
        // the record.
        if (json.IsNull()) throw FormatException("The record was changed, or sealed on another device");
        Ref<Object> record;
        JsonCore::DeserializeStr(json, type, &record);
        return record;
    } catch (const std::exception&) {
        // The message of a failed read may quote the text.
        Log.ErrorFormat("Can't read the record \"{0}\", it is deleted: {1}", key, ExceptionRef::Current()->TypeName());
        Delete(key);
        return nullptr;
    }
}

void AccountStore::Set(const String& key, const Object& record) { SetText(key, JsonCore::SerializeStr(&record)); }

String AccountStore::GetText(const String& key) {
    const auto stored = System::Preferences().GetString(key);
    if (String::IsNullOrEmpty(stored)) return nullptr;
    const auto opened = TheVault()->Open(stored, key);
    // Unlike Read(), this keeps a text that the vault can't open and returns it as stored.
    return opened.IsNull() ? stored : opened;
}

void AccountStore::SetText(const String& key, const String& text) {
    System::Preferences().SetString(key, TheVault()->Seal(text, key));
    System::Preferences().Save();
}

void AccountStore::Delete(const String& key) {
    System::Preferences().Delete(key);
    System::Preferences().Save();
}

}
