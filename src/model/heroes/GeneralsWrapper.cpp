#include "model/heroes/GeneralsWrapper.h"

#include "base/Exception.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(GeneralsWrapper, GeneralsData)

bool GeneralsWrapperReadOnly::HasData() const { return GameData().GeneralsData != nullptr; }

List<Ref<UserGeneralInfo>> GeneralsWrapperReadOnly::GeneralsCollection() const {
    const auto& data = GameData().GeneralsData;
    return data && data->GeneralCollection ? data->GeneralCollection : List<Ref<UserGeneralInfo>>::New();
}

Ref<UserGeneralInfo> GeneralsWrapperReadOnly::Get(int64_t id) const {
    return GeneralsCollection().FirstOrDefault([&](const auto& general) { return general->Id == id; });
}

List<int64_t> GeneralsWrapperReadOnly::ActiveGenerals() const {
    const auto& data = GameData().GeneralsData;
    return data && data->CurrentActiveGenerals ? data->CurrentActiveGenerals : List<int64_t>::New();
}

int32_t GeneralsWrapperReadOnly::CollectionSize() const {
    const auto& data = GameData().GeneralsData;
    return data ? data->CollectionSize : StaticData::Current()->GeneralsData->MinCollectionSize;
}

int32_t GeneralsWrapperReadOnly::CollectionExtendedTimes() const {
    const auto& data = GameData().GeneralsData;
    return data ? data->CollectionExtendedTimes : 0;
}

bool GeneralsWrapperReadOnly::HasCompletedWizard(int32_t prototypeId) const {
    const auto& data = GameData().GeneralsData;
    return data && data->CompletedWizardPrototypes && data->CompletedWizardPrototypes.Contains(prototypeId);
}

std::optional<int64_t> GeneralsWrapperReadOnly::GetLastUsedGeneral(GeneralUsageType usageType) const {
    const auto& data = GameData().GeneralsData;
    const auto* id = data && data->LastUsedGeneralsByUsageType
                         ? data->LastUsedGeneralsByUsageType.Find(static_cast<int32_t>(usageType))
                         : nullptr;
    return id ? std::optional(*id) : std::nullopt;
}

/// Returns what a general does with this target and order. Some generals can only attack bases, for example, and others
/// can only defend towers.
GeneralUsageType GeneralsWrapperReadOnly::GetUsageType(MapObjectTypeId targetType, GeneralTypeId generalType,
                                                       TroopsOrderId order) {
    using enum GeneralTypeId;
    using Usage = GeneralUsageType;
    static constexpr struct {
        GeneralTypeId TypeId;
        bool IsHelp;
        Usage Result;
    } usages[] = {{SectorAttackGeneral1, false, Usage::SectorAttack},
                  {RobberyGeneral, false, Usage::SectorAttack},
                  {SpyAttackDefenceGeneral1, false, Usage::IntelligenceAttack},
                  {DynamicMineAttackGeneral1, false, Usage::DynamicMineAttack},
                  {DynamicMineDefenseGeneral1, false, Usage::DynamicMineDefence},
                  {TowerAttackGeneral1, false, Usage::TowerAttack},
                  {AllianceCityAttackGeneral1, false, Usage::AllianceCityAttack},
                  {SectorDefenseGeneral1, true, Usage::SectorDefence},
                  {SpyAttackDefenceGeneral1, true, Usage::IntelligenceDefence},
                  {DynamicMineDefenseGeneral1, true, Usage::DynamicMineDefence},
                  {TowerDefenseGeneral1, true, Usage::TowerDefence},
                  {AllianceCityDefenseGeneral1, true, Usage::AllianceCityDefence}};
    const bool isHelp = order == TroopsOrderId::Reinforcement;
    const bool isFight = order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery ||
                         order == TroopsOrderId::Occupation || order == TroopsOrderId::Intelligence;
    if (targetType == MapObjectTypeId::GeneralMonster) return Usage::Monster;
    if (targetType == MapObjectTypeId::RaidLocation)
        return isHelp ? Usage::RaidLocationDefence : Usage::RaidLocationAttack;
    if (targetType == MapObjectTypeId::UserOrLocation && (isHelp || isFight))
        for (const auto& usage : usages)
            if (usage.TypeId == generalType && usage.IsHelp == isHelp) return usage.Result;
    throw ArgumentException("Unable to recognize general usage type.");
}

static const auto& GetLevelInfos(const UserVantrelDataGeneral& general) {
    return StaticData::Current()->GeneralsData->GetPowerByLevels(static_cast<int32_t>(general.TypeId), general.Rarity,
                                                                 general.Rank);
}

