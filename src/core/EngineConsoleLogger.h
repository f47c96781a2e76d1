#pragma once

#include "base/Exception.h"
#include "core/EventNoExcept.h"
#include "core/LogManager.h"

namespace vantrel {

/// Formats log messages and passes them to the subscribers of its events. There is one logger for each log name.
class EngineConsoleLogger final : public ILog {
public:
    /// Raised for each message, with the complete text. Subscribers run on the thread that logs.
    static const EventNoExcept<const String&>& LogAdded();
    /// Raised for each error, with its message and exception. An error without an exception gets a `MessageException`.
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

/// The exception that subscribers of ErrorAdded() receive if an error was logged with only a text. Its message is the
/// first line of that text.
class MessageException : public Exception {
public:
    using Exception::Exception;
    static ExceptionRef Make(const String& message);
    VANTREL_EXCEPTION("EngineConsoleLogger.MessageException")
};

}
