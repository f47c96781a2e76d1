#include "model/heroes/EffectWrapper.h"

#include "base/Optional.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(EffectWrapper, EffectData)

bool EffectWrapperReadonly::HasData() const { return GameData().EffectData != nullptr; }

List<Ref<EffectItem>> EffectWrapperReadonly::EffectItems() const {
    const auto& data = GameData().EffectData;
    return data && data->EffectItems ? data->EffectItems : List<Ref<EffectItem>>::New();
}

bool EffectWrapperReadonly::IsActive(const EffectItem& effect) const {
    return effect.IsActive(GameData().NormalizationTime);
}

bool EffectWrapperReadonly::IsActive(const EffectItem& effect, EffectTypeId typeId, int64_t targetUserId) const {
    return effect.TypeId == typeId && effect.TargetUserId == targetUserId && IsActive(effect);
}

/// An effect without a source matches every source.
static bool IsFrom(const EffectItem& effect, EffectSource sourceMask, std::optional<int32_t> sourceItemId = {}) {
    return (!effect.Source || (*effect.Source & ~sourceMask) == EffectSource()) &&
           (!sourceItemId || effect.SourceItemId == sourceItemId);
}

/// Returns the effects on the player. Also includes the boosts of production and upkeep, which are stored elsewhere but
/// are shown as effects.
List<Ref<EffectItem>> EffectWrapperReadonly::GetAllEffects(bool includeDragonEffects,
                                                           bool includeTempSectorEffect) const {
    auto allEffects = List<Ref<EffectItem>>::New();
    if (!HasData()) return allEffects;
    for (const auto& effects : {EffectItems(), GetAdditionalEffects()})
        for (const auto& effect : effects)
            if ((includeDragonEffects || effect->Source != EffectSource::Dragon) &&
                (includeTempSectorEffect || effect->Source != EffectSource::TemporarySector))
                allEffects.Add(effect);
    return allEffects;
}

List<Ref<EffectItem>> EffectWrapperReadonly::GetAllActiveEffects(bool includeDragonEffects,
                                                                 bool includeTempSectorEffect,
                                                                 const List<EffectSource>& ignorableSources) const {
    return GetAllEffects(includeDragonEffects, includeTempSectorEffect).Where([&](const auto& effect) {
        return IsActive(*effect) && !(ignorableSources && effect->Source && ignorableSources.Contains(*effect->Source));
    });
}

List<Ref<EffectItem>> EffectWrapperReadonly::GetActiveEffects(int64_t targetUserId) const {
    return GetAllEffects().Where(
        [&](const auto& effect) { return effect->TargetUserId == targetUserId && IsActive(*effect); });
}

List<Ref<EffectItem>> EffectWrapperReadonly::GetActiveEffectsAppliedToCurrentUser() const {
    return GetActiveEffects(User().Id);
}

Ref<EffectItem> EffectWrapperReadonly::GetActiveEffect(EffectTypeId typeId, int64_t targetUserId) const {
    return EffectItems().FirstOrDefault([&](const auto& effect) { return IsActive(*effect, typeId, targetUserId); });
}

Ref<EffectItem> EffectWrapperReadonly::GetActiveEffectForCurrentUser(EffectTypeId typeId) const {
    return GetActiveEffect(typeId, User().Id);
}

Ref<EffectItem> EffectWrapperReadonly::GetActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                                                     std::optional<int32_t> sourceItemId,
                                                                     bool unlessThisSource) const {
    return EffectItems().FirstOrDefault([&](const auto& effect) {
        return IsActive(*effect, typeId, User().Id) && IsFrom(*effect, sourceMask, sourceItemId) != unlessThisSource;
    });
}

/// Returns how many effects of this kind can run at the same time.
static int32_t GetParallelUsage(const EffectItemState& state) {
    const auto item = StaticBlackMarketData::Find(state.BlackMarketItemTypeId);
    return item && item->EffectData ? item->EffectData->ParallelUsage.value_or(1) : 1;
}

