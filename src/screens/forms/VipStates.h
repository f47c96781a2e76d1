#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens about the VIP status and daily rewards.

namespace vantrel {

class VipLevelInfo;

VANTREL_ENUM(VipStatusTab, int32_t, Vip = 0, DailyLoyalty = 1, NoviceDailyReward = 2)

/// Opens the screen that shows the player's VIP status and the daily rewards for it.
class VipStatusState : public StateFor<FormType::VipStatusForm> {
public:
    VipStatusTab TabToOpen = VipStatusTab::Vip;

    VipStatusState() = default;
    explicit VipStatusState(VipStatusTab tab) : TabToOpen(tab) {}
};

/// Opens the screen that explains all VIP levels.
class VipStatusExplanationState : public StateFor<FormType::VipStatusExplanationForm> {
public:
    bool BonusesOpen = false;  // true to show the bonuses of the player's level first

    VipStatusExplanationState() = default;
    explicit VipStatusExplanationState(bool bonusesOpen) : BonusesOpen(bonusesOpen) {}
};

/// Opens the popup that announces a new VIP level.
class VipLevelUpState : public StateFor<PopupType::VipLevelUpPopup> {
public:
    Ref<const VipLevelInfo> Level;
    explicit VipLevelUpState(const Ref<const VipLevelInfo>& level) : Level(level) {}
};

}
