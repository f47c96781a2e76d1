#include <algorithm>

#include "base/Number.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/InventoryItemTier.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/UserCharacterData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

using Percents = Dictionary<int32_t, double>;

/// Returns the current level of each building. While a building is being upgraded, it still has its old level.
static List<Ref<const BuildingLevelInfo>> BuildingLevels(const UserReadGuard& user) {
    auto levels = List<Ref<const BuildingLevelInfo>>::New();
    for (const auto& building : user.Sector().Buildings())
        if (const auto type = building->Type(); type && type->IsBuilding())
            if (auto level = type->BuildingInfo->GetLevelInfo(building->Level())) levels.Add(std::move(level));
    return levels;
}

/// Returns the sum of an optional field over the given levels of buildings or technologies.
template <class Level>
static int32_t Sum(const List<Ref<const Level>>& levels, std::optional<int32_t> Level::* field) {
    return levels.Sum([&](const auto& level) { return ((*level).*field).value_or(0); });
}

/// Adds the values to the sums with the same keys. Does nothing if `values` is null.
template <class V, class W>
static void AddTo(Dictionary<int32_t, V>& sums, const Dictionary<int32_t, W>& values) {
    if (values)
        for (const auto& value : values) sums.GetOrAdd(value.Key) += value.Value;
}

/// Adds up a dictionary field of all levels. The result contains one sum for each key.
template <class V, class Level, class W>
static Dictionary<int32_t, V> SumByKey(const List<Ref<const Level>>& levels, Dictionary<int32_t, W> Level::* field) {
    auto sums = Dictionary<int32_t, V>::New();
    for (const auto& level : levels) AddTo(sums, (*level).*field);
    return sums;
}

template <class V>
static Dictionary<int32_t, V> NullIfEmpty(const Dictionary<int32_t, V>& sums) {
    return sums.IsNullOrEmpty() ? nullptr : sums;
}

static double GetOrZero(const Percents& percents, int32_t key) {
    return percents ? percents.GetValueOrDefault(key) : 0;
}

/// Returns by how many percent the dragon makes construction or research faster, or 0 if the player has no dragon.
/// `typeId` is the effect that makes this kind of work faster.
static double DragonPower(const UserReadGuard& user, EffectTypeId typeId) {
    return Features()->Dragon->Enabled && user.RawGameData()->DragonData ? user.Effect().GetPowerEffect(typeId) : 0;
}

/// Adds the bonuses from the dragon's abilities. Each ability makes the training of certain types of troops faster.
static void AddDragonTrainingBonuses(const UserReadGuard& user, Percents& bonusByType) {
    const auto configuration = StaticData::Current();
    if (!Features()->Dragon->Enabled || !user.RawGameData()->DragonData || !configuration->DragonAbilitiesData) return;
    const auto& typesByEffect = configuration->DragonAbilitiesData->AffectedTroopsTypesByEffect;
    if (!typesByEffect) return;
    for (const auto effect : EffectWrapper::TroopsTrainingBoostEffects()) {
        const auto affectedTypes = typesByEffect.GetValueOrDefault(static_cast<int32_t>(effect));
        if (!affectedTypes) continue;
        const double power = user.Effect().GetPowerEffect(effect);
        for (const int32_t typeId : affectedTypes) bonusByType.GetOrAdd(typeId) += power;
    }
}

/// Returns by how many percent the player's bonuses make the training faster, for each type of troops. The bonuses come
/// from effects, barracks, skills, technologies, the dragon and the player's character.
static Percents GetTroopsAcc(const UserReadGuard& user, const List<Ref<const TechnologyLevelInfo>>& technologies) {
    const auto configuration = StaticData::Current();
    const auto& data = *user.RawGameData();
    auto bonusByType = Percents::New();
    const double bonusForAll = user.Effect().GetPowerEffect(EffectTypeId::AllTroopsTrainingSpeed);
    for (const auto& type : configuration->SceneObjectTypes)
        if (type->IsTroop()) bonusByType.Set(type->Id, bonusForAll);
    // Barracks don't accelerate the training while they are being upgraded.
    for (const auto& building : user.Sector().Buildings()) {
        const auto type = building->Type();
        if (!type || !type->IsBuilding() || building->InProgress()) continue;
        if (const auto levelInfo = type->BuildingInfo->GetLevelInfo(building->Level()))
            AddTo(bonusByType, levelInfo->TroopsAcceleration);
    }
    AddTo(bonusByType, user.Experience().GetTroopsTrainingBonus());
    for (const auto& levelInfo : technologies) AddTo(bonusByType, levelInfo->TroopsConstructionSpeedBonus);
    AddDragonTrainingBonuses(user, bonusByType);
    if (data.CharacterData && configuration->CharacterData)
        if (const auto character = configuration->CharacterData->Get(data.CharacterData->TypeId))
            AddTo(bonusByType, character->TroopsConstructionSpeedBonus);
    return bonusByType;
}