/// Returns the effect that a new effect should replace, or null if it should be added. An item can extend a running
/// effect or start another one of its kind, up to a limit.
Ref<EffectItem> EffectWrapper::FindActiveEffect(const EffectItem& effect) const {
    const auto& state = effect.ActiveState;
    if (!state) return nullptr;
    const auto knownEffect = EffectItems().FirstOrDefault(
        [&](const auto& each) { return each->ActiveState && each->ActiveState->Id == state->Id; });
    if (knownEffect) return knownEffect;
    const auto similarEffects = EffectItems().Where([&](const auto& each) {
        return each->TypeId == effect.TypeId && each->TargetUserId == effect.TargetUserId &&
               each->OwnerUserId == effect.OwnerUserId &&
               (!each->Source || !effect.Source || each->Source == effect.Source) &&
               (!effect.SourceItemId || each->SourceItemId == effect.SourceItemId);
    });
    const auto activeEffects = similarEffects.Where([this](const auto& each) { return IsActive(*each); });
    const int32_t maxActiveCount = GetParallelUsage(*state);
    if (activeEffects.Count() >= maxActiveCount) return activeEffects[maxActiveCount - 1];
    return similarEffects.FirstOrDefault([this](const auto& each) { return !IsActive(*each); });
}

double EffectWrapperReadonly::GetPowerEffect(EffectTypeId typeId) const {
    double power = 0;
    for (const auto& effects : {EffectItems(), GetAdditionalEffects()})
        for (const auto& effect : effects)
            if (effect->TypeId == typeId && IsActive(*effect)) power += effect->ActiveState->Power.value_or(0);
    return power;
}

/// Returns the total power of the active effects of this type that come from the given sources. If `unlessThisSource`
/// is true, counts only effects from other sources.
double EffectWrapperReadonly::GetPowerEffect(EffectTypeId typeId, EffectSource sourceMask,
                                             std::optional<int32_t> sourceItemId, bool unlessThisSource) const {
    return GetAllEffects().Sum([&](const auto& effect) {
        const bool counts = effect->TypeId == typeId && IsActive(*effect) &&
                            IsFrom(*effect, sourceMask, sourceItemId) != unlessThisSource;
        return counts ? effect->ActiveState->Power.value_or(0) : 0.0;
    });
}

/// Returns the power of one of the dragon's effects, or 0 if the dragon feature is disabled.
static double DragonPower(const EffectWrapperReadonly& effects, EffectTypeId typeId) {
    return Features()->Dragon->Enabled ? effects.GetPowerEffect(typeId) : 0;
}

double EffectWrapperReadonly::GetAttackPowerBonus() const {
    return GetPowerEffect(EffectTypeId::UserAttackPowerBonus) +
           GetPowerEffect(EffectTypeId::UserAttackAndDefensePowerBonus) +
           DragonPower(*this, EffectTypeId::DragonOffencePowerBoost);
}

double EffectWrapperReadonly::GetDefensePowerBonus() const {
    return GetPowerEffect(EffectTypeId::UserDefensePowerBonus) +
           GetPowerEffect(EffectTypeId::UserAttackAndDefensePowerBonus) +
           DragonPower(*this, EffectTypeId::DragonDefensePowerBoost);
}

double EffectWrapperReadonly::GetDragonSectorDeffencePowerBonus() const {
    return DragonPower(*this, EffectTypeId::DragonSectorDefenceBonus);
}

Dictionary<EffectTypeId, double> EffectWrapperReadonly::GetPowerEffectsByTypes(
    const List<EffectTypeId>& typeIds) const {
    return typeIds.ToDictionary([](EffectTypeId typeId) { return typeId; },
                                [&](EffectTypeId typeId) { return GetPowerEffect(typeId); });
}

