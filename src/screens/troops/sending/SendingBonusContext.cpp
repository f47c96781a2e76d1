#include "screens/troops/sending/SendingBonusContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TroopsOrderId.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(TroopsSendingBonusContext, RefreshableContext, nullptr,
    FIELD(EffectState), FIELD(HasActiveEffect), FIELD(EffectIcon), FIELD(BonusPower), FIELD(BonusTime),
    FIELD(MiningBonus), FIELD(ShowDynamicMineBonuses), METHOD(OnBonusClick))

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

/// Shows the active effects that strengthen these troops or speed up their work in a mine.
void TroopsSendingBonusContext::Refresh(const UserReadGuard& user) {
    if (!Features()->BlackMarket->EffectAttackPowerBonusEnabled)
        return (void)EffectState.Set(static_cast<int32_t>(EffectItemStates::None));
    const bool defends = _order == TroopsOrderId::Reinforcement;
    const bool attacks = _order == TroopsOrderId::Attack || _order == TroopsOrderId::Robbery ||
                         _order == TroopsOrderId::Occupation || _order == TroopsOrderId::Intelligence;
    EffectState.Set(static_cast<int32_t>(attacks   ? EffectItemStates::AttackEffect
                                         : defends ? EffectItemStates::DeffenceEffect
                                                   : EffectItemStates::None));
    const auto active = [&](EffectTypeId type, EffectSource source) {
        return user.Effect().GetActiveEffectForCurrentUser(type, source, {}, false);
    };
    const auto note = _targetId < 0 && _targetId ? AppModel::LocationNotes()[-*_targetId] : nullptr;
    const auto isForMines = [](const BlackMarketItem& item) {
        return item.EffectData && item.EffectData->TypeId == EffectTypeId::DynamicMinesBonusMining;
    };
    ShowDynamicMineBonuses.Set(note && note->IsDynamicMine() && (defends || _order == TroopsOrderId::Occupation) &&
                               !BuyAndUseItemParamsBuilder::FindItems(user, isForMines).IsNullOrEmpty());
    _mineBonus = ShowDynamicMineBonuses
                     ? user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::DynamicMinesBonusMining)
                     : nullptr;
    _bonus = active(attacks ? EffectTypeId::UserAttackPowerBonus : EffectTypeId::UserDefensePowerBonus,
                    EffectSource::BlackMarketItem);
    if (!_bonus) _bonus = active(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::BlackMarketItem);
    _loyaltyBonus = active(EffectTypeId::UserAttackAndDefensePowerBonus, EffectSource::DailyRewardProgram);
    HasActiveEffect.Set(_bonus || _loyaltyBonus);
    BonusPower.Set(PowerOf(_bonus) + PowerOf(_loyaltyBonus));
    const auto& shown = _bonus ? _bonus : _mineBonus;
    EffectIcon.Set(shown ? TrophyDataFactory::GetIcon(user, shown)->Picture : String(attacks ? "Attack" : "Defence"));
    RefreshOnNormalized(user);
}

/// Shows how long the effects still last.
void TroopsSendingBonusContext::RefreshOnNormalized(const UserReadGuard&) {
    std::optional<DateTime> end;
    for (const auto& effect : {_bonus, _loyaltyBonus})
        if (effect && (!end || effect->ActiveState->Until < *end)) end = effect->ActiveState->Until;
    const auto left = [](DateTime until) {
        return FormatHelper::GetDateTimeString(until - AppModel::ServerTime().UtcNow(), DateFormatModes::Short);
    };
    BonusTime.Set(end ? left(*end) : String(""));
    if (_mineBonus)
        MiningBonus.SetLocalizedValue("forms-troopsSending-miningBonus", PowerOf(_mineBonus),
                                      left(_mineBonus->ActiveState->Until));
    else
        MiningBonus.SetLocalizedValue("forms-troopsSending-noMiningBonus");
}

void TroopsSendingBonusContext::OnBonusClick() {
    const auto effect = EffectState == static_cast<int32_t>(EffectItemStates::AttackEffect)
                            ? EffectTypeId::UserAttackPowerBonus
                            : EffectTypeId::UserDefensePowerBonus;
    BuyAndUseItemParamsBuilder::Offer(ShowDynamicMineBonuses ? BuyAndUseItemParamsBuilder::BuildForMine(effect)
                                                             : BuyAndUseItemParamsBuilder::Build(effect));
}

}
