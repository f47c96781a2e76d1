#pragma once

#include <optional>

#include "base/Number.h"
#include "engine/math/Vector2.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Reads and writes a property as the kind that a view needs, whatever its own is. What doesn't fit reads as 0, or
/// absent, and isn't written.
class PropertiesHelper {
public:
    /// A number, an enumeration or a flag.
    static bool IsNumeric(const FoundProperty& property);
    static bool IsWhole(const FoundProperty& property);
    static double GetNumber(const FoundProperty& property);
    static int32_t GetInt(const FoundProperty& property) { return ToInt32(GetNumber(property)); }
    /// Into whole numbers without its fraction.
    static void SetNumber(const FoundProperty& property, double value);
    /// Of any property.
    static String GetText(const FoundProperty& property);
    static bool IsText(const FoundProperty& property);
    /// Points of two coordinates lie at 0 in the third; a node or component is where it stands.
    static Vector3 GetVector(const FoundProperty& property);
    static void SetVector(const FoundProperty& property, const Vector3& value);

    /// The value if it is declared as exactly this.
    template <class T>
    static std::optional<T> TryGet(const FoundProperty& property) {
        if (!property || property->GetNestedType() != TypeOf<T>) return {};
        return property->GetRawValue().template To<T>();
    }
    /// A whole number, or a flag as 0 and 1: what chooses one of several values.
    static std::optional<int32_t> TryGetIndex(const FoundProperty& property);

    /// Below, at or above zero, as the first is less than, equal to or greater than the second. Whole numbers are
    /// compared exactly.
    static int32_t Compare(const FoundProperty& first, const FoundProperty& second);
};

}
