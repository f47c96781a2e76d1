#include "screens/troops/training/UnitParametersContext.h"

#include <algorithm>
#include <cmath>

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(UnitParameterContext, Context, FIELD(Title), FIELD(Value), FIELD(Picture), FIELD(Progress))
VANTREL_TYPE(UnitParametersContext, Context,
    FIELD(Parameters), FIELD(HasUnknownBonuses), FIELD(FutureAbilities), FIELD(StrategistGroup),
    FIELD(ShowStrategist), FIELD(StrategistUnitsCapacity), FIELD(StrategistMaxBonus))

using States = List<UnitParameterContext::State>;

void UnitParameterContext::Set(const State& state) {
    Title.Set(state.Title);
    Value.Set(state.Value);
    Picture.Set(state.Picture);
    Progress.Set(static_cast<float>(state.Progress));
}

static bool IsRobot(const TroopsTypeInfo& info) {
    return info.GroupId == TroopsGroupId::Robots || info.GroupId == TroopsGroupId::FutureRobots;
}

void UnitParametersContext::Set(const UserReadGuard& user, const UnitInfoState& unit,
                                std::optional<int32_t> defencePoints) {
    Parameters->Set(GetParameters(user, unit, defencePoints));
    // The bonuses of other players are unknown, and the texts show "??" for them. Robots have no bonuses, so all their
    // values are known.
    HasUnknownBonuses.Set(unit.OwnerType == TroopsOwnerType::Foreign && !IsRobot(*unit.UnitType->TroopsInfo));
    FutureAbilities->Set(GetFutureAbilities(user, unit));
    ShowStrategy(*unit.UnitType);
}

/// A robot is a building that fights like a type of troops. Returns the defence points of the first level of this
/// building that fights as `robotTypeId`, or null if there is none.
static std::optional<int32_t> DefencePointsOf(int32_t robotTypeId) {
    const auto data = StaticData::Current();
    const auto buildings = data->TroopsTypeIdToBuildingTypeIds().GetValueOrDefault(robotTypeId);
    const auto building = buildings.IsNullOrEmpty() ? nullptr : StaticData::GetObjectType(buildings[0]);
    if (!building) return {};
    const auto level = building->BuildingInfo->LevelInfos.FirstOrDefault(
        [&](const auto& info) { return info->TroopsTypeId == robotTypeId; });
    return level ? level->DefenceBonusPoints : std::nullopt;
}

