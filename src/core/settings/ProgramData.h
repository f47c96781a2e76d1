#pragma once

#include <string_view>

#include "base/String.h"

namespace vantrel {

/// Where a file lies that comes with the program, as "Config/BuildSettings.json". The environment variable VANTREL_DATA
/// names another folder for "data".
String ProgramDataPath(std::string_view name);

}
