#include "screens/troops/training/UnitParametersContext.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(UnitParameterContext, Context, nullptr, FIELD(Title), FIELD(Value), FIELD(Picture), FIELD(Progress))
VANTREL_TYPE(UnitParametersContext, Context, "Assets.Mobile.ViewModel.Base.Forms.UnitInfo.UnitParametersContext",
    FIELD(Parameters), FIELD(FutureAbilities), FIELD(StrategistGroup), FIELD(ShowStrategist),
    FIELD(StrategistUnitsCapacity), FIELD(StrategistMaxBonus))

using States = List<UnitParameterContext::State>;

void UnitParameterContext::Set(const State& state) {
    Title.Set(state.Title);
    Value.Set(state.Value);
    Picture.Set(state.Picture);
    Progress.Set(static_cast<float>(state.Progress));
}

void UnitParametersContext::Set(const UserReadGuard& user, const UnitInfoState& unit,
                                std::optional<int32_t> defencePoints) {
    Parameters->Set(GetParameters(user, unit, defencePoints));
    FutureAbilities->Set(GetFutureAbilities(user, unit));
    ShowStrategy(*unit.UnitType);
}

/// Returns the defence points of the building that provides this robot.
static std::optional<int32_t> DefencePointsOf(int32_t robotTypeId) {
    const auto data = StaticData::Current();
    const auto buildings = data->TroopsTypeIdToBuildingTypeIds().GetValueOrDefault(robotTypeId);
    const auto building = buildings.IsNullOrEmpty() ? nullptr : StaticData::GetObjectType(buildings[0]);
    if (!building) return {};
    const auto level = building->BuildingInfo->LevelInfos.FirstOrDefault(
        [&](const auto& info) { return info->TroopsTypeId == robotTypeId; });
    return level ? level->DefenceBonusPoints : std::nullopt;
}

