#pragma once

#include <string_view>

namespace vantrel {

class Culture;

/// Parses a number that a player has typed, with the decimal separator of the culture. Group separators and white space
/// around the number are allowed. For all other numbers use `Number.h`.
bool TryParse(std::string_view text, double& value, const Culture& culture) noexcept;

}
