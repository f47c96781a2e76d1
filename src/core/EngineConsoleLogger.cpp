#include "core/EngineConsoleLogger.h"

#include "core/MainThread.h"
#include "core/TimeCore.h"
#include "system/Clock.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

/// Returns the call stack without its first lines, which are functions of the log. So the text begins with the function
/// that has logged the message.
static std::string CallersStack() {
    const auto stack = CurrentStackText();
    bool wasLog = false;  // whether the previous line was a function of the log
    for (size_t start = 0, end; (end = stack.View().find('\n', start)) != std::string_view::npos; start = end + 1) {
        const auto frame = stack.View().substr(start, end - start);
        const bool isLog = frame.find("Logger::") != frame.npos || frame.find("ILog::") != frame.npos;
        if (wasLog && !isLog) return std::string(stack.View().substr(start));
        wasLog = isLog;
    }
    return std::string(stack.View());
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

/// Passes a message to the subscribers of LogAdded(), and an error also to those of ErrorAdded(). Ignores messages of
/// the level `Debug`, even if this level is enabled. Never throws.
void EngineConsoleLogger::Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept {
    if (level == LogLevel::Debug || !IsEnabled(level)) return;
    // If a subscriber throws, Dispatch() logs the exception. So this function is called again, for a second message. If
    // a subscriber also throws for the second message, that exception isn't logged. Otherwise a subscriber that always
    // throws would repeat this without end.
    thread_local int depth = 0;
    if (depth > 1) return;
    ++depth;
    try {
        if (!LogAdded().Handlers()->IsEmpty())
            LogAdded().Dispatch(WrapMessage(message, exception, level >= LogLevel::Warn));
        if (level == LogLevel::Error)
            ErrorAdded().Dispatch(message, exception ? exception : MessageException::Make(message));
    } catch (...) {
        // Exceptions get here only if there is no memory left. Ignore them, because the caller must not fail because of
        // a log message.
    }
    --depth;
}

/// Adds the time, the number of the thread and the name of the log to a message. On the main thread, also adds the
/// number of the frame. `exception` can be null. With `withStack`, the text ends with the call stack.
String EngineConsoleLogger::WrapMessage(const String& message, const ExceptionRef& exception, bool withStack) const {
    std::string text(Format("{0:HH:mm:ss.fff} ({1}", System::Clock().Now(), CurrentThreadNumber()).View());
    if (MainThread::IsCurrentSafe()) text.append(Format(", f.{0}", EngineFrame::Current().Number).View());
    text.append(") - [").append(_name.ViewOrEmpty()).append("]\n");
    text.append(message.ViewOrEmpty()).append("\n");
    if (exception) text.append("\n").append(exception->ToString().View()).append("\n");
    if (withStack) text.append("\nLogged\n").append(CallersStack()).append("\n");
    return text;
}

ExceptionRef MessageException::Make(const String& message) {
    const auto text = message.ViewOrEmpty();
    return ExceptionRef::Of(MessageException(text.substr(0, text.find_first_of("\r\n"))));
}

}
