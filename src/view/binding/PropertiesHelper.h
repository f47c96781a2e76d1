#pragma once

#include <optional>

#include "base/Number.h"
#include "engine/math/Vector2.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Reads and writes properties of any type and converts the values. If a value can't be converted, reading returns 0 or
/// null and writing does nothing.
class PropertiesHelper {
public:
    /// Returns true for numbers, enumerations and `bool`.
    static bool IsNumeric(const FoundProperty& property);
    static bool IsWhole(const FoundProperty& property);
    static double GetNumber(const FoundProperty& property);
    static int32_t GetInt(const FoundProperty& property) { return ToInt32(GetNumber(property)); }
    /// If the property is a whole number, the fraction is cut off.
    static void SetNumber(const FoundProperty& property, double value);
    /// Returns the value as text. Works for properties of all types.
    static String GetText(const FoundProperty& property);
    static bool IsText(const FoundProperty& property);
    /// Reads 2D and 3D points. For a node or a component, returns its position.
    static Vector3 GetVector(const FoundProperty& property);
    static void SetVector(const FoundProperty& property, const Vector3& value);

    /// Returns the value if the property has exactly the type `T`. Otherwise the result is empty.
    template <class T>
    static std::optional<T> TryGet(const FoundProperty& property) {
        if (!property || property->GetNestedType() != TypeOf<T>) return {};
        return property->GetRawValue().template To<T>();
    }
    /// Returns the value of an `int32_t` property. For a `bool`, returns 0 or 1.
    static std::optional<int32_t> TryGetIndex(const FoundProperty& property);

    /// Returns -1, 0 or 1 if the first number is less than, equal to or greater than the second. Compares whole numbers
    /// exactly.
    static int32_t Compare(const FoundProperty& first, const FoundProperty& second);
};

}