const List<EffectTypeId>& EffectWrapperReadonly::TroopsTrainingBoostEffects() {
    static const auto& types = *new List<EffectTypeId>{
        EffectTypeId::AllTroopsTrainingSpeed, EffectTypeId::InfantryTrainingBoost, EffectTypeId::ArmoredTrainingBoost,
        EffectTypeId::ArtilleryTrainingBoost, EffectTypeId::AirTrainingBoost};
    return types;
}

/// Returns the boosts of production and upkeep in the form of effects. The list is only created again after a change.
const List<Ref<EffectItem>>& EffectWrapperReadonly::GetAdditionalEffects() const {
    if (!AdditionalEffectsIsDirty) return _additionalEffects;
    _additionalEffects = List<Ref<EffectItem>>::New();
    AdditionalEffectsIsDirty = false;
    const auto& data = GameData().ConstructionData;
    if (!data) return _additionalEffects;

    const auto addEffect = [&](EffectTypeId typeId, const auto& boost) {
        const auto effect = New<EffectItem>();
        effect->TypeId = typeId;
        effect->OwnerUserId = User().Id;
        effect->ActiveState = New<EffectItemState>();
        effect->ActiveState->Until = boost.Until;
        effect->ActiveState->Power = boost.BoostPercentage;
        _additionalEffects.Add(effect);
        return effect;
    };
    for (const auto typeId : {BoostTypeId::ResourcesConsumptionMoney, BoostTypeId::ResourcesConsumptionUranium,
                              BoostTypeId::ResourcesConsumptionTitanite})
        for (const auto& boost : data->GetConsumptionBonusBoosts(typeId)) {
            const auto effect = addEffect(EffectTypeId::MoneyConsumptionReduce, *boost);
            if (boost->Source == BoostSource::BlackMarketItem) effect->Source = EffectSource::BlackMarketItem;
        }
    const std::pair<BoostTypeId, EffectTypeId> miningBoosts[] = {
        {BoostTypeId::ResourcesUranium, EffectTypeId::UraniumMiningBoost},
        {BoostTypeId::ResourcesTitanite, EffectTypeId::TitaniteMiningBoost},
        {BoostTypeId::ResourcesMoney, EffectTypeId::MoneyMiningBoost},
        {BoostTypeId::ResourcesFuturePlasma, EffectTypeId::FuturePlasmaMiningBoost}};
    for (const auto& [boostTypeId, effectTypeId] : miningBoosts)
        if (const auto boost = data->GetMiningBoost(boostTypeId)) addEffect(effectTypeId, *boost);
    return _additionalEffects;
}

/// Returns the effect that will be used next. Some effects work only a number of times, for example for three
/// robberies.
Ref<EffectItem> EffectWrapperReadonly::GetActiveEffectWithUsagesForCurrentUser(EffectTypeId typeId,
                                                                               EffectSource source) const {
    return EffectItems()
        .Where([&](const auto& effect) {
            return effect->TypeId == typeId && effect->OwnerUserId == effect->TargetUserId && IsActive(*effect) &&
                   Known(effect->ActiveState->UsageLeft) > 0 && IsFrom(*effect, source);
        })
        .FindMin([](const auto& effect) {
            // Effects of the daily reward are used first, then effects without a source.
            constexpr int32_t First = -1;
            if (effect->Source == EffectSource::DailyRewardProgram) return First;
            return static_cast<int32_t>(effect->Source.value_or(EffectSource()));
        });
}

/// Adds an effect, or extends the running effect that it belongs to.
void EffectWrapper::AddOrMergeEffect(const Ref<EffectItem>& effect) {
    auto& data = GameData().EffectData;
    if (!data) data = New<EffectData>();
    if (!data->EffectItems) data->EffectItems = List<Ref<EffectItem>>::New();
    if (const auto runningEffect = FindActiveEffect(*effect)) {
        runningEffect->FinishedState = nullptr;
        runningEffect->NextState = effect->NextState;
        runningEffect->ActiveState = effect->ActiveState;
    } else {
        data->EffectItems.Add(effect);
    }
}

