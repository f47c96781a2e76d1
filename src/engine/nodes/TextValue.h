#pragma once

#include <string_view>

#include "base/TypeInfo.h"

namespace vantrel {

/// Reads a value that is written as text in a template, such as a number, a string, a colour or the name of an
/// enumeration value. Returns false if the text isn't a value of this type.
bool ReadText(const TypeInfo& type, std::string_view text, void* to);

/// Finds a field or property that can be set. `name` is the name that templates use. Also searches the base classes.
const MemberInfo* FindField(const TypeInfo& type, std::string_view name);

}
