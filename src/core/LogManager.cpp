#include "core/LogManager.h"

#include <mutex>

#include "base/Exception.h"
#include "base/List.h"
#include "base/TypeInfo.h"
#include "core/EngineConsoleLogger.h"
#include "json/JsonMain.h"
#include "system/Threads.h"

namespace vantrel {

namespace {

struct Loggers {
    Loggers() {
        // Other parts of the program don't know the log. So give them callbacks that log uncaught exceptions of threads
        // and timers, and errors in JSON texts.
        SetThreadFailureHandler([](const ExceptionRef& e) { LogManager::GetLogger("Threads").Error("Unhandled", e); });
        JsonMain::SetWarningOccurred([](String text) { LogManager::GetLogger("JsonMain").Error(text); });
    }

    std::mutex lock;
    std::unordered_map<String, std::unique_ptr<EngineConsoleLogger>> byName;
};

EngineConsoleLogger& Find(const String& name) {
    static auto& loggers = *new Loggers();
    const std::lock_guard lock(loggers.lock);
    auto& logger = loggers.byName[name];
    if (!logger) logger = std::make_unique<EngineConsoleLogger>(name);
    return *logger;
}

constinit std::atomic<bool> levels[] = {true, true, true, true};

}

void ILog::WriteMessage(LogLevel level, const String& message) const noexcept { Write(level, message, nullptr); }

/// Replaces the placeholders of the format by the arguments, and writes the result to the log. `e` is null if there is
/// no exception to log. Ignores messages of the level `Debug`, even if this level is enabled.
void ILog::WriteFormat(LogLevel level, const ExceptionRef* e, std::string_view format,
                       std::initializer_list<FormatArg> args) const noexcept {
    if (level == LogLevel::Debug || !IsEnabled(level)) return;
    const ExceptionRef exception = e ? *e : nullptr;
    try {
        Write(level, FormatAll(Culture::Invariant(), format, args.begin(), args.size()), exception);
    } catch (...) {
        Write(level, format, exception);  // if the format is invalid, logs the format itself
    }
}

const ILog& Logger::Target() const {
    const auto* target = _target.load(std::memory_order_acquire);
    if (!target) {
        target = &LogManager::GetLogger(_name);
        _target.store(target, std::memory_order_release);
    }
    return *target;
}

bool Logger::IsEnabled(LogLevel level) const noexcept {
    try {
        return LogManager::IsLevelEnabled(level) && Target().IsEnabled(level);
    } catch (...) {
        return false;  // no memory for the name of the log
    }
}

void Logger::Write(LogLevel level, const String& message, const ExceptionRef& exception) const noexcept {
    if (IsEnabled(level)) Target().Write(level, message, exception);
}

ILog& LogManager::GetLogger(const String& name) { return Find(name); }
ILog& LogManager::GetLogger(const TypeInfo& type) { return Find(type.Name()); }

void LogManager::Enable() noexcept {
    for (auto& level : levels) level = true;
}
void LogManager::Disable() noexcept {
    for (auto& level : levels) level = false;
}

void LogManager::Enable(const String& name, bool enable) { Find(name).SetEnabled(enable); }

void LogManager::Enable(const List<String>& names, bool enable) {
    for (const auto& name : names) Enable(name, enable);
}

bool LogManager::IsLevelEnabled(LogLevel level) noexcept {
    return levels[static_cast<size_t>(level)].load(std::memory_order_relaxed);
}

void LogManager::SetLevelEnabled(LogLevel level, bool enable) noexcept { levels[static_cast<size_t>(level)] = enable; }

}
