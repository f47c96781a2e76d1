#pragma once

#include "viewmodel/PopupContext.h"

namespace vantrel {

/// No missile can be sent for now; it tells until when.
class MissileStrikeLimitReachedPopupContext : public PopupContextRefreshable<Object> {
    VANTREL_OBJECT(MissileStrikeLimitReachedPopupContext)
    StringProperty Message;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override { RefreshOnNormalized(user); }
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
