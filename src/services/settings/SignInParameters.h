#pragma once

#include <optional>
#include <string_view>

#include "base/List.h"
#include "base/String.h"
#include "json/JsonMain.h"

namespace vantrel {

/// The parameters with which the server switches features on and configures them at the sign-in. Each one is a text
/// such as "vip", "first_fast_troops_count:2" or "us:{...}". The decimal separator is ".".
class SignInParameters {
public:
    SignInParameters() noexcept = default;
    SignInParameters(List<String> entries) noexcept : _entries(std::move(entries)) {}

    /// Returns true if there is an entry that is equal to `flag`.
    bool Has(std::string_view flag) const;

    /// Returns the text after the first colon of the first entry that starts with `keyStart`. Returns null if there is
    /// no such entry or it has no colon. Include the colon in `keyStart`; otherwise longer keys match too.
    String GetValue(std::string_view keyStart) const;
    /// Returns a number or a boolean. If the value is missing, returns the default. If it is invalid, logs an error and
    /// returns the default.
    template <class T>
    T GetValue(std::string_view keyStart, T defaultValue) const {
        return GetNullableValue<T>(keyStart).value_or(defaultValue);
    }
    template <class T>
    std::optional<T> GetNullableValue(std::string_view keyStart) const;
    /// Parses the value as JSON. Returns null if it is missing or invalid. Logs invalid values.
    template <class T>
    Held<T> GetValueJson(std::string_view keyStart) const {
        Held<T> value{};
        return TryReadJson(keyStart, *TypeOf<T>, &value) ? value : Held<T>{};
    }
    /// Like GetValueJson(), but throws if the value is invalid. Use this for values that the game can't run without.
    template <class T>
    Held<T> GetRequiredJson(std::string_view keyStart) const {
        const String* entry = Find(keyStart);
        return entry ? JsonMain::FromJsonStr<T>(entry->Substring(entry->IndexOf(":") + 1)) : Held<T>{};
    }
    // Like GetValueJson() and GetRequiredJson(), but return a new record with default values instead of null.
    template <class T>
    Ref<T> GetJsonOrNew(std::string_view keyStart) const {
        return OrNew(GetValueJson<T>(keyStart));
    }
    template <class T>
    Ref<T> GetRequiredJsonOrNew(std::string_view keyStart) const {
        return OrNew(GetRequiredJson<T>(keyStart));
    }

    /// Returns the first entry that starts with `keyStart`, or null.
    const String* Find(std::string_view keyStart) const;

private:
    template <class T>
    static Ref<T> OrNew(Ref<T> record) {
        return record ? record : New<T>();
    }
    bool TryReadJson(std::string_view keyStart, const TypeInfo& type, void* to) const;

    List<String> _entries;
};

extern template std::optional<bool> SignInParameters::GetNullableValue(std::string_view) const;
extern template std::optional<int32_t> SignInParameters::GetNullableValue(std::string_view) const;
extern template std::optional<int64_t> SignInParameters::GetNullableValue(std::string_view) const;
extern template std::optional<double> SignInParameters::GetNullableValue(std::string_view) const;

/// Base class for settings whose fields are initialised from the parameters:
///
///     class VipSettings : public SignInRecord {
///     public:
///         using SignInRecord::SignInRecord;
///         bool Enabled = Has("vip");
///         int32_t RequiredUserLevel = GetValue("vip_user_required_level:", 0);
///     };
class SignInRecord : public Object, protected SignInParameters {
public:
    explicit SignInRecord(const SignInParameters& parameters) : SignInParameters(parameters) {}
};

}
