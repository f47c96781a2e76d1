#pragma once

#include "base/Enum.h"
#include "base/Object.h"

/// \file
/// What the screens about the VIP status and daily prizes are opened with.

namespace vantrel {

class VipLevelInfo;

VANTREL_ENUM(VipStatusTab, int32_t, Vip = 0, DailyLoyalty = 1, NoviceDailyReward = 2)

/// `FormType::VipStatusForm`
class VipStatusState : public Object {
public:
    VipStatusTab TabToOpen = VipStatusTab::Vip;

    VipStatusState() = default;
    explicit VipStatusState(VipStatusTab tab) : TabToOpen(tab) {}
};

/// `FormType::VipStatusExplanationForm`
class VipStatusExplanationState : public Object {
public:
    bool BonusesOpen = false;  // what the player's own level brings

    VipStatusExplanationState() = default;
    explicit VipStatusExplanationState(bool bonusesOpen) : BonusesOpen(bonusesOpen) {}
};

/// `PopupType::VipLevelUpPopup`
class VipLevelUpState : public Object {
public:
    Ref<const VipLevelInfo> Level;
    explicit VipLevelUpState(const Ref<const VipLevelInfo>& level) : Level(level) {}
};

}
