#pragma once

#include "base/Enum.h"
#include "base/Object.h"

/// \file
/// Parameters for opening the screens about the VIP status and daily rewards.

namespace vantrel {

class VipLevelInfo;

VANTREL_ENUM(VipStatusTab, int32_t, Vip = 0, DailyLoyalty = 1, NoviceDailyReward = 2)

/// Parameters for opening `FormType::VipStatusForm`. It shows the player's VIP status and the daily rewards for it.
class VipStatusState : public Object {
public:
    VipStatusTab TabToOpen = VipStatusTab::Vip;

    VipStatusState() = default;
    explicit VipStatusState(VipStatusTab tab) : TabToOpen(tab) {}
};

/// Parameters for opening `FormType::VipStatusExplanationForm`. It explains all VIP levels.
class VipStatusExplanationState : public Object {
public:
    bool BonusesOpen = false;  // true to show the bonuses of the player's level first

    VipStatusExplanationState() = default;
    explicit VipStatusExplanationState(bool bonusesOpen) : BonusesOpen(bonusesOpen) {}
};

/// Parameters for opening `PopupType::VipLevelUpPopup`. It announces a new VIP level.
class VipLevelUpState : public Object {
public:
    Ref<const VipLevelInfo> Level;
    explicit VipLevelUpState(const Ref<const VipLevelInfo>& level) : Level(level) {}
};

}
