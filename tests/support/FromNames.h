#pragma once

#include <string>
#include <string_view>

#include "json/JsonMain.h"

namespace vantrel {

/// Replaces the names that members have in the code by their names in JSON. Throws if a record has no such member.
std::string NamesToJson(std::string_view text, const TypeInfo& type);

/// Reads a record whose members are named as in the code. The short names of JSON would be hard to read in tests:
///
///     const auto unit = FromNames<Unit>(R"({"UnitId":7,"TroopsPayload":{"Order":1}})");
template <class T>
Held<T> FromNames(std::string_view text) {
    return JsonMain::FromJsonStr<T>(NamesToJson(text, *TypeOf<T>));
}

/// Returns a parameter of the sign-in whose value is a record: "us:{...}". The members are named as in the code.
template <class T>
std::string SignInParameter(const std::string& name, std::string_view text) {
    return name + ":" + NamesToJson(text, *TypeOf<T>);
}

/// Writes a record with the names that its members have in the code.
template <class T>
String ToNames(const T& record) {
    return JsonMain::ToJsonStr(record, true);
}

}
