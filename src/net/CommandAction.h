#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/text/Url.h"

namespace vantrel {

VANTREL_ENUM(CommandActionType, int32_t,
    Start = 1,
    BeginGetRequestStream = 2,
    EndGetRequestStream = 3,
    EndGetResponse = 4,
    HandleTimeout = 5,
    Abort = 6,
    Restart = 7,
    Restore = 8,
    Exception = 9)

/// A step in the sending of a command, for example its start, a timeout or an exception. The client can send these
/// steps to the log service.
class CommandAction : public Object {
    VANTREL_OBJECT(CommandAction)
    /// The server's time if a player's state is loaded, otherwise the device's time.
    DateTime Time;
    CommandActionType Type = {};
    String ExceptionType;
    String ExceptionMessage;
    String ExceptionStackTrace;

    CommandAction() = default;
    CommandAction(CommandActionType type, const ExceptionRef& e);
};

class CommandActionExtensions {
public:
    /// Adds a step. Does nothing if the log service is switched off.
    static void Add(List<Ref<CommandAction>>& actions, CommandActionType type, const ExceptionRef& e);

    /// Applies the settings of the log service, which are known after the login.
    static void SetUp(bool isEnabled, bool isStackTraceEnabled) noexcept;
    static bool IsEnabled() noexcept;
    /// Returns true if log records contain call stacks.
    static bool IsStackTraceEnabled() noexcept;

    /// Copies an exception into a record. Removes the values of URL parameters, because they can be secrets. Does
    /// nothing if the exception is null.
    template <class Record>
    static void AddFailure(Record& record, const ExceptionRef& e) {
        if (!e) return;
        record.ExceptionType = e->TypeName();
        record.ExceptionMessage = HideQueryValues(e->Message());
        if (IsStackTraceEnabled()) record.ExceptionStackTrace = e->StackText();
    }
};

}