/// Lists the values of a troop type, such as attack, defence, speed and upkeep, with a bar for each.
States UnitParametersContext::GetParameters(const UserReadGuard& user, const UnitInfoState& unit,
                                            std::optional<int32_t> defencePoints) {
    const auto& type = *unit.UnitType;
    const auto& info = *type.TroopsInfo;
    const auto owner = unit.OwnerType;
    const auto& troops = user.Troops();
    auto states = States::New();
    const bool isRobot = info.GroupId == TroopsGroupId::Robots || info.GroupId == TroopsGroupId::FutureRobots;
    const bool isMissile = info.GroupId == TroopsGroupId::Missile;
    const auto* support = info.SupportParameters.Get();
    // A strategic unit gets stronger with the number of troops that it supports, so show the lowest and the highest
    // value.
    const auto withSupport = [&](TroopsKindId kind, double value, double most, const String& text) {
        return support && info.KindId == kind
                   ? Localized("forms-unitInfo-strategistParameterValue", std::trunc(value), std::trunc(value + most))
                   : text;
    };
    if (!isRobot) {
        const double attack = troops.GetAttackPower(type, unit.AttackParams);
        if (info.KindId == TroopsKindId::Recon || std::trunc(attack) == 0) {
            const double recon = troops.GetReconPower(type, unit.ReconParams);
            if (recon > 0)
                states.Add({Localized("forms-unitInfo-recon"),
                            withSupport(TroopsKindId::Recon, recon, support ? support->MaxIntelligence() : 0,
                                        TroopsTexts::GetReconString(user, type, owner, unit.ReconParams, 1)),
                            TroopsTexts::GetProgress(recon, 2000), "Stats/Recon"});
        } else {
            states.Add({Localized("forms-unitInfo-attack"),
                        withSupport(TroopsKindId::Attacking, attack, support ? support->MaxAttack() : 0,
                                    TroopsTexts::GetAttackString(user, type, owner, unit.AttackParams, 1)),
                        TroopsTexts::GetProgress(attack, 2000), "Stats/Attack"});
        }
    }
    if (!isMissile) {
        using enum TroopsGroupId;
        struct Against {
            TroopsGroupId Usual, Future;
            const char* Key;
        };
        const auto points = !isRobot ? std::nullopt : defencePoints ? defencePoints : DefencePointsOf(type.Id);
        for (const auto& [usual, future, key] :
             {Against{Infantry, FutureInfantry, "forms-unitInfo-defenceFromInfantry"},
              Against{Armoured, FutureArmoured, "forms-unitInfo-defenceFromArmoured"},
              Against{Artillery, FutureArtillery, "forms-unitInfo-defenceFromArtillery"},
              Against{Aerospace, FutureAerospace, "forms-unitInfo-defenceFromAerospace"}}) {
            const auto against = info.IsFutureTroop() ? future : usual;
            const double defence = points ? *points : troops.GetDefenderPower(type, against, unit.DefenceParams);
            const auto text = points
                                  ? Format("{0}", *points)
                                  : TroopsTexts::GetDefenderString(user, type, against, owner, unit.DefenceParams, 1);
            states.Add({Localized(key),
                        withSupport(TroopsKindId::Defensive, defence, support ? support->MaxDefence() : 0, text),
                        TroopsTexts::GetProgress(defence, 1000), "Stats/Defence"});
        }
    }
    if (isRobot) return states;
    states.Add({Localized("forms-unitInfo-speed"), TroopsTexts::GetSpeedString(user, type, owner),
                TroopsTexts::GetProgress(troops.GetSpeed(type, true, false, false), 300), "Stats/Speed"});
    states.Add({Localized("forms-unitInfo-capacity"), TroopsTexts::GetCapacityString(user, type, owner),
                TroopsTexts::GetProgress(troops.GetResourcesCapacity(type), 1800), "Stats/Load"});
    states.Add(
        {Localized("forms-unitInfo-consumption"), TroopsTexts::GetConsumptionString(user, type, owner),
         TroopsTexts::GetProgress(NEventBase::CalculateTroopsResources(user, *New<Troops>(type.Id, 1))->Money, 12),
         "Stats/Upkeep"});
    if (unit.Source == UnitSource::Default && owner == TroopsOwnerType::Own && !isMissile && !support &&
        TroopsTypeIdExtensions::IsRegular(type.Id))
        states.Add({Localized("forms-unitInfo-trainingTime"), TroopsTexts::GetTrainingTimeString(user, type, owner),
                    TroopsTexts::GetProgress(TroopsTexts::GetTrainingTime(type).TotalSeconds(), 13000),
                    "Rewards/Time"});
    if (info.IsFutureTroop()) AddHospital(user, type.Id, states);
    return states;
}

/// Adds how many of the lost troops can be healed, and for how much.
void UnitParametersContext::AddHospital(const UserReadGuard& user, int32_t typeId, States& states) {
    const auto data = StaticData::Current();
    const double base = Features()->FutureCity->FutureLossesResurrectionPercents;
    double bonus = 0;
    if (const auto technologies = data->FutureResurrectionCapacityTechnologiesByTroopId().GetValueOrDefault(typeId))
        for (const int32_t id : technologies) {
            const auto technology = user.Technologies().Find(id);
            const auto level = technology ? TechnologyWrapperReadOnly::GetLevelInfo(*technology) : nullptr;
            if (level && level->ResurrectionCapacityBonusByTroopsTypeId)
                bonus += level->ResurrectionCapacityBonusByTroopsTypeId.GetValueOrDefault(typeId) * 100;
        }
    states.Add({Localized("forms-unitInfo-goesToHospital"),
                TroopsTexts::WithBonus(base, base + bonus, TroopsOwnerType::Own) + "%", 0, "Rewards/ReviveTime"});
    const auto price = user.Shop().GetPureResurrectionPrice(typeId);
    if (!price || price->GoldMoney == 0) return;
    const double discounted = price->GoldMoney * (1 - user.FutureCity().GetResurrectionPriceDiscountPercent(typeId)) *
                              (1 - user.GlobalEvents().StaticDiscounts->FutureResurrection() / 100);
    states.Add({Localized("forms-unitInfo-resurrectionPrice"),
                TroopsTexts::WithBonus(price->GoldMoney, discounted, TroopsOwnerType::Own), 0, "Rewards/GoldMoney"});
}

