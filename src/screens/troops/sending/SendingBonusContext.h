#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class EffectItem;
enum class TroopsOrderId : int32_t;

/// The items that make this march stronger, or mine more.
class TroopsSendingBonusContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingBonusContext)
public:
    VANTREL_NESTED_ENUM(EffectItemStates, int32_t, None = 0, AttackEffect = 1, DeffenceEffect = 2)

    /// Which of them counts.
    IntProperty EffectState;
    BoolProperty HasActiveEffect;
    /// In `Pictures/Rewards`: the item that works, or what it would be for.
    StringProperty EffectIcon;
    IntProperty BonusPower;
    StringProperty BonusTime;
    /// How much faster a deposit is mined, and how much longer.
    StringProperty MiningBonus;
    BoolProperty ShowDynamicMineBonuses;

    void Set(TroopsOrderId order, std::optional<int64_t> targetId);
    void OnBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<EffectItem> _bonus, _loyaltyBonus, _mineBonus;
    TroopsOrderId _order{};
    std::optional<int64_t> _targetId;
};

}
