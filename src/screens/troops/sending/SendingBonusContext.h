#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class EffectItem;
enum class TroopsOrderId : int32_t;

/// The active items that strengthen a march or speed up mining. The player can activate more.
class TroopsSendingBonusContext : public RefreshableContext {
    VANTREL_OBJECT(TroopsSendingBonusContext)
public:
    VANTREL_NESTED_ENUM(EffectItemStates, int32_t, None = 0, AttackEffect = 1, DefenceEffect = 2)

    /// The type of bonus that applies to this march, as an `EffectItemStates`.
    IntProperty EffectState;
    BoolProperty HasActiveEffect;
    /// The name of a picture in `Pictures/Rewards`. If no bonus is active, the picture shows whether a bonus for attack
    /// or for defence would help.
    StringProperty EffectIcon;
    IntProperty BonusPower;
    StringProperty BonusTime;
    /// The bonus for mining, and the time until it ends.
    StringProperty MiningBonus;
    BoolProperty ShowDynamicMineBonuses;

    void Set(TroopsOrderId order, std::optional<int64_t> targetId);
    void OnBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    Ref<EffectItem> _itemBonus, _loyaltyBonus, _mineBonus;
    TroopsOrderId _order{};
    std::optional<int64_t> _targetId;
};

}
