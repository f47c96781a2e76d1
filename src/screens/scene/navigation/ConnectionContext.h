#pragma once

#include "core/EventSubscriber.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Warns the player as soon as the game server can't be reached. Otherwise the player would notice it only when an
/// action fails.
class ConnectionContext : public SimpleContext {
    VANTREL_OBJECT(ConnectionContext)
    BoolProperty IsLost;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriber.Unsubscribe(); }

private:
    EventSubscriber _subscriber;
};

}
