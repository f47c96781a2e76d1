#pragma once

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// The loading bar. Shows the current stage of the login.
class LoadingStateContext : public Context {
    VANTREL_OBJECT(LoadingStateContext)
    StringProperty ProgressStatus;
    /// The position of the loading bar at the beginning of the current stage of the login, from 0 to 1.
    FloatProperty ProgressValue;
    /// The position to which the loading bar moves during the current stage, from 0 to 1.
    FloatProperty EndValue;
    /// The version of the client. After `OnCopyForSupport`, a message that the information was copied.
    StringProperty ProgressText;

    /// Copies information about the client and the account to the clipboard. The player can send it to the support
    /// team.
    void OnCopyForSupport();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriber.Unsubscribe(); }

private:
    void HandleStatus(GlobalEventGameLoadingProgress stage);

    EventSubscriber _subscriber;
};

}
