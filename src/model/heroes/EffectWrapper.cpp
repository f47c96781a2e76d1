#include "model/heroes/EffectWrapper.h"

#include "model/army/TroopsOrderId.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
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

bool EffectWrapper::HasData() const { return GameData().EffectData != nullptr; }

List<Ref<EffectItem>> EffectWrapper::EffectItems() const {
    const auto& data = GameData().EffectData;
    return data && data->EffectItems ? data->EffectItems : List<Ref<EffectItem>>::New();
}

bool EffectWrapper::IsActive(const EffectItem& effect) const { return effect.IsActive(GameData().NormalizationTime); }

bool EffectWrapper::IsActive(const EffectItem& effect, EffectTypeId typeId, int64_t targetUserId) const {
    return effect.TypeId == typeId && effect.TargetUserId == targetUserId && IsActive(effect);
}

/// Returns true if the effect comes from one of the sources in `sourceMask`. If `sourceItemId` is set, the effect must
/// also come from this item. Some effects don't store their source, so they match every `sourceMask`.
static bool IsFrom(const EffectItem& effect, EffectSource sourceMask, std::optional<int32_t> sourceItemId = {}) {
    return (!effect.Source || (*effect.Source & ~sourceMask) == EffectSource()) &&
           (!sourceItemId || effect.SourceItemId == sourceItemId);
}

List<Ref<EffectItem>> EffectWrapper::GetAllEffects(bool includeDragonEffects, bool includeSkinEffects) const {
    auto allEffects = List<Ref<EffectItem>>::New();
    if (!HasData()) return allEffects;
    for (const auto& effects : {EffectItems(), GetAdditionalEffects()})
        for (const auto& effect : effects) {
            if (!includeDragonEffects && effect->Source == EffectSource::Dragon) continue;
            if (!includeSkinEffects && effect->Source == EffectSource::TemporarySector) continue;
            allEffects.Add(effect);
        }
    return allEffects;
}

/// Returns the player's active effects, like GetAllEffects(), but without those from `ignorableSources`, which can be
/// null. Effects without a source are always included.
List<Ref<EffectItem>> EffectWrapper::GetAllActiveEffects(bool includeDragonEffects, bool includeSkinEffects,
                                                         const List<EffectSource>& ignorableSources) const {
    return GetAllEffects(includeDragonEffects, includeSkinEffects).Where([&](const auto& effect) {
        if (!IsActive(*effect)) return false;
        const bool isIgnored = ignorableSources && effect->Source && ignorableSources.Contains(*effect->Source);
        return !isIgnored;
    });
}

List<Ref<EffectItem>> EffectWrapper::GetActiveEffects(int64_t targetUserId) const {
    return GetAllEffects().Where(
        [&](const auto& effect) { return effect->TargetUserId == targetUserId && IsActive(*effect); });
}

List<Ref<EffectItem>> EffectWrapper::GetActiveEffectsAppliedToCurrentUser() const {
    return GetActiveEffects(User().Id);
}

Ref<EffectItem> EffectWrapper::GetActiveEffect(EffectTypeId typeId, int64_t targetUserId) const {
    return EffectItems().FirstOrDefault([&](const auto& effect) { return IsActive(*effect, typeId, targetUserId); });
}

Ref<EffectItem> EffectWrapper::GetActiveEffectForCurrentUser(EffectTypeId typeId) const {
    return GetActiveEffect(typeId, User().Id);
}

/// Returns true if the effect comes from the given sources and item. `unlessThisSource` reverses the result: then it is
/// true for all effects except those from the given sources and item.
static bool IsWanted(const EffectItem& effect, EffectSource sourceMask, std::optional<int32_t> sourceItemId,
                     bool unlessThisSource) {
    const bool isFromSource = IsFrom(effect, sourceMask, sourceItemId);
    return unlessThisSource ? !isFromSource : isFromSource;
}

Ref<EffectItem> EffectWrapper::GetActiveEffectForCurrentUser(EffectTypeId typeId, EffectSource sourceMask,
                                                             std::optional<int32_t> sourceItemId,
                                                             bool unlessThisSource) const {
    return EffectItems().FirstOrDefault([&](const auto& effect) {
        return IsActive(*effect, typeId, User().Id) && IsWanted(*effect, sourceMask, sourceItemId, unlessThisSource);
    });
}

/// Returns how many effects of one kind can run at the same time. The black market item that started the effect defines
/// this number. The default is 1.
static int32_t GetParallelUsage(const EffectItemState& state) {
    const auto item = StaticBlackMarketData::Find(state.BlackMarketItemTypeId);
    return item && item->EffectData ? item->EffectData->ParallelUsage.value_or(1) : 1;
}

/// Returns true if both effects have the same type, owner, target and source. The new effect `added` can then take the
/// place of `known` in the player's list.
static bool IsSimilar(const EffectItem& known, const EffectItem& added) {
    if (known.TypeId != added.TypeId || known.OwnerUserId != added.OwnerUserId) return false;
    if (known.TargetUserId != added.TargetUserId) return false;
    // Some effects don't store their source, so they match effects from every source.
    const bool isSameSource = !known.Source || !added.Source || known.Source == added.Source;
    return isSameSource && (!added.SourceItemId || known.SourceItemId == added.SourceItemId);
}

