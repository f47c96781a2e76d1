#pragma once

#include <string_view>

namespace vantrel {

class Culture;

/// A number as the player writes it, with the culture's decimal separator and, if wanted, those of groups. White space
/// around it is fine. `Number.h` reads all other numbers, `DateTime` and `Guid` their own texts.
bool TryParse(std::string_view text, double& value, const Culture& culture) noexcept;

}
