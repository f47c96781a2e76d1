#pragma once

#include <string_view>

#include "base/TypeInfo.h"

namespace vantrel {

/// Reads a value that is written as text in a template, such as a number, a string, a colour or the name of an
/// enumeration value. Returns false if the text isn't a value of this type.
bool ReadText(const TypeInfo& type, std::string_view text, void* to);

/// Returns the field or property that a template can set with this name. Also searches the base classes of `type`.
/// Returns null if there is none.
const MemberInfo* FindField(const TypeInfo& type, std::string_view name);

}
