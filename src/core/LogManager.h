#pragma once

#include <atomic>
#include <cstdint>
#include <initializer_list>

#include "base/String.h"
#include "base/text/Format.h"

namespace vantrel {

class ExceptionRef;
struct TypeInfo;

enum class LogLevel : uint8_t { Debug, Info, Warn, Error };

/// A log with a name. Its functions never throw, so they can be used in destructors.
class ILog {
public:
    virtual bool IsEnabled(LogLevel level) const noexcept = 0;
    /// Writes a message to the log, and the exception unless it is null. Ignores messages of the level `Debug`, even if
    /// this level is enabled.
    virtual void Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept = 0;

    void Debug(const String& message) const noexcept { WriteMessage(LogLevel::Debug, message); }
    void Info(const String& message) const noexcept { WriteMessage(LogLevel::Info, message); }
    void Info(const String& message, const ExceptionRef& e) const noexcept { Write(LogLevel::Info, message, e); }
    void Warn(const String& message) const noexcept { WriteMessage(LogLevel::Warn, message); }
    void Warn(const String& message, const ExceptionRef& e) const noexcept { Write(LogLevel::Warn, message, e); }
    void Error(const String& message) const noexcept { WriteMessage(LogLevel::Error, message); }
    void Error(const String& message, const ExceptionRef& e) const noexcept { Write(LogLevel::Error, message, e); }

    // Functions that log a formatted message: `Log.InfoFormat("Completed: '{0}', left: '{1}'.", completed, left)`. See
    // `Format`.
    template <class... Args>
    void DebugFormat(std::string_view format, const Args&... args) const noexcept {
        WriteFormat(LogLevel::Debug, nullptr, format, {FormatArg(args)...});
    }
    template <class... Args>
    void InfoFormat(std::string_view format, const Args&... args) const noexcept {
        WriteFormat(LogLevel::Info, nullptr, format, {FormatArg(args)...});
    }
    template <class... Args>
    void WarnFormat(std::string_view format, const Args&... args) const noexcept {
        WriteFormat(LogLevel::Warn, nullptr, format, {FormatArg(args)...});
    }
    template <class... Args>
    void ErrorFormat(std::string_view format, const Args&... args) const noexcept {
        WriteFormat(LogLevel::Error, nullptr, format, {FormatArg(args)...});
    }
    /// Logs the message and the exception.
    template <class... Args>
    void ErrorFormat(const ExceptionRef& e, std::string_view format, const Args&... args) const noexcept {
        WriteFormat(LogLevel::Error, &e, format, {FormatArg(args)...});
    }

protected:
    ~ILog() = default;

private:
    void WriteMessage(LogLevel level, const String& message) const noexcept;
    void WriteFormat(LogLevel level, const ExceptionRef* e, std::string_view format,
                     std::initializer_list<FormatArg> args) const noexcept;
};

/// The log of a source file. Declare it at the top: `static constinit Logger Log("UserEventQueue");`
class Logger final : public ILog {
public:
    constexpr explicit Logger(const char* name) noexcept : _name(name) {}

    bool IsEnabled(LogLevel level) const noexcept override;
    void Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept override;

private:
    const ILog& Target() const;

    const char* _name;
    mutable std::atomic<const ILog*> _target{nullptr};
};

/// Finds logs by their names, and switches them on and off. Logs are never destroyed.
class LogManager {
public:
    static ILog& GetLogger(const String& name);
    /// Returns the log with the name of the type, without its namespace.
    static ILog& GetLogger(const TypeInfo& type);

    // Without a name, Enable() and Disable() switch all levels of all logs on or off.
    static void Enable() noexcept;
    static void Disable() noexcept;
    static void Enable(const String& name, bool enable = true);
    static void Disable(const String& name) { Enable(name, false); }
    static void Enable(const List<String>& names, bool enable = true);
    static void Disable(const List<String>& names) { Enable(names, false); }

    static bool IsLevelEnabled(LogLevel level) noexcept;
    static void SetLevelEnabled(LogLevel level, bool enable) noexcept;
};

}
