/*
 * Builds file paths; an empty VANTREL_DATA counts as unset and gives "data/" plus the name.
 */
#include "core/settings/ProgramData.h"

#include <cstdlib>

namespace vantrel {

String ProgramDataPath(std::string_view name) {
    const char* folder = std::getenv("VANTREL_DATA");
    return String::Concat({folder && *folder ? folder : "data", "/", name});
}

}