/// Returns by how many percent the player's bonuses make the dismantling of inventory items faster, for each tier
/// of items. An effect applies to all tiers, and a technology's bonus to a certain tier.
static Percents GetDismantlingAcceleration(const UserReadGuard& user,
                                           const List<Ref<const TechnologyLevelInfo>>& technologies) {
    auto bonusByTier = Percents::New();
    const double power = user.Effect().GetPowerEffect(EffectTypeId::ItemsPowderingAcceleration);
    if (power > 0)
        for (const auto tier : {InventoryItemTier::AllTiers, InventoryItemTier::Tier1, InventoryItemTier::Tier2,
                                InventoryItemTier::Tier3, InventoryItemTier::Tier4})
            bonusByTier.Set(static_cast<int32_t>(tier), power);
    for (const auto& levelInfo : technologies) AddTo(bonusByTier, levelInfo->InventoryDismantlingSpeedBonus);
    return bonusByTier;
}

/// Returns how many percent of newly trained troops go to the bunker instead of the base, for each group of troops.
static Percents GetTroopsMoveToBunker(const List<Ref<const BuildingLevelInfo>>& buildings) {
    auto percentByGroup = Percents::New();
    // The result has an entry for each group of troops, even if no building sends this group to the bunker.
    for (const auto& type : StaticData::Current()->SceneObjectTypes)
        if (type->IsTroop()) percentByGroup.Set(static_cast<int32_t>(type->TroopsInfo->GroupId), 0);
    for (const auto& level : buildings) AddTo(percentByGroup, level->TroopsMovedToBunkerAfterFinished);
    // Several buildings can move troops of the same group. The sum of their percentages can be higher than 100, so
    // limit it.
    for (auto& percent : percentByGroup) percent.Value = std::min(percent.Value, 100.0);
    return percentByGroup;
}

DateTime ConstructionData::GetCorrectedFinishTime(DateTime finish, double oldPercent, double newPercent,
                                                  DateTime time) {
    const double factor = (newPercent + 100) / (oldPercent + 100);
    return Normalizer::NormalizeTime(time +
                                     TimeSpan(ToInt64(static_cast<double>((finish - time).Ticks()) * (1 / factor))));
}

/// Changes the finish time of this work, because its speed changes at `time`. The percentages say how much faster the
/// work is than without bonuses.
static void CorrectFinishTime(const Ref<ConstructionObjInfo>& work, double oldPercent, double newPercent,
                              DateTime time) {
    if (!work || !work->ConstructionFinishTime) return;
    work->ConstructionFinishTime =
        ConstructionData::GetCorrectedFinishTime(*work->ConstructionFinishTime, oldPercent, newPercent, time);
}

/// Changes the finish times of all inventory items that are being dismantled, because the speed changes at `time`.
static void CorrectDismantlingTimes(const UserEditGuard& user, const Percents& oldPercents, const Percents& newPercents,
                                    DateTime time) {
    for (const auto& item : user.Inventory().Items()) {
        const auto type = item->Type();
        const auto& work = item->ConstructionInfo;
        const bool isDismantled = work && work->ConstructionStartTime && work->IsDestruction;
        if (!isDismantled || !type || !type->InventoryItemInfo || !type->InventoryItemInfo->RequiredTier) continue;
        const auto tier = static_cast<int32_t>(*type->InventoryItemInfo->RequiredTier);
        CorrectFinishTime(work, GetOrZero(oldPercents, tier), GetOrZero(newPercents, tier), time);
    }
}

int32_t ConstructionData::GetCaravanSpeedPercent(const UserReadGuard& user) {
    return Sum(BuildingLevels(user), &BuildingLevelInfo::CaravanSpeed) +
           Sum(user.Technologies().GetLevelInfos(), &TechnologyLevelInfo::CaravanSpeed) +
           ToInt32(user.Effect().GetPowerEffect(EffectTypeId::CaravanSpeedBonus));
}

Dictionary<int32_t, double> ConstructionData::GetTroopsConsumptionBonuses(const UserReadGuard& user) {
    return SumByKey<double>(user.Technologies().GetLevelInfos(), &TechnologyLevelInfo::TroopsCreditsConsumptionBonus);
}

