#pragma once

#include "core/EventNoExcept.h"
#include "core/EventSubscriber.h"

namespace vantrel {

class FaultDto;
struct GlobalEventCmdError;

/// Shows errors of commands to the player.
class ErrorPopupManager : public Object {
public:
    ErrorPopupManager();

    /// Raised after an error was shown.
    const EventNoExcept<> ErrorOccured{"ErrorPopupManager.ErrorOccured"};

private:
    void OnCommandError(const String& tag, const Ref<FaultDto>& fault, const GlobalEventCmdError& error, bool isInGame);

    EventSubscriber _subscriber;
};

}
