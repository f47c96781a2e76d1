#pragma once

#include <type_traits>

#include "base/Action.h"
#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Converts values to JSON and back if their types are known only at run time.
class JsonCore {
public:
    /// Returns the JSON of an object, with the members of its real class. Returns "null" for a null pointer.
    static String SerializeStr(const Object* object);
    /// Returns the JSON of the variable to which `value` points. `type` is the type of the variable.
    static String SerializeStr(const TypeInfo& type, const void* value);
    /// Converts `json` and stores the result in the variable to which `to` points. `type` is the type of the variable.
    /// If the function throws, a part of the result may already be stored.
    static void DeserializeStr(const String& json, const TypeInfo& type, void* to);
};

/// Converts records to JSON and back. All records that are sent, received or stored use these functions:
///
///     const auto json = JsonMain::ToJsonStr(unit);
///     const auto unit = JsonMain::FromJsonStr<UnitDto>(json);  // returns a Ref<UnitDto>
///     const auto ids = JsonMain::FromJsonStr<List<int32_t>>(json);
///
/// `JsonException` describes the exceptions for invalid text.
class JsonMain {
public:
    /// Most members have a short name in JSON, such as "z". If this is true, `JsonCore` reads and writes the names from
    /// the code instead. ToJsonStr() and FromJsonStr() set this for each call, according to their parameter
    /// `ignoreNames`.
    static thread_local bool IgnoreNames;

    template <class T>
    static String ToJsonStr(const T& value, bool ignoreNames = false) {
        const NameMode mode(ignoreNames);
        return JsonCore::SerializeStr(*TypeOf<T>, &value);
    }
    template <class T>
    static String ToJsonStr(const Ref<T>& object, bool ignoreNames = false) {
        const NameMode mode(ignoreNames);
        return JsonCore::SerializeStr(object ? &ObjectOf(object.Get()) : nullptr);
    }
    static String ToJsonStr(std::nullptr_t) { return "null"; }

    /// Converts JSON to a record or another value. Returns null for a text that is empty or null. If `ignoreNames` is
    /// true, members have their names from the code, see `IgnoreNames`.
    template <class T>
    static Held<T> FromJsonStr(const String& json, bool ignoreNames = false) {
        const NameMode mode(ignoreNames);
        Held<T> value{};
        JsonCore::DeserializeStr(json, *TypeOf<T>, &value);
        return value;
    }

    /// Sets a callback that logs details of an error in the JSON. The only such error is a dictionary that has a key
    /// twice. Set the callback once, at the start of the program.
    static void SetWarningOccurred(Action<String> warningOccurred);
    static void RaiseWarningOccurred(const String& message);

private:
    class NameMode {
    public:
        explicit NameMode(bool ignoreNames) noexcept { IgnoreNames = ignoreNames; }
        ~NameMode() { IgnoreNames = false; }
    };
};

}
