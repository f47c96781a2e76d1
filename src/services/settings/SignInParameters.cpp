/*
 * Looks up settings in a list of text entries, which are either plain flags or have the form
 * "key:value". Has() compares whole entries, while the other methods go through Find() and
 * GetValue() and then parse the text after the colon. A missing value is skipped silently and a
 * damaged one is logged, but the caller gets the same result for both.
 */
#include "services/settings/SignInParameters.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("FeatureSettings");

bool SignInParameters::Has(std::string_view flag) const {
    return _entries.Any([flag](const String& entry) { return entry == flag; });
}

// Compares only the start, so "ab" also finds "abc:1" if that entry comes first. The result points
// into the list and is null if nothing matches.
const String* SignInParameters::Find(std::string_view keyStart) const {
    if (_entries)
        for (const String& entry : _entries.Span())
            if (entry.ViewOrEmpty().starts_with(keyStart)) return &entry;
    return nullptr;
}

String SignInParameters::GetValue(std::string_view keyStart) const {
    const String* entry = Find(keyStart);
    // Only the first colon separates key and value, so JSON may contain more: `k:{"a":1}` has its
    // colon at 1 and gives `{"a":1}`. -1 covers both a missing entry and one without a colon.
    const int32_t colon = entry ? entry->IndexOf(":") : -1;
    return colon < 0 ? String() : entry->Substring(colon + 1);
}

template <class T>
std::optional<T> SignInParameters::GetNullableValue(std::string_view keyStart) const {
    const String text = GetValue(keyStart);
    if (text.IsNull()) return std::nullopt;
    if (T value; TryParse(text, value)) return value;
    Log.ErrorFormat("Error on setting {0} parsing", keyStart);
    return std::nullopt;
}
// The template's body is only in this file, so other files can use just the types instantiated
// here.
template std::optional<bool> SignInParameters::GetNullableValue(std::string_view) const;
template std::optional<int32_t> SignInParameters::GetNullableValue(std::string_view) const;
template std::optional<int64_t> SignInParameters::GetNullableValue(std::string_view) const;
template std::optional<double> SignInParameters::GetNullableValue(std::string_view) const;

/// Parses the JSON value of a parameter that the sign-in has returned. Parameters have the form "key:value". Uses the
/// first one that starts with `keyStart`. Returns false if the parameter is missing or damaged.
bool SignInParameters::TryReadJson(std::string_view keyStart, const TypeInfo& type, void* to) const {
    const String json = GetValue(keyStart);
    if (json.IsNull()) return false;
    try {
        JsonCore::DeserializeStr(json, type, to);
        return true;
    } catch (const Exception&) {
        Log.Error(Format("Error on setting {0} deserialization", keyStart), ExceptionRef::Current());
        return false;
    }
}

}