int32_t GeneralsWrapperReadOnly::GetMaxLevel(const UserVantrelDataGeneral& general) {
    return GetLevelInfos(general).Count(
        [&](const auto& level) { return general.AwakeningLevel > 0 || !level.Value->NeedsAwakening; });
}

int32_t GeneralsWrapperReadOnly::GetSkillLevel(int64_t generalId, GeneralSkillTypeId skillType) const {
    const auto levels = Get(generalId)->SkillLevels;
    return levels ? levels.GetValueOrDefault(static_cast<int32_t>(skillType)) : 0;
}

/// Returns the power of one of the general's skills. It grows with the general's level, by awakening and by improving
/// the skill.
double GeneralsWrapperReadOnly::GetGeneralPower(const UserVantrelDataGeneral& general,
                                                GeneralSkillTypeId skillType) const {
    const auto configuration = StaticData::Current()->GeneralsData;
    const auto skillId = static_cast<int32_t>(skillType);
    const auto typeId = static_cast<int32_t>(general.TypeId);
    const int32_t index = configuration->GetType(typeId)->SkillTypes.IndexOf(skillId);
    if (index < 0) return 0;
    const auto levelInfo = configuration->GetLevel(typeId, general.Rarity, general.Rank, general.Level);
    const double awakeningBonus = configuration->AwakeningBonusByLevel[general.AwakeningLevel];
    const int32_t improvementLevel = general.SkillLevels ? general.SkillLevels.GetValueOrDefault(skillId) : 0;
    return levelInfo->SkillPowers[index] * (awakeningBonus + 100) / 100 *
           (configuration->SkillsSharpeningByLevel[improvementLevel] + 100) / 100;
}

/// Returns the data of the player's generals. Creates it for a new player, who has room for a few generals.
UserGeneralsData& GeneralsWrapper::Data() const {
    auto& data = GameData().GeneralsData;
    if (!data) {
        data = New<UserGeneralsData>();
        data->CollectionSize = StaticData::Current()->GeneralsData->MinCollectionSize;
    }
    if (!data->GeneralCollection) data->GeneralCollection = List<Ref<UserGeneralInfo>>::New();
    if (!data->CurrentActiveGenerals) data->CurrentActiveGenerals = List<int64_t>::New();
    return *data;
}

void GeneralsWrapper::Add(const Ref<UserGeneralInfo>& general) {
    Data().GeneralCollection.Add(general);
    OnChanged.Enqueue();
}

void GeneralsWrapper::Remove(const Ref<UserGeneralInfo>& general) {
    GeneralsCollection().Remove(general);
    OnChanged.Enqueue();
}

void GeneralsWrapper::Activate(const UserGeneralInfo& general) {
    if (!IsActive(general.Id)) Data().CurrentActiveGenerals.Add(general.Id);
    OnChanged.Enqueue();
}

void GeneralsWrapper::Deactivate(const UserGeneralInfo& general) {
    ActiveGenerals().Remove(general.Id);
    OnChanged.Enqueue();
}

void GeneralsWrapper::ExtendCollection(int32_t times) {
    auto& data = Data();
    data.CollectionSize += StaticData::Current()->GeneralsData->SlotsOpeningCount * times;
    data.CollectionExtendedTimes += times;
    OnChanged.Enqueue();
}

/// Adds experience and raises the general's level if there is enough. Returns the reward for reaching the highest
/// level, or null if the general hasn't reached it.
Ref<const Resources> GeneralsWrapper::AddExperience(UserGeneralInfo& general, double experience) {
    const int32_t maxLevel = GetMaxLevel(general);
    if (general.Level >= maxLevel) return nullptr;
    general.Experience += experience;
    while (general.Level < maxLevel) {
        const double requiredExperience = GetLevelInfos(general)[general.Level]->GeneralExperienceNeededForNextLevel;
        if (general.Experience < requiredExperience) return nullptr;
        general.Experience -= requiredExperience;
        ++general.Level;
    }
    // There is no further level, so the remaining experience is lost.
    general.Experience = 0;
    if (!Features()->Generals->GiveTopazesForLevelUp) return nullptr;
    auto reward = StaticData::Current()->GeneralsData->RankInfos[static_cast<int32_t>(general.Rank)]->MaxLevelReward;
    if (reward) Owner().Resources().Add(*reward);
    return reward;
}

void GeneralsWrapper::SetLastUsedGeneral(const UserGeneralInfo& general, const Unit& unit) {
    if (!HasData() || !unit.TroopsPayload) return;
    auto& last = Data().LastUsedGeneralsByUsageType;
    if (!last) last = Dictionary<int32_t, int64_t>::New();
    const auto usage = GetUsageType(unit.TargetTypeId, general.TypeId, unit.TroopsPayload->Order);
    last.Set(static_cast<int32_t>(usage), general.Id);
}

}
