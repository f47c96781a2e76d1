#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Reports to the messenger Viber every ten minutes that the player is using the game. Does this only if the game
/// account is connected to Viber.
class ViberActiveUserContext : public RefreshableContext {
    VANTREL_OBJECT(ViberActiveUserContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
