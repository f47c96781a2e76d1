#include "core/EngineConsoleLogger.h"

#include <ctime>

#include "core/MainThread.h"

namespace vantrel {

namespace {

/// Small numbers, in the order in which threads began to log.
int ThreadNumber() {
    static constinit std::atomic<int> last{0};
    thread_local const int number = ++last;
    return number;
}

}

const EventNoExcept<const String&>& EngineConsoleLogger::LogAdded() {
    static const auto& event = *new EventNoExcept<const String&>("EngineConsoleLogger.LogAdded");
    return event;
}

const EventNoExcept<const String&, const ExceptionRef&>& EngineConsoleLogger::ErrorAdded() {
    static const auto& event =
        *new EventNoExcept<const String&, const ExceptionRef&>("EngineConsoleLogger.ErrorAdded");
    return event;
}

bool EngineConsoleLogger::IsEnabled(LogLevel level) const noexcept {
    return _isEnabled.load(std::memory_order_relaxed) && LogManager::IsLevelEnabled(level);
}

void EngineConsoleLogger::Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept {
    if (level == LogLevel::Debug || !IsEnabled(level)) return;
    // A subscriber that fails is itself logged, for the others to see. That once, or a broken one would never end.
    thread_local int depth = 0;
    if (depth > 1) return;
    ++depth;
    try {
        LogAdded().Dispatch(WrapMessage(message, exception, level >= LogLevel::Warn));
        if (level == LogLevel::Error)
            ErrorAdded().Dispatch(message, exception ? exception : MessageException::Make(message));
    } catch (...) {
        // Only memory can be short here, and a record isn't worth failing the caller's clean-up.
    }
    --depth;
}

String EngineConsoleLogger::WrapMessage(const String& message, const ExceptionRef& exception, bool withStack) const {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    tm local;
    localtime_r(&now.tv_sec, &local);
    char head[64];
    std::snprintf(head, sizeof head, "%02d:%02d:%02d.%03d (%d", local.tm_hour, local.tm_min, local.tm_sec,
                  static_cast<int>(now.tv_nsec / 1'000'000), ThreadNumber());
    std::string text = head;
    text.append(") - [").append(_name.ViewOrEmpty()).append("]\n");
    text.append(message.ViewOrEmpty()).append("\n");
    if (exception) text.append("\n").append(exception->ToString().View()).append("\n");
    if (withStack) text.append("\nLogged\n").append(CurrentStackText(3).View()).append("\n");
    return text;
}

ExceptionRef MessageException::Make(const String& message) {
    const auto text = message.ViewOrEmpty();
    return ExceptionRef::Of(MessageException(text.substr(0, text.find_first_of("\r\n"))));
}

}
