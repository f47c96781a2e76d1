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

/// One step of a command on its way to a server, for the client's log.
class CommandAction : public Object {
    VANTREL_OBJECT(CommandAction)
    /// The server's as long as a player is loaded.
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
    /// Adds a step, unless the log service is switched off.
    static void Add(List<Ref<CommandAction>>& actions, CommandActionType type, const ExceptionRef& e);

    /// As the log service wants it, which is known from the sign-in on.
    static void SetUp(bool isEnabled, bool isStackTraceEnabled) noexcept;
    static bool IsEnabled() noexcept;
    /// Whether records tell the stacks of failures.
    static bool IsStackTraceEnabled() noexcept;

    /// Fills in what a record tells of a failure, if there was one, without the secrets of addresses.
    template <class Record>
    static void AddFailure(Record& record, const ExceptionRef& e) {
        if (!e) return;
        record.ExceptionType = e->TypeName();
        record.ExceptionMessage = HideQueryValues(e->Message());
        if (IsStackTraceEnabled()) record.ExceptionStackTrace = e->StackText();
    }
};

}
