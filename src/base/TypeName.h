#pragma once

#include <typeinfo>

#include "base/String.h"

namespace vantrel {

/// Returns the name of a class without its namespace, such as "ChatManager": `ShortNameOf(typeid(T))`. The class needs
/// no VANTREL_TYPE.
String ShortNameOf(const std::type_info& type);

}
