#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Informs the messenger every ten minutes that the player is active.
class ViberActiveUserContext : public RefreshableContext {
    VANTREL_OBJECT(ViberActiveUserContext)
protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