void ConstructionData::UpdateAcceleration(UserEditGuard& user, DateTime fromTime) {
    const auto configuration = StaticData::Current();
    const auto buildings = BuildingLevels(user);
    const auto technologies = user.Technologies().GetLevelInfos();

    const double buildingAcc = Sum(buildings, &BuildingLevelInfo::BuildingAcceleration) +
                               DragonPower(user, EffectTypeId::ConstructionAcceleration) +
                               user.Wisdom().GetBonus(WisdomSkillBonusType::ConstructionAcceleration);
    const double researchAcc = Sum(buildings, &BuildingLevelInfo::ResearchAcceleration) +
                               user.Experience().GetTechnologyResearchSpeedBonus() +
                               DragonPower(user, EffectTypeId::ResearchAcceleration) +
                               user.Wisdom().GetBonus(WisdomSkillBonusType::ResearchAcceleration);
    const auto troopsAcc = GetTroopsAcc(user, technologies);
    const auto dismantlingAcceleration = GetDismantlingAcceleration(user, technologies);

    // Adjust the finish times of the work in progress. By the game's rules, walls, gates, towers and robots that are
    // already being built keep their finish times. Members such as `BuildingAcceleration` still contain the old bonuses
    // here. They are replaced below.
    if (buildingAcc != BuildingAcceleration)
        for (const auto& building : user.Sector().Buildings())
            if (building->BuildingInProgress(/*ignoreDefensiveDecor=*/true))
                CorrectFinishTime(building->ConstructionInfo, BuildingAcceleration, buildingAcc, fromTime);
    if (researchAcc != ResearchAcceleration)
        for (const auto& technology : user.Technologies().Get())
            if (technology->ConstructionInfo && technology->ConstructionInfo->ConstructionStartTime)
                CorrectFinishTime(technology->ConstructionInfo, ResearchAcceleration, researchAcc, fromTime);
    for (const auto& order : user.Troops().Factory().GetOrdersInProgress())
        if (troopsAcc.ContainsKey(order->TypeId))
            CorrectFinishTime(order->ConstructionInfo, GetOrZero(TroopsAcceleration, order->TypeId),
                              troopsAcc[order->TypeId], fromTime);
    if (Features()->Inventory->Enabled && InventoryDismantlingAcceleration)
        CorrectDismantlingTimes(user, InventoryDismantlingAcceleration, dismantlingAcceleration, fromTime);

    BuildingAcceleration = buildingAcc;
    ResearchAcceleration = researchAcc;
    TroopsAcceleration = troopsAcc;
    InventoryDismantlingAcceleration = dismantlingAcceleration;

    TroopsQueueHoursLimit = NullIfEmpty(SumByKey<double>(buildings, &BuildingLevelInfo::TroopsQueueHoursLimit));
    TroopsQueueCountLimit = NullIfEmpty(SumByKey<int64_t>(buildings, &BuildingLevelInfo::TroopsQueueCountLimit));
    TroopsMoveToBunkerPercentage = GetTroopsMoveToBunker(buildings);
    TroopsPriceIncrease = NullIfEmpty(SumByKey<double>(technologies, &TechnologyLevelInfo::TroopsPriceIncrease));
    NumberOfAllies = Sum(buildings, &BuildingLevelInfo::NumberOfAllies);
    CaravanQuantity =
        Sum(buildings, &BuildingLevelInfo::CaravanQuantity) + Sum(technologies, &TechnologyLevelInfo::CaravanQuantity);
    CaravanCapacityPercent = Sum(buildings, &BuildingLevelInfo::CaravanCapacityPercent) +
                             CaravanCapacityPercentBoost.value_or(0) + user.Vip().GetCaravanCapacityBonus();
    // Technologies increase the capacity by an absolute number, although the field is called percent.
    CaravanCapacity =
        RoundUp((configuration->CaravanCapacity + Sum(technologies, &TechnologyLevelInfo::CaravanCapacityPercent)) *
                ((CaravanCapacityPercent + 100) / 100.0));
    CaravanSpeed = configuration->CaravanSpeed;
    if (!Features()->Unit->NewCaravanSpeedCalcEnabled) {
        CaravanSpeedPercent = GetCaravanSpeedPercent(user);
        CaravanSpeed *= (CaravanSpeedPercent + 100) / 100.0;
    }
    ConsumptionBonusPercent = buildings.Sum(&BuildingLevelInfo::ConsumptionBonusPercent);
    ConsumptionBonusPercents = NullIfEmpty(SumByKey<double>(buildings, &BuildingLevelInfo::ConsumptionBonusPercents));
    BonusResources = New<Resources>();
    for (const auto& level : technologies)
        if (level->ResourceProductionBonusPerHour) BonusResources->Add(*level->ResourceProductionBonusPerHour);
    DailyQuestsBonusFactor = 1 + technologies.Sum(&TechnologyLevelInfo::DailyQuestsResourceBonuses);
    DailyQuestsGemDropRateBonus = technologies.Sum(&TechnologyLevelInfo::DailyQuestsGemDropRate);
    TroopsConsumptionBonuses = GetTroopsConsumptionBonuses(user);
}

double ConstructionData::GetTroopsMoveToBunkerPercentage(int32_t groupId) const {
    return GetOrZero(TroopsMoveToBunkerPercentage, groupId);
}
double ConstructionData::GetPriceIncreasedPercent(int32_t troopsTypeId) const {
    return GetOrZero(TroopsPriceIncrease, troopsTypeId);
}

}
