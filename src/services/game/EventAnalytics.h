#pragma once

namespace vantrel {

class BaseGameCmd;

/// Makes the game commands that have a category known to the analytics. Weak: a program may do without them.
class EventAnalytics {
public:
    /// From any thread.
    [[gnu::weak]] static void LogEvent(const BaseGameCmd& cmd);
};

}
