#pragma once

#include <typeinfo>

#include "base/String.h"

namespace vantrel {

/// "ChatManager" for any class, registered or not: `ShortNameOf(typeid(T))`.
String ShortNameOf(const std::type_info& type);

}
