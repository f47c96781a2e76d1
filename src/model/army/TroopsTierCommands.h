#pragma once

#include <cstdint>

#include "model/economy/BoostCommands.h"

namespace vantrel {

class TroopsTierObjLevelInfo;
class TroopsTierTypeLevelInfo;

class TroopsTierOutput : public Object {
    VANTREL_OBJECT(TroopsTierOutput)
    Ref<TroopsTierObjLevelInfo> TroopsTierLevelInfo;
};

class UpgradeTroopsTierInput : public Object {
    VANTREL_OBJECT(UpgradeTroopsTierInput)
    int32_t TierId = 0;
};

/// Starts the upgrade of a tier to the next level, which takes time. A tier is a group of troops that rise in level
/// together.
class UpgradeTroopsTierCmd : public UserEditCmd<UpgradeTroopsTierCmd, UpgradeTroopsTierInput, TroopsTierOutput> {
public:
    explicit UpgradeTroopsTierCmd(int32_t tierId);

protected:
    void Validate(const UserReadGuard& user, const Ref<UpgradeTroopsTierInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<UpgradeTroopsTierInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<UpgradeTroopsTierInput>& input,
              const Ref<TroopsTierOutput>& output) override;

private:
    Ref<const TroopsTierTypeLevelInfo> _nextLevel;
};

/// The points that a group of troops (tier) uses for attack, defence and so on. These are the new totals, not the
/// numbers of points to add.
class DistributeUpgradePointsInput : public Object {
    VANTREL_OBJECT(DistributeUpgradePointsInput)
    int32_t TierId = 0;
    bool UseBlackMarketItem = false;
    int32_t AttackPointsToApply = 0;
    int32_t DefencePointsToApply = 0;
    int32_t SpeedPointsToApply = 0;
    int32_t CapacityPointsToApply = 0;
};

/// Uses points to improve a tier, which is a group of troops. The tier has received these points for its upgrades.
class DistributeUpgradePointsCmd
    : public UserEditCmd<DistributeUpgradePointsCmd, DistributeUpgradePointsInput, TroopsTierOutput> {
public:
    DistributeUpgradePointsCmd(int32_t tierId, int32_t attackPointsToApply, int32_t defencePointsToApply)
        : DistributeUpgradePointsCmd("Troops.DistributeUpgradePoints", tierId, attackPointsToApply,
                                     defencePointsToApply, /*useBlackMarketItem=*/false) {}

protected:
    DistributeUpgradePointsCmd(const char* method, int32_t tierId, int32_t attackPointsToApply,
                               int32_t defencePointsToApply, bool useBlackMarketItem);
    void Validate(const UserReadGuard& user, const Ref<DistributeUpgradePointsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input,
              const Ref<TroopsTierOutput>& output) override;
};

/// Distributes all upgrade points of a group of troops (tier) again, also those that were used before. This requires an
/// item.
class RedistributeUpgradePointsCmd : public DistributeUpgradePointsCmd {
public:
    RedistributeUpgradePointsCmd(int32_t tierId, int32_t attackPointsToApply, int32_t defencePointsToApply)
        : DistributeUpgradePointsCmd("Troops.RedistributeUpgradePoints", tierId, attackPointsToApply,
                                     defencePointsToApply, /*useBlackMarketItem=*/true) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<DistributeUpgradePointsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<DistributeUpgradePointsInput>& input) override;
};

/// Shortens the upgrade of a group of troops (tier) with an item, or finishes it at once for gold.
class BuyTroopsTierLevelBoostCmd : public BuyBoostCmd {
public:
    explicit BuyTroopsTierLevelBoostCmd(int32_t tierId, std::optional<int32_t> itemId = std::nullopt)
        : BuyBoostCmd({itemId}), _tierId(tierId) {}

protected:
    BoostTarget Target() const override;
    void FillInput(const UserReadGuard& user, BuyBoostInput& input) override;
    void Boost(UserEditGuard& user) override;
    void OnBoosted(UserEditGuard& user) override;

private:
    const int32_t _tierId;
};

}
