#pragma once

namespace vantrel {

class BaseGameCmd;

/// Reports game commands that have a category to the analytics. The function is weak, because small programs don't
/// define it.
class EventAnalytics {
public:
    /// Thread-safe.
    [[gnu::weak]] static void LogEvent(const BaseGameCmd& cmd);
};

}