/// Finds the entry in the player's list that the new `effect` overwrites. Returns null if `effect` needs a new entry.
/// Usually only one effect of a kind can run at the same time, so the new effect overwrites the running one. The entry
/// of an ended effect can be overwritten too.
Ref<EffectItem> EffectWrapper::FindEffectToOverwrite(const EffectItem& effect) const {
    const auto& state = effect.ActiveState;
    if (!state) return nullptr;
    const auto knownEffect = EffectItems().FirstOrDefault(
        [&](const auto& each) { return each->ActiveState && each->ActiveState->Id == state->Id; });
    if (knownEffect) return knownEffect;
    const auto similarEffects = EffectItems().Where([&](const auto& each) { return IsSimilar(*each, effect); });
    const auto activeEffects = similarEffects.Where([this](const auto& each) { return IsActive(*each); });
    const int32_t maxActiveCount = GetParallelUsage(*state);
    if (activeEffects.Count() >= maxActiveCount) return activeEffects[maxActiveCount - 1];  // the last allowed effect
    // The running effects leave room for one more. Overwrite an ended effect if there is one. Otherwise, return null,
    // so that the caller adds a new entry.
    return similarEffects.FirstOrDefault([this](const auto& each) { return !IsActive(*each); });
}

double EffectWrapper::GetPowerEffect(EffectTypeId typeId) const {
    double power = 0;
    for (const auto& effects : {EffectItems(), GetAdditionalEffects()})
        for (const auto& effect : effects)
            if (effect->TypeId == typeId && IsActive(*effect)) power += effect->ActiveState->Power.value_or(0);
    return power;
}

double EffectWrapper::GetPowerEffect(EffectTypeId typeId, EffectSource sourceMask, std::optional<int32_t> sourceItemId,
                                     bool unlessThisSource) const {
    return GetAllEffects().Sum([&](const auto& effect) {
        const bool isIncluded = effect->TypeId == typeId && IsActive(*effect) &&
                                IsWanted(*effect, sourceMask, sourceItemId, unlessThisSource);
        return isIncluded ? effect->ActiveState->Power.value_or(0) : 0.0;
    });
}

/// Returns the power of one of the dragon's effects, or 0 if the dragon feature is disabled.
static double DragonPower(const EffectWrapper& effects, EffectTypeId typeId) {
    return Features()->Dragon->Enabled ? effects.GetPowerEffect(typeId) : 0;
}

double EffectWrapper::GetAttackPowerBonus() const {
    return GetPowerEffect(EffectTypeId::UserAttackPowerBonus) +
           GetPowerEffect(EffectTypeId::UserAttackAndDefensePowerBonus) +
           DragonPower(*this, EffectTypeId::DragonOffencePowerBoost);
}

double EffectWrapper::GetDefencePowerBonus() const {
    return GetPowerEffect(EffectTypeId::UserDefensePowerBonus) +
           GetPowerEffect(EffectTypeId::UserAttackAndDefensePowerBonus) +
           DragonPower(*this, EffectTypeId::DragonDefensePowerBoost);
}

double EffectWrapper::GetDragonSectorDefencePowerBonus() const {
    return DragonPower(*this, EffectTypeId::DragonSectorDefenceBonus);
}

Dictionary<EffectTypeId, double> EffectWrapper::GetPowerEffectsByTypes(const List<EffectTypeId>& typeIds) const {
    return typeIds.ToDictionary([](EffectTypeId typeId) { return typeId; },
                                [&](EffectTypeId typeId) { return GetPowerEffect(typeId); });
}

const List<EffectTypeId>& EffectWrapper::TroopsTrainingBoostEffects() {
    static const auto& types = *new List<EffectTypeId>{
        EffectTypeId::AllTroopsTrainingSpeed, EffectTypeId::InfantryTrainingBoost, EffectTypeId::ArmoredTrainingBoost,
        EffectTypeId::ArtilleryTrainingBoost, EffectTypeId::AirTrainingBoost};
    return types;
}

/// The list is cached until a boost changes.
const List<Ref<EffectItem>>& EffectWrapper::GetAdditionalEffects() const {
    if (!_additionalEffectsAreOutdated) return _additionalEffects;
    _additionalEffects = List<Ref<EffectItem>>::New();
    _additionalEffectsAreOutdated = false;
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
            // Each boost lowers the upkeep in money, uranium or titanite. All three kinds become the type
            // `MoneyConsumptionReduce`, because the other two resources have no type of their own.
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

/// Some effects can be used only a limited number of times. Returns a number that decides which of several such effects
/// is used first: the one with the lowest number. Effects of the daily reward come first, then effects without a
/// source, and then the others in the order of `EffectSource`.
static int32_t UsageOrder(const EffectItem& effect) {
    constexpr int32_t First = -1;
    if (effect.Source == EffectSource::DailyRewardProgram) return First;
    return static_cast<int32_t>(effect.Source.value_or(EffectSource()));
}

Ref<EffectItem> EffectWrapper::GetActiveEffectWithUsagesForCurrentUser(EffectTypeId typeId, EffectSource source) const {
    return EffectItems()
        .Where([&](const auto& effect) {
            if (effect->TypeId != typeId || !IsActive(*effect) || !IsFrom(*effect, source)) return false;
            const bool isOnOtherPlayer = effect->OwnerUserId != effect->TargetUserId;
            return !isOnOtherPlayer && effect->ActiveState->UsageLeft.value_or(0) > 0;
        })
        .FindMin([](const auto& effect) { return UsageOrder(*effect); });
}

void EffectWrapper::AddOrMergeEffect(const Ref<EffectItem>& effect) {
    auto& data = GameData().EffectData;
    if (!data) data = New<EffectData>();
    if (!data->EffectItems) data->EffectItems = List<Ref<EffectItem>>::New();
    if (const auto continuedEffect = FindEffectToOverwrite(*effect)) {
        continuedEffect->FinishedState = nullptr;
        continuedEffect->NextState = effect->NextState;
        continuedEffect->ActiveState = effect->ActiveState;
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
        Remove(EffectTypeId::UserFullProtection, unit.OwnerUserId, unit.OwnerUserId, /*activeEffectsOnly=*/true);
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

/// Effects from other players are removed.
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
