#pragma once

#include "core/EventSubscriber.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// Shows a warning when the game server can't be reached, before one of the player's actions fails.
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
