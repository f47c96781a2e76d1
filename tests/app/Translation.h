#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vantrel {

/// Returns possible translations of an English text into the player's language. Tests can therefore search for English
/// texts in any language. Uses the texts of the client and the game server. The text may contain numbers, and may
/// consist of several texts:
///
///     Translations("Purchases left today: 1,000")  // {"Heute noch zu kaufen: 1.000"}
std::vector<std::string> Translations(std::string_view english);

}
