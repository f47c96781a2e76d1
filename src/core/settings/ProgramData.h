#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Returns the path of a file that belongs to the program, such as "Config/BuildSettings.json". These files are in the
/// folder "data", or in the folder that VANTREL_DATA names.
String ProgramDataPath(std::string_view name);

}
