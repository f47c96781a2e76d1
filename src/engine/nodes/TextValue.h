#pragma once

#include <string_view>

#include "base/TypeInfo.h"

namespace vantrel {

/// Replaces the value of a variable by the one that a template tells as plain text: a truth value, a number, a text, a
/// member of an enumeration, a colour. False when the text doesn't tell one of this type.
bool ReadText(const TypeInfo& type, std::string_view text, void* to);

/// A field or property that can be set, by the name that templates use, in the class itself or the nearest above.
const MemberInfo* FindField(const TypeInfo& type, std::string_view name);

}
