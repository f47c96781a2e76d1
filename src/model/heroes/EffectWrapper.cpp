#include "model/heroes/EffectWrapper.h"

#include "model/economy/BoostTypeId.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/player/ConstructionData.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"

namespace vantrel {

bool EffectWrapperReadonly::HasData() const { return GameData().EffectData != nullptr; }

List<Ref<EffectItem>> EffectWrapperReadonly::EffectItems() const {
    const auto& data = GameData().EffectData;
    return data && data->EffectItems ? data->EffectItems : List<Ref<EffectItem>>::New();
}

bool EffectWrapperReadonly::IsActive(const EffectItem& effect) const {
    return effect.ActiveState && effect.ActiveState->Until > GameData().NormalizationTime;
}

bool EffectWrapperReadonly::IsActiveEffectForCurrentUser(EffectTypeId typeId) const {
    return EffectItems().Any([&](const auto& effect) {
        return effect->TypeId == typeId && effect->TargetUserId == User().Id && IsActive(*effect);
    });
}

double EffectWrapperReadonly::GetPowerEffect(EffectTypeId typeId) const {
    double power = 0;
    for (const auto& effects : {EffectItems(), GetAdditionalEffects()})
        for (const auto& effect : effects)
            if (effect->TypeId == typeId && IsActive(*effect)) power += effect->ActiveState->Power.value_or(0);
    return power;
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

const List<Ref<EffectItem>>& EffectWrapperReadonly::GetAdditionalEffects() const {
    if (!AdditionalEffectsIsDirty) return _additionalEffects;
    _additionalEffects = List<Ref<EffectItem>>::New();
    AdditionalEffectsIsDirty = false;
    const auto& data = GameData().ConstructionData;
    if (!data) return _additionalEffects;

    const auto add = [&](EffectTypeId typeId, const auto& boost) {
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
            const auto effect = add(EffectTypeId::MoneyConsumptionReduce, *boost);
            if (boost->Source == BoostSource::BlackMarketItem) effect->Source = EffectSource::BlackMarketItem;
        }
    const std::pair<BoostTypeId, EffectTypeId> mining[] = {
        {BoostTypeId::ResourcesUranium, EffectTypeId::UraniumMiningBoost},
        {BoostTypeId::ResourcesTitanite, EffectTypeId::TitaniteMiningBoost},
        {BoostTypeId::ResourcesMoney, EffectTypeId::MoneyMiningBoost},
        {BoostTypeId::ResourcesFuturePlasma, EffectTypeId::FuturePlasmaMiningBoost}};
    for (const auto& [boostTypeId, effectTypeId] : mining)
        if (const auto boost = data->GetMiningBoost(boostTypeId)) add(effectTypeId, *boost);
    return _additionalEffects;
}

List<BlackMarketItemId> EffectWrapper::RemoveOrDeactivateOutdatedStates(DateTime currentTime) {
    auto expired = List<BlackMarketItemId>::New();
    auto effects = EffectItems();
    for (const auto& effect : effects.Clone()) {
        if (!effect->ActiveState || effect->ActiveState->Until > currentTime) continue;
        if (effect->OwnerUserId != User().Id) {
            effects.Remove(effect);
            continue;
        }
        expired.Add(effect->ActiveState->BlackMarketItemTypeId);
        effect->FinishedState = std::exchange(effect->ActiveState, nullptr);
    }
    return expired;
}

}
