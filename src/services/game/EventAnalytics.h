#pragma once

namespace vantrel {

class BaseGameCmd;

/// Reports game commands that have a category to the analytics. `LogEvent` is a weak symbol: it is null in small
/// programs that don't contain the function, such as some tests.
class EventAnalytics {
public:
    /// Thread-safe.
    [[gnu::weak]] static void LogEvent(const BaseGameCmd& cmd);
};

}
