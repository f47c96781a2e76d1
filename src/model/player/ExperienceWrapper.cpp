#include "model/player/ExperienceWrapper.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceTacticsStaticData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticDefensiveInformation.h"
#include "model/config/StaticUserLevelData.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/map/UserNoteManager.h"
#include "model/market/VipWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserPrize.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"

namespace vantrel {

VANTREL_USER_PART(ExperienceWrapper)

static constinit Logger Log("ExperienceWrapper");

static Ref<const StaticUserLevelData> Levels() { return StaticData::Current()->UserLevelData; }

int32_t ExperienceWrapper::Level() const { return GameData().Account->Level; }
int64_t ExperienceWrapper::Experience() const { return GameData().Account->Experience; }

int64_t ExperienceWrapper::GetNeededExperience() const {
    const auto points = Levels()->PointsForLevel;
    return Level() < points.Count() ? points[Level()] - Experience() : 0;
}

/// Returns true if a building is part of the base's defences, such as walls, gates, towers, and robots that stand in a
/// wall. A building without a `DefensiveKind` counts as a wall. Functional buildings, such as banks, have no
/// `DefensiveKind` either, so the caller must handle them first.
static bool IsDefensive(const BuildingTypeInfo& info) {
    switch (info.DefensiveKind.value_or(DefensiveKind::Wall)) {
    case DefensiveKind::Wall:
    case DefensiveKind::Gate:
    case DefensiveKind::Tower:
    case DefensiveKind::Road:
    case DefensiveKind::DefenceObjects: return true;
    case DefensiveKind::Robot: return info.SlotKind == SlotKindId::Wall;
    default: return false;
    }
}

/// Technologies and functional buildings, such as banks, give a fixed number of points. Defensive buildings, such as
/// walls, give more points if they cost more gold. At high levels, they give a fixed number instead. Decorations give
/// more points if they are larger.
int32_t ExperienceWrapper::GetPoints(const Ref<SceneObject>& sceneObject, bool forNextLevel) const {
    if (!sceneObject) throw ArgumentNullException("sceneObject");
    const auto type = sceneObject->Type();
    const int32_t level = sceneObject->Level() + (forNextLevel ? 1 : 0);
    if (forNextLevel && level > sceneObject->MaxLevel()) return 0;
    const auto pointsConfiguration = Levels();
    if (sceneObject->IsTechnology()) {
        if (level >= 2) return pointsConfiguration->TechnologyUpgradePoints;
        return TechnologyWrapper::TechnologyRequiresDrawings(*type)
                   ? pointsConfiguration->TechnologyWithDrawingsLearnedPoints
                   : pointsConfiguration->TechnologyLearnedPoints;
    }
    if (!sceneObject->IsBuilding())
        throw InvalidOperationException("Method could add points for buildings or technologies only");

    const auto& buildingInfo = *type->BuildingInfo;
    if (buildingInfo.NotApplyBonusForBuilding) return 0;
    if (buildingInfo.IsFunctional())
        return level > 1 ? pointsConfiguration->BuildingFunctionalUpgradePoints
                         : pointsConfiguration->BuildingFunctionalPoints;
    const auto price = Owner().Shop().GetPrice(*type, level, /*withDiscount=*/false);
    const double gold = price ? price->GoldMoney : 0;
    if (IsDefensive(buildingInfo)) {
        constexpr double GoldPerPoint = 5;
        return IsHighLevelDefensiveObject(*sceneObject)
                   ? StaticData::Current()->StaticDefensiveInfo->HighLevelDefensiveObjectXP
                   : ToInt32(gold / GoldPerPoint);
    }
    // All other kinds of buildings are handled above, so this is a decoration. It gives one point for each cell that it
    // covers, but only if it costs gold.
    const auto& graphics = type->GraphicsInfo;
    const bool hasSize = graphics && graphics->SizeX && graphics->SizeY;
    return gold > 0 && hasSize ? *graphics->SizeX * *graphics->SizeY : 0;
}

bool ExperienceWrapper::IsHighLevelDefensiveObject(const SceneObject& so) {
    const auto info = StaticData::Current()->StaticDefensiveInfo;
    if (!info || !info->DefensiveObjectIdToTypeAndLevel) return false;
    const auto object = info->DefensiveObjectIdToTypeAndLevel.GetValueOrDefault(so.TypeId);
    return object && object->Level >= info->DefensiveObjectHighLevel;
}

/// The protection lasts some days. It ends earlier if the player reaches a certain level.
bool ExperienceWrapper::IsUserUnderNoviceProtection() const {
    if (!Features()->Unit->NoviceProtectionEnabled) return false;
    const auto configuration = StaticData::Current();
    const TimeSpan timeSinceRegistration = GameData().NormalizationTime - Owner().Stats().RegistrationTime();
    if (timeSinceRegistration.TotalDays() > configuration->NoviceUserDays) return false;
    if (Level() > configuration->NoviceUserLevel) return false;
    const auto& effects = Owner().Effect();
    const bool hasShield = effects.IsActiveEffectForCurrentUser(EffectTypeId::UserFullProtection) ||
                           effects.IsActiveEffectForCurrentUser(EffectTypeId::UserProtectionIntelligence);
    return !hasShield;
}

/// Returns the values of a skill at its current level, or null if the player hasn't learned the skill.
static Ref<const SkillLevelInfo> GetSkillLevelInfo(const Skill& skill) {
    const auto type = skill.SkillType();
    return type ? type->GetLevelInfo(skill.Level()) : nullptr;
}

double ExperienceWrapper::GetBonus(SkillEffectTypeId skillEffectTypeId) const {
    const auto& data = GameData().SkillData;
    if (!data || !data->Skills) return 0;
    return data->Skills.Sum([&](const auto& skill) {
        const auto level = GetSkillLevelInfo(*skill);
        return level && skill->SkillType()->EffectTypeId == skillEffectTypeId ? level->EffectValue : 0;
    });
}

Dictionary<int32_t, double> ExperienceWrapper::GetTroopsTrainingBonus() const {
    const auto& data = GameData().SkillData;
    if (!data || !data->Skills) return nullptr;
    auto bonuses = Dictionary<int32_t, double>::New();
    for (const auto& skill : data->Skills) {
        const auto levelInfo = GetSkillLevelInfo(*skill);
        if (!levelInfo || skill->SkillType()->EffectTypeId != SkillEffectTypeId::TroopsTrainingSpeed) continue;
        if (const auto& affectedTypes = skill->SkillType()->AffectedTypes)
            for (const int32_t typeId : affectedTypes) bonuses.GetOrAdd(typeId) += levelInfo->EffectValue;
    }
    return bonuses;
}

double ExperienceWrapper::GetTechnologyResearchSpeedBonus() const {
    return GetBonus(SkillEffectTypeId::TechnologyResearchSpeed);
}
double ExperienceWrapper::GetResourcesConsumptionBonus() const {
    return GetBonus(SkillEffectTypeId::TroopsResourcesConsumption);
}
double ExperienceWrapper::GetMutationCostBonus() const { return GetBonus(SkillEffectTypeId::MutationCost); }
int32_t ExperienceWrapper::GetAdditionalOccupiedLocationsBonus() const {
    return ToInt32(GetBonus(SkillEffectTypeId::OccupiedLocationsLimit));
}
int32_t ExperienceWrapper::GetCyborgsCountBonus() const { return ToInt32(GetBonus(SkillEffectTypeId::CyborgsCount)); }

int32_t ExperienceWrapper::GetAdditionalRobberyCountBonus() const {
    return Owner().Alliance().Tactics().GetActiveBonusesValueByType(AllianceEffectBonusType::ExtraDailyRobberies) +
           ToInt32(GetBonus(SkillEffectTypeId::AdditionalRobberyCount));
}

void ExperienceWrapper::RememberOldLevel(const UserReadGuard& user, int32_t level) {
    if (OldLevel) return;
    OldLevel = level;
    OldRoom = RewardRoom(user);
}

void ExperienceWrapper::SetExperience(int64_t experience) { GameData().Account->Experience = experience; }

/// Returns how many levels a player of this level gains with this experience.
static int32_t CountGainedLevels(int32_t level, int64_t experience) {
    const auto pointsForLevel = Levels()->PointsForLevel;  // begins with level 1, so [level] is for the next level
    int32_t newLevel = level;
    while (newLevel < pointsForLevel.Count() && experience >= pointsForLevel[newLevel]) ++newLevel;
    return newLevel - level;
}

/// Gives the rewards for all levels that the player reaches. The experience also counts for quests, and for the current
/// tournament if `addToTournament` is true.
Ref<LevelUpUndoState> ExperienceWrapper::AddPoints(int64_t amount, bool addToTournament) {
    if (amount < 0) {
        Log.Warn("Negative experience points amount to add");
        return New<LevelUpUndoState>();
    }
    const double bonusPercent = Owner().Effect().GetPowerEffect(EffectTypeId::ExperienceBonus);
    amount = ToInt64(static_cast<double>(amount) * (bonusPercent / 100 + 1));
    auto& account = *GameData().Account;
    account.Experience += amount;
    const auto questSource = New<ComplexSource>();
    questSource->Experience = amount;
    QuestCompletionPeriodic::TryComplete(*UserEditGuard::Current(), PeriodicQuestPrototypeId::EarningExperience,
                                         questSource);
    if (addToTournament) Owner().GlobalEvents().ExperienceGained(amount);

    const int32_t gainedLevels = CountGainedLevels(account.Level, account.Experience);
    const auto undoState = gainedLevels ? LevelUp(gainedLevels) : New<LevelUpUndoState>();
    undoState->Experience = amount;
    OnChanged.Enqueue();
    return undoState;
}

/// If the player's remaining experience is too low for the current level, the player also loses this level and its
/// rewards. The periodic quests that have counted the experience can't be undone, and neither can some rewards. So
/// requests the complete state from the server.
void ExperienceWrapper::RemovePoints(const LevelUpUndoState& added, bool addToTournament) {
    AppModel::ServerRequestResponse().SetFullRefresh();
    auto& account = *GameData().Account;
    account.Experience -= added.Experience;
    if (addToTournament) Owner().GlobalEvents().ExperienceGained(-added.Experience);

    const auto pointsForLevel = Levels()->PointsForLevel;  // begins with level 1
    const auto lacksPointsFor = [&](int32_t level) {
        const bool isConfigured = level <= pointsForLevel.Count();
        return isConfigured && account.Experience < pointsForLevel[level - 1];
    };
    int32_t newLevel = account.Level;
    while (newLevel > 1 && lacksPointsFor(newLevel)) --newLevel;
    if (newLevel < account.Level) DownLevel(added, account.Level - newLevel);
}

/// Returns the rewards for all levels from `firstLevel` to `lastLevel`. Leaves out the skill points if the player has
/// no skills yet. When the player gets skills later, they start with the points for all reached levels.
static Ref<UserPrize> GetLevelUpPrize(const UserWrapper& owner, int32_t firstLevel, int32_t lastLevel) {
    const auto prize = Levels()->GetPrize(firstLevel, lastLevel);
    if (!owner.Skills().HasSkillData()) prize->SkillPoints = 0;
    return prize;
}

/// Raises the player's level, gives the rewards for the new levels, and updates the level in the player's public data.
/// Returns the data that DownLevel() needs to undo this.
Ref<LevelUpUndoState> ExperienceWrapper::LevelUp(int32_t numberOfLevels) {
    auto& account = *GameData().Account;
    const int32_t oldLevel = account.Level;
    RememberOldLevel(*UserEditGuard::Current(), oldLevel);
    account.Level += numberOfLevels;
    const auto undoState = New<LevelUpUndoState>();
    undoState->RewardState = Owner().Shop().GivePrize(*GetLevelUpPrize(Owner(), oldLevel + 1, account.Level));
    undoState->VipState = Owner().Vip().OnUserLevelUp();
    AppModel::UserNotes().UpdateLevel(User().Id, account.Level);
    OnLevelChanged.Enqueue();
    return undoState;
}

/// Undoes LevelUp(): lowers the level again and takes back the rewards.
void ExperienceWrapper::DownLevel(const LevelUpUndoState& undoState, int32_t numberOfLevels) {
    auto& account = *GameData().Account;
    const int32_t oldLevel = account.Level;
    account.Level -= numberOfLevels;
    // A popup will show the player's new levels, beginning after `OldLevel`. If the player is back at `OldLevel`, there
    // is nothing to show.
    if (OldLevel && *OldLevel >= account.Level) OldLevel.reset();
    if (undoState.RewardState)
        Owner().Shop().UndoGivePrize(*undoState.RewardState, *GetLevelUpPrize(Owner(), account.Level + 1, oldLevel));
    if (undoState.VipState) Owner().Vip().OnUndoUserLevelUp(*undoState.VipState);
    AppModel::UserNotes().UpdateLevel(User().Id, account.Level);
    OnLevelChanged.Enqueue();
}
}
