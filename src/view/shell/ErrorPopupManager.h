#pragma once

#include "core/EventNoExcept.h"
#include "core/EventSubscriber.h"

namespace vantrel {

class FaultDto;
struct GlobalEventCmdError;

/// Opens a popup when a command to a server has failed.
class ErrorPopupManager : public Object {
public:
    ErrorPopupManager();

    /// Raised after an error was shown, so that the tutorial can react. Not raised if the player must accept new terms
    /// of use, because this isn't an error. Not raised either if the running game needs an update, because the tutorial
    /// can't continue then.
    const EventNoExcept<> ErrorOccurred{"ErrorPopupManager.ErrorOccurred"};

private:
    void OnCommandError(const String& tag, const Ref<FaultDto>& fault, const GlobalEventCmdError& error, bool isInGame);

    /// The text of the newest message, or "" after the player has closed it.
    String _openMessage = "";
    EventSubscriber _subscriber;
};

}