/// Lists the special abilities of future troops with the values that the player's technologies give them.
States UnitParametersContext::GetFutureAbilities(const UserReadGuard& user, const UnitInfoState& unit) {
    auto states = States::New();
    const auto data = StaticData::Current();
    const auto abilities =
        data->FutureUnitsAbilities() ? data->FutureUnitsAbilities().GetValueOrDefault(unit.UnitType->Id) : nullptr;
    if (!abilities) return states;
    using Info = TechnologyLevelInfo;
    struct Ability {
        int32_t Id;
        Dictionary<int32_t, double> Info::* Values;
        const char* Format;
        double Factor;
    };
    static constexpr Ability Known[] = {
        {2, &Info::DefenceBuildingsBonusByTroopsTypeId, "{0}%", 100},
        {3, &Info::UnitSpeedDeterminedByTroopsTypeId, "{0} {1}", 1},
        {4, &Info::InvulnerabilityAgainstMissilesByTroopsTypeId, "{0}%", 100},
        {5, &Info::BunkerResourcesRobberyPercentByTroopsTypeId, "{0}", 1},
        {6, &Info::InvisibilityForReconPercentByTroopsTypeId, "{0}%", 100},
        {7, &Info::EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId, "{0}%", 100},
        {8, &Info::FreeResurrectionPercentByTroopsTypeId, "{0}%", 100},
    };
    for (const int32_t id : abilities) {
        const auto technologies = data->FutureAbilitiesToTechnologies().GetValueOrDefault(id);
        if (!technologies || technologies.Count() == 0) continue;
        const auto technology = user.Technologies()[technologies.FirstOrDefault()];
        if (!technology) continue;
        const auto pure = technology->Type()->TechnologyInfo->DefaultLevelInfo;
        const auto reached = TechnologyWrapperReadOnly::GetLevelInfo(*technology);
        const auto* known = std::ranges::find(Known, id, &Ability::Id);
        const auto valueOf = [&](const Ref<const Info>& level) {
            if (!level) return 0.0;
            if (id == 1) {
                const auto& sudden = level->SuddenAttackTimeValuesByTroopsTypeId;
                const auto* value = sudden ? sudden.Find(unit.UnitType->Id) : nullptr;
                return value ? (*value)->Coef * 100 : 0;
            }
            const auto& values = (*level).*known->Values;
            return values ? values.GetValueOrDefault(unit.UnitType->Id) * known->Factor : 0;
        };
        if (id != 1 && known == std::end(Known)) throw ArgumentException("abilityTypeId");
        const auto value = TroopsTexts::WithBonus(valueOf(pure), valueOf(reached ? reached : pure), unit.OwnerType);
        states.Add({Localized(Format("forms-unitInfo-futureAbilityParamName-{0}", id)),
                    Format(id == 1 ? "{0}%" : known->Format, value, Localized("forms-unitInfo-speedKmHour")),
                    technology->Level() / static_cast<double>(std::max(technology->MaxLevel(), 1))});
    }
    return states;
}

/// Shows which troops a strategic unit supports, and its largest bonus.
void UnitParametersContext::ShowStrategy(const SceneObjectType& type) {
    const auto* support = type.TroopsInfo->SupportParameters.Get();
    ShowStrategist.Set(support);
    if (!support) return StrategistGroup->Clear();
    StrategistGroup->Set(TroopsWrapperReadOnly::GetStrategySupportTypes(type).Select([&](const auto& troops) {
        return RelatedObjItemContext::Supported{troops,
                                                TroopsWrapperReadOnly::GetStrategySupportBonus(type, troops->Id)};
    }));
    StrategistUnitsCapacity.SetFormat("{0} {1}", support->Capacity,
                                      Localized("forms-unitInfo-strategistBonusMeasures"));
    const auto show = [this](double most, const char* key) {
        StrategistMaxBonus.SetFormat("+{0} {1}", most, Localized(key));
    };
    switch (type.TroopsInfo->KindId) {
        case TroopsKindId::Recon: return show(support->MaxIntelligence(), "forms-unitInfo-strategistBonusReconType");
        case TroopsKindId::Defensive: return show(support->MaxDefence(), "forms-unitInfo-strategistBonusDefenseType");
        default: return show(support->MaxAttack(), "forms-unitInfo-strategistBonusAttackType");
    }
}

}
