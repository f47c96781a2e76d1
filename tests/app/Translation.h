#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vantrel {

/// What the player may read, in his language, where others read an English text: by the texts of the client and of the
/// game server, also as parts of a longer one and with numbers between them. So tests can tell in English what they
/// look for:
///
///     Translations("Purchases left today: 1,000")  // {"Heute noch zu kaufen: 1.000"}
std::vector<std::string> Translations(std::string_view english);

}
