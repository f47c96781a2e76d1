#pragma once

#include "core/LogManager.h"

namespace vantrel {

/// The log for exceptions that components and frame steps throw.
inline constinit Logger EngineLog("Engine");

}