namespace {

/// The values of the strongest troops. They determine the length of the bars.
namespace Highest {
constexpr double Power = 2000, Defence = 1000, Speed = 300, Capacity = 1800, Upkeep = 12, TrainingSeconds = 13000;
}

/// The number of decimal places of attack, defence and reconnaissance.
constexpr int32_t PowerDigits = 1;

/// Returns the text for the attack, defence or reconnaissance (`kind`) of a troop type. This is usually `text`. But
/// strategic units also raise one of these values for other troops. Their text for this value is a range that ends with
/// the largest bonus, for example "57 to 77".
String WithSupport(const TroopsTypeInfo& info, TroopsKindId kind, double value, double maxBonus, const String& text) {
    const bool growsWithSupport = info.SupportParameters && info.KindId == kind;
    return growsWithSupport ? Localized("forms-unitInfo-strategistParameterValue", std::trunc(value),
                                        std::trunc(value + maxBonus))
                            : text;
}

/// Adds the attack of a troop type. If the troops can't attack, adds their power for reconnaissance instead.
void AddAttackOrRecon(const UserReadGuard& user, const UnitInfoState& unit, States& states) {
    const auto& type = *unit.UnitType;
    const auto& info = *type.TroopsInfo;
    const auto* support = info.SupportParameters.Get();
    const double attack = user.Troops().GetAttackPower(type, unit.AttackParams);
    const bool canAttack = info.KindId != TroopsKindId::Recon && std::trunc(attack) != 0;
    if (canAttack) {
        const auto text = TroopsTexts::GetAttackString(user, type, unit.OwnerType, unit.AttackParams, PowerDigits);
        states.Add(
            {.Title = Localized("forms-unitInfo-attack"),
             .Value = WithSupport(info, TroopsKindId::Attacking, attack, support ? support->MaxAttack() : 0, text),
             .Progress = TroopsTexts::GetProgress(attack, Highest::Power),
             .Picture = "Stats/Attack"});
        return;
    }
    const double recon = user.Troops().GetReconPower(type, unit.ReconParams);
    if (recon <= 0) return;
    const auto text = TroopsTexts::GetReconString(user, type, unit.OwnerType, unit.ReconParams, PowerDigits);
    states.Add({.Title = Localized("forms-unitInfo-recon"),
                .Value = WithSupport(info, TroopsKindId::Recon, recon, support ? support->MaxIntelligence() : 0, text),
                .Progress = TroopsTexts::GetProgress(recon, Highest::Power),
                .Picture = "Stats/Recon"});
}

/// Adds the defence of a troop type against each group of attackers, such as infantry. For troops of the future city,
/// these are the groups of future attackers. `robotPoints` is the defence of a robot against all groups, and null for
/// other troops.
void AddDefences(const UserReadGuard& user, const UnitInfoState& unit, std::optional<int32_t> robotPoints,
                 States& states) {
    using enum TroopsGroupId;
    struct Attackers {
        TroopsGroupId Usual, Future;
        const char* Key;
    };
    const auto& type = *unit.UnitType;
    const auto& info = *type.TroopsInfo;
    const auto* support = info.SupportParameters.Get();
    for (const auto& [usual, future, key] :
         {Attackers{Infantry, FutureInfantry, "forms-unitInfo-defenceFromInfantry"},
          Attackers{Armoured, FutureArmoured, "forms-unitInfo-defenceFromArmoured"},
          Attackers{Artillery, FutureArtillery, "forms-unitInfo-defenceFromArtillery"},
          Attackers{Aerospace, FutureAerospace, "forms-unitInfo-defenceFromAerospace"}}) {
        const auto attackers = info.IsFutureTroop() ? future : usual;
        const double defence =
            robotPoints ? *robotPoints : user.Troops().GetDefenderPower(type, attackers, unit.DefenceParams);
        const auto text = robotPoints ? Format("{0}", *robotPoints)
                                      : TroopsTexts::GetDefenderString(user, type, attackers, unit.OwnerType,
                                                                       unit.DefenceParams, PowerDigits);
        states.Add(
            {.Title = Localized(key),
             .Value = WithSupport(info, TroopsKindId::Defensive, defence, support ? support->MaxDefence() : 0, text),
             .Progress = TroopsTexts::GetProgress(defence, Highest::Defence),
             .Picture = "Stats/Defence"});
    }
}

/// Adds the speed, the capacity for resources and the upkeep of a troop type.
void AddSupply(const UserReadGuard& user, const UnitInfoState& unit, States& states) {
    const auto& type = *unit.UnitType;
    const auto owner = unit.OwnerType;
    const double speed = user.Troops().GetSpeed(type);
    const double upkeep = NEventBase::CalculateTroopsResources(user, *New<Troops>(type.Id, 1))->Money;
    states.Add({.Title = Localized("forms-unitInfo-speed"),
                .Value = TroopsTexts::GetSpeedString(user, type, owner),
                .Progress = TroopsTexts::GetProgress(speed, Highest::Speed),
                .Picture = "Stats/Speed"});
    states.Add({.Title = Localized("forms-unitInfo-capacity"),
                .Value = TroopsTexts::GetCapacityString(user, type, owner),
                .Progress = TroopsTexts::GetProgress(user.Troops().GetResourcesCapacity(type), Highest::Capacity),
                .Picture = "Stats/Load"});
    states.Add({.Title = Localized("forms-unitInfo-consumption"),
                .Value = TroopsTexts::GetConsumptionString(user, type, owner),
                .Progress = TroopsTexts::GetProgress(upkeep, Highest::Upkeep),
                .Picture = "Stats/Upkeep"});
}

}

