#pragma once

#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// The loading bar: what the login does at present, and how far the bar may run meanwhile.
class LoadingStateContext : public SimpleContext {
    VANTREL_OBJECT(LoadingStateContext)
    StringProperty ProgressStatus;
    /// Where the bar stands at the beginning of this stage, from 0 to 1.
    FloatProperty ProgressValue;
    /// And where it gets to.
    FloatProperty EndValue;
    /// The client's version.
    StringProperty ProgressText;

    /// The client and the account, for the support.
    void OnCopyForSupport();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriber.Unsubscribe(); }

private:
    void HandleStatus(GlobalEventGameLoadingProgress stage);

    EventSubscriber _subscriber;
};

}
