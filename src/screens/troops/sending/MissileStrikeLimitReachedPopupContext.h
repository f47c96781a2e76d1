#pragma once

#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Informs the player that the limit of missile strikes is reached. Shows the time until the next one is possible.
class MissileStrikeLimitReachedPopupContext : public PopupContextRefreshable<Object> {
    VANTREL_OBJECT(MissileStrikeLimitReachedPopupContext)
    StringProperty Message;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override { RefreshOnNormalized(user); }
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
