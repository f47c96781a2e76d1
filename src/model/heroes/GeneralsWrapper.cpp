#include "model/heroes/GeneralsWrapper.h"

#include "base/Exception.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralUsageType.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(GeneralsWrapper, GeneralsData)

bool GeneralsWrapper::HasData() const { return GameData().GeneralsData != nullptr; }

List<Ref<UserGeneralInfo>> GeneralsWrapper::GeneralsCollection() const {
    const auto& data = GameData().GeneralsData;
    return data && data->GeneralCollection ? data->GeneralCollection : List<Ref<UserGeneralInfo>>::New();
}

Ref<UserGeneralInfo> GeneralsWrapper::Get(int64_t id) const {
    return GeneralsCollection().FirstOrDefault([&](const auto& general) { return general->Id == id; });
}

List<int64_t> GeneralsWrapper::ActiveGenerals() const {
    const auto& data = GameData().GeneralsData;
    return data && data->CurrentActiveGenerals ? data->CurrentActiveGenerals : List<int64_t>::New();
}

int32_t GeneralsWrapper::CollectionSize() const {
    const auto& data = GameData().GeneralsData;
    return data ? data->CollectionSize : StaticData::Current()->GeneralsData->MinCollectionSize;
}

int32_t GeneralsWrapper::CollectionExtendedTimes() const {
    const auto& data = GameData().GeneralsData;
    return data ? data->CollectionExtendedTimes : 0;
}

bool GeneralsWrapper::HasCompletedWizard(int32_t prototypeId) const {
    const auto& data = GameData().GeneralsData;
    return data && data->CompletedWizardPrototypes && data->CompletedWizardPrototypes.Contains(prototypeId);
}

std::optional<int64_t> GeneralsWrapper::GetLastUsedGeneral(GeneralUsageType usageType) const {
    const auto& data = GameData().GeneralsData;
    const auto* id = data && data->LastUsedGeneralsByUsageType
                         ? data->LastUsedGeneralsByUsageType.Find(static_cast<int32_t>(usageType))
                         : nullptr;
    return id ? std::optional(*id) : std::nullopt;
}

[[noreturn]] static void ThrowUnknownUsage() { throw ArgumentException("Unable to recognize general usage type."); }

/// Returns the kind of task of a general who is sent to attack, rob, occupy or spy on a target. Each type of general is
/// made for one kind of target, so the type decides. Throws if generals of this type can't be sent to do any of this.
static GeneralUsageType GetFightUsage(GeneralTypeId generalType) {
    using enum GeneralTypeId;
    switch (generalType) {
    case SectorAttackGeneral1:
    case RobberyGeneral: return GeneralUsageType::SectorAttack;  // robberies have no usage type of their own
    case SpyAttackDefenceGeneral1: return GeneralUsageType::IntelligenceAttack;
    case DynamicMineAttackGeneral1: return GeneralUsageType::DynamicMineAttack;
    // This type of general travels with troops that occupy a mine, and then defends the mine.
    case DynamicMineDefenceGeneral1: return GeneralUsageType::DynamicMineDefence;
    case TowerAttackGeneral1: return GeneralUsageType::TowerAttack;
    case AllianceCityAttackGeneral1: return GeneralUsageType::AllianceCityAttack;
    default: ThrowUnknownUsage();
    }
}

/// Returns the kind of task of a general who travels to help defenders. Throws if generals of this type can't do this.
static GeneralUsageType GetReinforcementUsage(GeneralTypeId generalType) {
    using enum GeneralTypeId;
    switch (generalType) {
    case SectorDefenceGeneral1: return GeneralUsageType::SectorDefence;
    case SpyAttackDefenceGeneral1: return GeneralUsageType::IntelligenceDefence;
    case DynamicMineDefenceGeneral1: return GeneralUsageType::DynamicMineDefence;
    case TowerDefenceGeneral1: return GeneralUsageType::TowerDefence;
    case AllianceCityDefenceGeneral1: return GeneralUsageType::AllianceCityDefence;
    default: ThrowUnknownUsage();
    }
}

/// The game remembers the last general for each kind of task, to suggest this general again. Any general can go to a
/// monster or to a raid location. For other targets, the type of the general decides, because each type is made for one
/// kind of target.
GeneralUsageType GeneralsWrapper::GetUsageType(MapObjectTypeId targetType, GeneralTypeId generalType,
                                               TroopsOrderId order) {
    const bool isReinforcement = order == TroopsOrderId::Reinforcement;
    switch (targetType) {
    case MapObjectTypeId::GeneralMonster: return GeneralUsageType::Monster;
    case MapObjectTypeId::RaidLocation:
        return isReinforcement ? GeneralUsageType::RaidLocationDefence : GeneralUsageType::RaidLocationAttack;
    case MapObjectTypeId::UserOrLocation: break;
    default: ThrowUnknownUsage();
    }
    if (isReinforcement) return GetReinforcementUsage(generalType);
    const bool isFight = order == TroopsOrderId::Attack || order == TroopsOrderId::Robbery ||
                         order == TroopsOrderId::Occupation || order == TroopsOrderId::Intelligence;
    if (!isFight) ThrowUnknownUsage();
    return GetFightUsage(generalType);
}

static const auto& GetLevelInfos(const UserVantrelDataGeneral& general) {
    return StaticData::Current()->GeneralsData->GetPowerByLevels(static_cast<int32_t>(general.TypeId), general.Rarity,
                                                                 general.Rank);
}

/// Returns the highest level that the general can reach. The last levels are only for awakened generals.
int32_t GeneralsWrapper::GetMaxLevel(const UserVantrelDataGeneral& general) {
    return GetLevelInfos(general).Count(
        [&](const auto& level) { return general.AwakeningLevel > 0 || !level.Value->NeedsAwakening; });
}

int32_t GeneralsWrapper::GetSkillLevel(int64_t generalId, GeneralSkillTypeId skillType) const {
    const auto levels = Get(generalId)->SkillLevels;
    return levels ? levels.GetValueOrDefault(static_cast<int32_t>(skillType)) : 0;
}

/// The power is higher if the general has a higher level or is awakened, or if the skill is improved.
double GeneralsWrapper::GetGeneralPower(const UserVantrelDataGeneral& general, GeneralSkillTypeId skillType) const {
    const auto configuration = StaticData::Current()->GeneralsData;
    const auto skillId = static_cast<int32_t>(skillType);
    const auto typeId = static_cast<int32_t>(general.TypeId);
    // `SkillPowers` has the same order as `SkillTypes`, so this index is valid for both lists.
    const int32_t index = configuration->GetType(typeId)->SkillTypes.IndexOf(skillId);
    if (index < 0) return 0;
    const auto levelInfo = configuration->GetLevel(typeId, general.Rarity, general.Rank, general.Level);
    const double awakeningBonus = configuration->AwakeningBonusByLevel[general.AwakeningLevel];
    const int32_t improvementLevel = general.SkillLevels ? general.SkillLevels.GetValueOrDefault(skillId) : 0;
    const double improvementBonus = configuration->SkillsSharpeningByLevel[improvementLevel];
    return levelInfo->SkillPowers[index] * (awakeningBonus + 100) / 100 * (improvementBonus + 100) / 100;
}

/// Returns the data of the player's generals. If the data or one of its lists is missing, creates it. A new player has
/// room for a few generals.
UserGeneralsData& GeneralsWrapper::Data() {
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
    // The general has reached the highest level, so the remaining experience is lost.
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