/// Lists the values of a troop type, such as attack, defence, speed and upkeep, with a bar for each. Robots only defend
/// the base, so only their defence is listed.
States UnitParametersContext::GetParameters(const UserReadGuard& user, const UnitInfoState& unit,
                                            std::optional<int32_t> defencePoints) {
    const auto& type = *unit.UnitType;
    const auto& info = *type.TroopsInfo;
    const bool isMissile = info.GroupId == TroopsGroupId::Missile;
    auto states = States::New();
    if (IsRobot(info)) {
        AddDefences(user, unit, defencePoints ? defencePoints : DefencePointsOf(type.Id), states);
        return states;
    }
    AddAttackOrRecon(user, unit, states);
    if (!isMissile) AddDefences(user, unit, std::nullopt, states);
    AddSupply(user, unit, states);

    // The player can train only regular troops, but no missiles, strategic units, gold troops or mutants. So show the
    // training time only for the player's own regular troops.
    const bool canBeTrained = unit.Source == UnitSource::Default && unit.OwnerType == TroopsOwnerType::Own &&
                              !isMissile && !info.SupportParameters && TroopsTypeIdExtensions::IsRegular(type.Id);
    if (canBeTrained) {
        const double seconds = TroopsTexts::GetTrainingTime(type).TotalSeconds();
        states.Add({.Title = Localized("forms-unitInfo-trainingTime"),
                    .Value = TroopsTexts::GetTrainingTimeString(user, type, unit.OwnerType),
                    .Progress = TroopsTexts::GetProgress(seconds, Highest::TrainingSeconds),
                    .Picture = "Rewards/Time"});
    }
    if (info.IsFutureTroop()) AddHospital(user, type.Id, states);
    return states;
}

/// Adds the percentage of lost troops that go to the hospital, and the price for getting one of them back. Technologies
/// improve both, and events can reduce the price.
void UnitParametersContext::AddHospital(const UserReadGuard& user, int32_t typeId, States& states) {
    const auto data = StaticData::Current();
    const double base = Features()->FutureCity->FutureLossesResurrectionPercents;
    double bonus = 0;
    if (const auto technologies = data->FutureResurrectionCapacityTechnologiesByTroopId().GetValueOrDefault(typeId))
        for (const int32_t id : technologies) {
            const auto technology = user.Technologies().Find(id);
            const auto level = technology ? TechnologyWrapper::GetLevelInfo(*technology) : nullptr;
            if (level && level->ResurrectionCapacityBonusByTroopsTypeId)
                bonus += level->ResurrectionCapacityBonusByTroopsTypeId.GetValueOrDefault(typeId) * 100;
        }
    states.Add({Localized("forms-unitInfo-goesToHospital"),
                TroopsTexts::WithBonus(base, base + bonus, TroopsOwnerType::Own) + "%", 0, "Rewards/ReviveTime"});
    const auto price = user.Shop().GetPureResurrectionPrice(typeId);
    if (!price || price->GoldMoney == 0) return;
    // The discount of the technologies is a fraction, and the discount of events is a percentage.
    const double discounted = price->GoldMoney * (1 - user.FutureCity().GetResurrectionPriceDiscount(typeId)) *
                              (1 - user.GlobalEvents().StaticDiscounts->FutureResurrection() / 100);
    states.Add({Localized("forms-unitInfo-resurrectionPrice"),
                TroopsTexts::WithBonus(price->GoldMoney, discounted, TroopsOwnerType::Own), 0, "Rewards/GoldMoney"});
}

