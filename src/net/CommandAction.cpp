/*
 * Builds the timestamped records of a command's steps and holds the two switches that control
 * them. SetUp() stores the switches, Add() reads the first before it creates a record, and the
 * constructor passes the exception to AddFailure(), which reads the second.
 */
#include "net/CommandAction.h"

#include <atomic>

#include "base/Register.h"
#include "core/AppModel.h"
#include "net/ServerTimeManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(CommandAction, Object,
    FIELD(Time, "t"),
    FIELD(Type, "a"),
    FIELD(ExceptionType, "e"),
    FIELD(ExceptionMessage, "s"),
    FIELD(ExceptionStackTrace, "k"))

// The settings of the log service. They are atomic, because commands read them on several threads.
static constinit std::atomic<bool> isEnabled = false;
static constinit std::atomic<bool> isStackTraceEnabled = false;

// The server's clock is asked only while the model is active. Both sources give UTC.
CommandAction::CommandAction(CommandActionType type, const ExceptionRef& e)
    : Time(AppModel::IsActive() ? AppModel::ServerTime().UtcNow() : System::Clock().UtcNow()), Type(type) {
    // If `e` is null, the three exception strings keep their defaults.
    CommandActionExtensions::AddFailure(*this, e);
}

void CommandActionExtensions::Add(List<Ref<CommandAction>>& actions, CommandActionType type, const ExceptionRef& e) {
    // While the service is off, no record is created, and the step isn't added later either.
    if (IsEnabled()) actions.Add(New<CommandAction>(type, e));
}

void CommandActionExtensions::SetUp(bool enabled, bool stackTraceEnabled) noexcept {
    isEnabled = enabled;
    isStackTraceEnabled = stackTraceEnabled;
}

// Relaxed order is enough, because the flag doesn't announce any other data.
bool CommandActionExtensions::IsEnabled() noexcept { return isEnabled.load(std::memory_order_relaxed); }
bool CommandActionExtensions::IsStackTraceEnabled() noexcept {
    return isStackTraceEnabled.load(std::memory_order_relaxed);
}

}