Ref<EffectItem> EffectWrapper::TryUseEffect(EffectTypeId typeId, EffectSource source) {
    auto effect = GetActiveEffectWithUsagesForCurrentUser(typeId, source);
    if (!effect) return nullptr;
    --*effect->ActiveState->UsageLeft;
    OnEffectsChanged.Enqueue();
    return effect;
}

void EffectWrapper::UndoEffectUsage(const EffectItem& effect) {
    if (!effect.ActiveState || !effect.ActiveState->UsageLeft) return;  // the effect has ended in the meantime
    ++*effect.ActiveState->UsageLeft;
    OnEffectsChanged.Enqueue();
}

void EffectWrapper::HandleRobberyBonus() { TryUseEffect(EffectTypeId::RobberedResourcesBonus, EffectSource::All); }

void EffectWrapper::Sent(const Unit& unit) {
    const auto isFight = UnitIs::Attack || UnitIs::Robber || UnitIs::Occupant;
    if (unit.TargetTypeId == MapObjectTypeId::UserOrLocation && isFight.Matches(unit))
        Remove(EffectTypeId::UserFullProtection, unit.OwnerUserId, unit.OwnerUserId, true);
}

template <class Test>
void EffectWrapper::RemoveWhere(bool activeEffectsOnly, Test test) {
    const int32_t removed = EffectItems().RemoveAll(
        [&](const auto& effect) { return test(*effect) && (!activeEffectsOnly || IsActive(*effect)); });
    if (removed) OnEffectsChanged.Enqueue();
}

void EffectWrapper::Remove(EffectTypeId typeId, int64_t ownerUserId, int64_t targetUserId, bool activeEffectsOnly) {
    RemoveWhere(activeEffectsOnly, [&](const EffectItem& effect) {
        return effect.TypeId == typeId && effect.OwnerUserId == ownerUserId && effect.TargetUserId == targetUserId;
    });
}

void EffectWrapper::RemoveWithSources(EffectTypeId typeId, EffectSource source, bool activeEffectsOnly) {
    RemoveWhere(activeEffectsOnly, [&](const EffectItem& effect) {
        return effect.TypeId == typeId && effect.OwnerUserId == User().Id && effect.TargetUserId == User().Id &&
               IsFrom(effect, source);
    });
}

void EffectWrapper::RemoveOutdatedStates() {
    EffectItems().RemoveAll([](const auto& effect) {
        effect->FinishedState = nullptr;
        return !effect->ActiveState && !effect->NextState;
    });
    OnEffectsChanged.Enqueue();
}

void EffectWrapper::UpdateDependents(UserEditGuard& user, DateTime time) {
    user.ConstructionData()->UpdateAcceleration(user, time);
    user.ResourcesConversion().UpdateJobsAcceleration(time);
    user.Dragon().UpdateAbilitiesAcceleration(time);
    user.Dragon().UpdateHitsRefreshTime(time);
    OnEffectsChanged.Enqueue();
}

/// Ends the effects that expire until `currentTime`. Returns the items that gave them. Effects from other players are
/// removed, and the player's own ones stay in the list as finished.
List<BlackMarketItemId> EffectWrapper::RemoveOrDeactivateOutdatedStates(DateTime currentTime) {
    auto expiredItemIds = List<BlackMarketItemId>::New();
    auto effects = EffectItems();
    for (const auto& effect : effects.Clone()) {
        if (!effect->ActiveState || effect->ActiveState->Until > currentTime) continue;
        if (effect->OwnerUserId != User().Id) {
            effects.Remove(effect);
            continue;
        }
        expiredItemIds.Add(effect->ActiveState->BlackMarketItemTypeId);
        effect->FinishedState = effect->ActiveState;
        effect->ActiveState = nullptr;
    }
    return expiredItemIds;
}

}
