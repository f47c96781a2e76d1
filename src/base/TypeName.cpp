/*
 * Demangles the name of a type and keeps what follows the last "::".
 */
#include "base/TypeName.h"

#include <cxxabi.h>

#include <cstdlib>

namespace vantrel {

String ShortNameOf(const std::type_info& type) {
    int status = 0;
    char* full = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    const std::string_view name = full ? full : type.name();
    const auto separator = name.rfind("::");
    const String shortName = name.substr(separator == name.npos ? 0 : separator + 2);
    // `name` points into this buffer, so `shortName` is taken first.
    std::free(full);
    return shortName;
}

}
