#pragma once

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// The loading bar. Shows the current stage of the login.
class LoadingStateContext : public SimpleContext {
    VANTREL_OBJECT(LoadingStateContext)
    StringProperty ProgressStatus;
    /// The position of the bar at the beginning of this stage, from 0 to 1.
    FloatProperty ProgressValue;
    /// The position that the bar moves to, from 0 to 1.
    FloatProperty EndValue;
    /// The version of the client.
    StringProperty ProgressText;

    /// Copies information about the client and the account, which the support team asks for.
    void OnCopyForSupport();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriber.Unsubscribe(); }

private:
    void HandleStatus(GlobalEventGameLoadingProgress stage);

    EventSubscriber _subscriber;
};

}