namespace {

/// The values of a special ability depend on the level of a technology. Names the field of `TechnologyLevelInfo` that
/// contains them, and says how to show them.
struct AbilityValues {
    SpecialAbilityTypeId Id;
    Dictionary<int32_t, double> TechnologyLevelInfo::*Member;  // null for a surprise attack, see `GetValue`
    const char* Format;
    double Factor;  // the shown value is the stored value times this factor
};

constexpr const char* PercentFormat = "{0}%";

using Level = TechnologyLevelInfo;
using enum SpecialAbilityTypeId;
constexpr AbilityValues AllAbilityValues[] = {
    {InfantryOffSuddenAttack, nullptr, PercentFormat, 100},
    {InfantryDefDefensiveBuildingsBonus, &Level::DefenceBuildingsBonusByTroopsTypeId, PercentFormat, 100},
    {ArmoredOffUnitSpeedDeterminedByTroops, &Level::UnitSpeedDeterminedByTroopsTypeId, "{0} {1}", 1},
    {ArmoredDefInvulnerabilityAgainstMissiles, &Level::InvulnerabilityAgainstMissilesByTroopsTypeId, PercentFormat,
     100},
    {ArtilleryOffBunkerResourcesRobbery, &Level::BunkerResourcesRobberyPercentByTroopsTypeId, "{0}", 1},
    {ArtilleryDefInvisibilityForRecon, &Level::InvisibilityForReconPercentByTroopsTypeId, PercentFormat, 100},
    {AirOffEnemyDefenceBuildingsWeakening, &Level::EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId, PercentFormat,
     100},
    {AirDefFreeResurrection, &Level::FreeResurrectionPercentByTroopsTypeId, PercentFormat, 100},
};

/// Returns how strong a special ability of this troop type is if its technology has this level. Returns 0 if `level` is
/// null or gives the troops no such ability.
double GetValue(const AbilityValues& ability, const Ref<const Level>& level, int32_t troopsTypeId) {
    if (!level) return 0;
    // Only the surprise attack has several values at each level. `Factor` is the one to show.
    if (ability.Id == InfantryOffSuddenAttack) {
        const auto& attacks = level->SuddenAttackTimeValuesByTroopsTypeId;
        const auto* attack = attacks ? attacks.Find(troopsTypeId) : nullptr;
        return attack ? (*attack)->Factor * ability.Factor : 0;
    }
    const auto& values = (*level).*ability.Member;
    return values ? values.GetValueOrDefault(troopsTypeId) * ability.Factor : 0;
}

/// Returns the row for a special ability of future troops. A technology improves the ability. The value shows the bonus
/// of the player's research, for example "12 (10 + 2)", and the bar shows the level of the technology. Throws an
/// exception if the client doesn't know the ability.
UnitParameterContext::State DescribeAbility(int32_t id, const SceneObject& technology, const UnitInfoState& unit) {
    const auto* ability = std::ranges::find(AllAbilityValues, SpecialAbilityTypeId{id}, &AbilityValues::Id);
    if (ability == std::end(AllAbilityValues)) throw ArgumentException("abilityTypeId");
    const auto defaultLevel = technology.Type()->TechnologyInfo->DefaultLevelInfo;
    const auto currentLevel = TechnologyWrapper::GetLevelInfo(technology);
    const double base = GetValue(*ability, defaultLevel, unit.UnitType->Id);
    const double current = currentLevel ? GetValue(*ability, currentLevel, unit.UnitType->Id) : base;
    return {.Title = Localized(Format("forms-unitInfo-futureAbilityParamName-{0}", id)),
            .Value = Format(ability->Format, TroopsTexts::WithBonus(base, current, unit.OwnerType),
                            Localized("forms-unitInfo-speedKmHour")),
            .Progress = technology.Level() / static_cast<double>(std::max(technology.MaxLevel(), 1))};
}

}

/// Lists the special abilities of a troop type. Only troops of the future city have any. Each ability belongs to a
/// technology. If the player hasn't researched it yet, the ability has its default value.
States UnitParametersContext::GetFutureAbilities(const UserReadGuard& user, const UnitInfoState& unit) {
    auto states = States::New();
    const auto data = StaticData::Current();
    const auto& all = data->FutureUnitsAbilities();
    const auto abilities = all ? all.GetValueOrDefault(unit.UnitType->Id) : nullptr;
    if (!abilities) return states;
    for (const int32_t id : abilities) {
        const auto technologies = data->FutureAbilitiesToTechnologies().GetValueOrDefault(id);
        if (!technologies || technologies.Count() == 0) continue;
        const auto technology = user.Technologies()[technologies.FirstOrDefault()];
        if (technology) states.Add(DescribeAbility(id, *technology, unit));
    }
    return states;
}

/// A strategic unit makes a limited number of other troops stronger. Shows the types of these troops, their number, and
/// the largest bonus.
void UnitParametersContext::ShowStrategy(const SceneObjectType& type) {
    const auto* support = type.TroopsInfo->SupportParameters.Get();
    ShowStrategist.Set(support);
    if (!support) return StrategistGroup->Clear();
    StrategistGroup->Set(TroopsWrapper::GetStrategySupportTypes(type).Select([&](const auto& troops) {
        return RelatedObjItemContext::Supported{troops, TroopsWrapper::GetStrategySupportBonus(type, troops->Id)};
    }));
    StrategistUnitsCapacity.SetLocalizedValue("forms-unitInfo-strategistBonusMeasures", support->Capacity);
    const auto show = [this](double maxBonus, const char* key) {
        StrategistMaxBonus.SetFormat("+{0} {1}", maxBonus, Localized(key));
    };
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Recon: return show(support->MaxIntelligence(), "forms-unitInfo-strategistBonusReconType");
    case TroopsKindId::Defensive: return show(support->MaxDefence(), "forms-unitInfo-strategistBonusDefenseType");
    default: return show(support->MaxAttack(), "forms-unitInfo-strategistBonusAttackType");
    }
}

}
