#pragma once

#include <type_traits>

#include "base/Action.h"
#include "base/String.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// JSON text of any registered type and back, where the type is known at run time.
class JsonCore {
public:
    /// An object by its run-time type; null gives "null".
    static String SerializeStr(const Object* object);
    /// The value of a variable of this type.
    static String SerializeStr(const TypeInfo& type, const void* value);
    /// Replaces the value of a variable of this type; half filled when it throws.
    static void DeserializeStr(const String& json, const TypeInfo& type, void* to);
};

/// Every record that is sent, received or stored goes through here:
///
///     const auto json = JsonMain::ToJsonStr(unit);
///     const auto unit = JsonMain::FromJsonStr<UnitDto>(json);  // a Ref<UnitDto>
///     const auto ids = JsonMain::FromJsonStr<List<int32_t>>(json);
///
/// A failed read throws and gives nothing: see `JsonException` for what.
class JsonMain {
public:
    /// While true on a thread, members go by their names in code, not by those on the wire.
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

    /// An empty or absent text reads as null.
    template <class T>
    static Held<T> FromJsonStr(const String& json, bool ignoreNames = false) {
        const NameMode mode(ignoreNames);
        Held<T> value{};
        JsonCore::DeserializeStr(json, *TypeOf<T>, &value);
        return value;
    }

    /// Told what went wrong when a read fails over a value and not over the text. Set once, at start.
    static void SetWarningOccured(Action<String> warningOccured);
    static void RaiseWarningOccured(const String& message);

private:
    class NameMode {
    public:
        explicit NameMode(bool ignoreNames) noexcept { IgnoreNames = ignoreNames; }
        ~NameMode() { IgnoreNames = false; }
    };
};

}
