#pragma once

#include <string_view>

namespace vantrel {

/// Returns the current name of a class, a member or an enumerator that once had another name. Returns "" if there is
/// none. Templates of other servers can still contain the former names. Code that finds something by a name from a
/// template asks for the current name only if it finds nothing, so the templates in "data" never need this.
std::string_view CurrentName(std::string_view former) noexcept;

}
