#pragma once

#include <optional>
#include <string_view>

#include "base/List.h"
#include "base/String.h"
#include "json/JsonMain.h"

namespace vantrel {

/// How the server switches and tunes features at a sign-in: texts as "vip", "first_fast_troops_count:2" or
/// "us:{...}". All numbers are written in the invariant culture.
class SignInParameters {
public:
    SignInParameters() noexcept = default;
    SignInParameters(List<String> entries) noexcept : _entries(std::move(entries)) {}

    /// Whether there is such an entry, and nothing more to it.
    bool Has(std::string_view flag) const;

    /// What stands behind the first colon of the first entry that begins so. Absent without an entry or a colon. A key
    /// without its colon finds longer keys as well.
    String GetValue(std::string_view keyStart) const;
    /// A number or switch of the default's type. One that can't be read is logged and gives the default.
    template <class T>
    T GetValue(std::string_view keyStart, T defaultValue) const {
        return GetNullableValue<T>(keyStart).value_or(defaultValue);
    }
    template <class T>
    std::optional<T> GetNullableValue(std::string_view keyStart) const;
    /// What can't be read is logged and gives nothing.
    template <class T>
    Held<T> GetValueJson(std::string_view keyStart) const {
        Held<T> value{};
        return TryReadJson(keyStart, *TypeOf<T>, &value) ? value : Held<T>{};
    }
    /// The same for values that the game can't do without: what can't be read throws.
    template <class T>
    Held<T> GetRequiredJson(std::string_view keyStart) const {
        const String* entry = Find(keyStart);
        return entry ? JsonMain::FromJsonStr<T>(entry->Substring(entry->IndexOf(":") + 1)) : Held<T>{};
    }
    // These give a record with its default values in place of none.
    template <class T>
    Ref<T> GetJsonOrNew(std::string_view keyStart) const {
        return OrNew(GetValueJson<T>(keyStart));
    }
    template <class T>
    Ref<T> GetRequiredJsonOrNew(std::string_view keyStart) const {
        return OrNew(GetRequiredJson<T>(keyStart));
    }

    /// The first entry that begins so, or null.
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

/// Base of settings that have an entry for each member:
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
