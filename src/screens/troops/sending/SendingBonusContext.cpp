#include "screens/troops/sending/SendingBonusContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(TroopsSendingBonusContext, RefreshableContext,
    FIELD(EffectState), FIELD(HasActiveEffect), FIELD(EffectIcon), FIELD(BonusPower), FIELD(BonusTime),
    FIELD(MiningBonus), FIELD(ShowDynamicMineBonuses), METHOD(OnBonusClick))

/// Returns the bonus of an active effect in percent, or 0 if the effect is null.
static int32_t PowerOf(const Ref<EffectItem>& effect) {
    return effect ? static_cast<int32_t>(effect->ActiveState->Power.value_or(0)) : 0;
}

void TroopsSendingBonusContext::Set(TroopsOrderId order, std::optional<int64_t> targetId) {
    _order = order;
    _targetId = targetId;
    MarkAsDirty();
}

void TroopsSendingBonusContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Returns true if the player has or can buy an item that speeds up mining.
static bool HasMiningItems(const UserReadGuard& user) {
    const auto isForMines = [](const BlackMarketItem& item) {
        return item.EffectData && item.EffectData->TypeId == EffectTypeId::DynamicMinesBonusMining;
    };
    return !BuyAndUseItemParamsBuilder::FindItems(user, isForMines).IsNullOrEmpty();
}

/// Shows the active effects that make these troops stronger or speed up their work in a mine.
void TroopsSendingBonusContext::Refresh(const UserReadGuard& user) {
    if (!Features()->BlackMarket->EffectAttackPowerBonusEnabled) return (void)EffectState.Set(EffectItemStates::None);
    const bool isDefence = _order == TroopsOrderId::Reinforcement;
    const bool isAttack = _order == TroopsOrderId::Attack || _order == TroopsOrderId::Robbery ||
                          _order == TroopsOrderId::Occupation || _order == TroopsOrderId::Intelligence;
    // Effects strengthen only troops that attack or defend. Show none for other orders, such as returning home.
    auto state = EffectItemStates::None;
    if (isAttack) state = EffectItemStates::AttackEffect;
    if (isDefence) state = EffectItemStates::DefenceEffect;
    EffectState.Set(state);

    const auto target = _targetId ? AppModel::LocationNotes().GetByTargetId(*_targetId) : nullptr;
    // Only troops that stay in a dynamic mine need the bonus for mining.
    const bool goesMining =
        target && target->IsDynamicMine() && (isDefence || _order == TroopsOrderId::Occupation);
    ShowDynamicMineBonuses.Set(goesMining && HasMiningItems(user));
    _mineBonus = ShowDynamicMineBonuses
                     ? user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::DynamicMinesBonusMining)
                     : nullptr;

    const auto findActive = [&](EffectTypeId type, EffectSource source) {
        return user.Effect().GetActiveEffectForCurrentUser(type, source);
    };
    // Two effects can strengthen the troops at the same time: one from an item, and one from the daily rewards. Some
    // items are only for attack or only for defence, and others are for both. An item for both can't be active together
    // with the others, so look for it only if they aren't active.
    _itemBonus = findActive(isAttack ? EffectTypeId::UserAttackPowerBonus : EffectTypeId::UserDefensePowerBonus,
                            EffectSource::BlackMarketItem);
    if (!_itemBonus)
        _itemBonus = findActive(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::BlackMarketItem);
    _loyaltyBonus = findActive(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::DailyRewardProgram);
    HasActiveEffect.Set(_itemBonus || _loyaltyBonus);
    BonusPower.Set(PowerOf(_itemBonus) + PowerOf(_loyaltyBonus));
    const auto& shownEffect = _itemBonus ? _itemBonus : _mineBonus;
    if (shownEffect)
        EffectIcon.Set(TrophyDataFactory::GetIcon(user, shownEffect)->Picture);
    else
        EffectIcon.Set(isAttack ? "Attack" : "Defence");
    RefreshOnNormalized(user);
}

/// Counts down the time of the effects. If two effects make the troops stronger, shows when the first one ends.
void TroopsSendingBonusContext::RefreshOnNormalized(const UserReadGuard&) {
    std::optional<DateTime> earliestEnd;
    for (const auto& effect : {_itemBonus, _loyaltyBonus})
        if (effect && (!earliestEnd || effect->ActiveState->Until < *earliestEnd))
            earliestEnd = effect->ActiveState->Until;
    const auto formatTimeUntil = [](DateTime end) {
        return FormatHelper::GetDateTimeString(end - AppModel::ServerTime().UtcNow(), DateFormatModes::Short);
    };
    BonusTime.Set(earliestEnd ? formatTimeUntil(*earliestEnd) : String(""));
    if (_mineBonus)
        MiningBonus.SetLocalizedValue("forms-troopsSending-miningBonus", PowerOf(_mineBonus),
                                      formatTimeUntil(_mineBonus->ActiveState->Until));
    else
        MiningBonus.SetLocalizedValue("forms-troopsSending-noMiningBonus");
}

/// Offers items that make these troops stronger. For a march to a dynamic mine, also offers items for mining.
void TroopsSendingBonusContext::OnBonusClick() {
    const auto effect = EffectState == EffectItemStates::AttackEffect ? EffectTypeId::UserAttackPowerBonus
                                                                      : EffectTypeId::UserDefensePowerBonus;
    BuyAndUseItemParamsBuilder::Offer(ShowDynamicMineBonuses ? BuyAndUseItemParamsBuilder::BuildForMine(effect)
                                                             : BuyAndUseItemParamsBuilder::Build(effect));
}

}
