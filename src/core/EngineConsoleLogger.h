#pragma once

#include "base/Exception.h"
#include "core/EventNoExcept.h"
#include "core/LogManager.h"

namespace vantrel {

/// The log behind every name: makes the records and hands them to whoever subscribed.
class EngineConsoleLogger final : public ILog {
public:
    /// Every record as its finished text. Raised on the thread that logs.
    static const EventNoExcept<const String&>& LogAdded();
    /// The message and exception of every error; one without an exception gets a `MessageException`.
    static const EventNoExcept<const String&, const ExceptionRef&>& ErrorAdded();

    explicit EngineConsoleLogger(String name) : _name(std::move(name)) {}

    const String& Name() const noexcept { return _name; }
    void SetEnabled(bool enable) noexcept { _isEnabled = enable; }

    bool IsEnabled(LogLevel level) const noexcept override;
    void Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept override;

private:
    String WrapMessage(const String& message, const ExceptionRef& exception, bool withStack) const;

    String _name;
    std::atomic<bool> _isEnabled = true;
};

/// Stands in for the exception of an error that was logged without one; its message is the first line.
class MessageException : public Exception {
public:
    using Exception::Exception;
    static ExceptionRef Make(const String& message);
    VANTREL_EXCEPTION("EngineConsoleLogger.MessageException")
};

}
