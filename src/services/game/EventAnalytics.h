#pragma once

#include "base/Hook.h"

namespace vantrel {

class BaseGameCmd;

/// Reports to the analytics service that the player has used a command. Commands without a category aren't reported.
/// Thread-safe.
struct EventAnalytics : Hook<void(const BaseGameCmd& cmd)> {};

}
