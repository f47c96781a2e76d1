/*
 * Answers questions about the player's technologies and turns their levels into bonuses for other
 * features. The list is stored in the TechnologyCenter of the game data, and lookups and sums read
 * it through Get(). Sums of bonuses mostly go through GetLevelInfos(), which gives the
 * configuration of each technology's current level. Questions about running research start from
 * TechnologiesInProgress(). Questions about requirements and drawings combine the static
 * configuration with the player's levels. Add() and Remove() change the list and then enqueue
 * OnChanged, so other code should not edit the list directly.
 */
#include "model/economy/TechnologyWrapper.h"

#include "model/army/UnitLimits.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/config/StaticMonsterData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/config/TreeElement.h"
#include "model/economy/TechnologyCenter.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/map/LocationNote.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_USER_PART(TechnologyWrapper, TechnologyCenter)

List<Ref<SceneObject>> TechnologyWrapper::Get() const {
    const auto& center = GameData().TechnologyCenter;
    // The empty list is a new one that isn't stored in the game data. Adding to it would have no
    // effect on the player, which is why Add() creates the stored list itself.
    return center && center->ResearchedTechnologies ? center->ResearchedTechnologies : List<Ref<SceneObject>>::New();
}

Ref<SceneObject> TechnologyWrapper::Find(int32_t typeId) const {
    return Get().FirstOrDefault([&](const auto& technology) { return technology->TypeId == typeId; });
}

Ref<SceneObject> TechnologyWrapper::operator[](int32_t typeId) const {
    if (auto technology = Find(typeId)) return technology;
    const auto type = StaticData::GetObjectType(typeId);
    // The substitute object comes from the buying feature, so the result is also null if the owner
    // has no BuyingWrapper.
    return type && Owner().Has<BuyingWrapper>() ? Owner().Buying().GetBuyingObject(type) : nullptr;
}

bool TechnologyWrapper::HasActiveTechnology(int32_t typeId, int32_t level) const {
    const auto technology = Find(typeId);
    // A first research that is still running has level 0. It is in the list, but doesn't count as
    // active for the default level 1.
    return technology && technology->Level() >= level;
}

Ref<const TechnologyLevelInfo> TechnologyWrapper::GetLevelInfo(const SceneObject& technology) {
    const auto type = technology.Type();
    // The type can be null or something other than a technology, and TechnologyInfo is only read
    // after both checks.
    return type && type->IsTechnology() ? type->TechnologyInfo->GetLevelInfo(technology.Level()) : nullptr;
}

List<Ref<const TechnologyLevelInfo>> TechnologyWrapper::GetLevelInfos() const {
    auto levels = List<Ref<const TechnologyLevelInfo>>::New();
    for (const auto& technology : Get())
        if (auto level = GetLevelInfo(*technology)) levels.Add(std::move(level));
    return levels;
}

List<Ref<SceneObject>> TechnologyWrapper::TechnologiesInProgress() const {
    return Get().Where([](const auto& technology) {
        return technology->ConstructionInfo && technology->ConstructionInfo->IsInProgress();
    });
}

List<DateTime> TechnologyWrapper::GetTechnologyFinishTimes() const {
    // Reads the finish time without a check, so this relies on IsInProgress() being true only when
    // a finish time is set.
    return TechnologiesInProgress().Select(
        [](const auto& technology) { return *technology->ConstructionInfo->ConstructionFinishTime; });
}

Ref<SceneObject> TechnologyWrapper::UpgradingTechnology() const {
    // The level rises only when the research ends. Until then, a level above 0 means that an
    // earlier research was completed, and level 0 means that this is the first one.
    return TechnologiesInProgress().FirstOrDefault([](const auto& technology) { return technology->Level() > 0; });
}

Ref<SceneObject> TechnologyWrapper::DiscoveringTechnology() const {
    return TechnologiesInProgress().FirstOrDefault([](const auto& technology) { return technology->Level() == 0; });
}

Ref<SceneObject> TechnologyWrapper::GetTheFastestResearchingTechnology() const {
    return TechnologiesInProgress().FindMin(
        [](const auto& technology) { return *technology->ConstructionInfo->ConstructionFinishTime; });
}

bool TechnologyWrapper::AllTechnologiesResearched() const {
    // Goes through the configured technologies and not the player's list, because a technology
    // that was never started is missing from that list and must make the result false.
    return StaticData::GetTechnologies().All([&](const auto& type) {
        const auto technology = Find(type->Id);
        return technology && technology->Level() == technology->MaxLevel();
    });
}

/// Each limit is the sum of the bonuses from the player's technologies.
MarchLimits TechnologyWrapper::GetMovingUnitCountLimit() const {
    auto limit = New<MovingUnitCount>();
    // The limit for attacks on monsters doesn't start at 0, but at a value from the configuration.
    if (const auto monsters = StaticData::Current()->MonsterData)
        limit->MonsterAttacksCount = monsters->UnitsMovingOnMonsterLimit;
    // Only the current level of each technology counts, so its configuration must hold the whole
    // bonus and not the increase over the level before. With 5 at level 1 and 8 at level 2, a
    // technology at level 2 adds 8, not 13.
    for (const auto& level : GetLevelInfos())
        if (level->UnitCountLimitBonus) limit->Add(*level->UnitCountLimitBonus);
    return MarchLimits(*limit);
}

ArmyLimits TechnologyWrapper::GetArmySizeLimit() const {
    auto limit = New<ArmySize>();
    for (const auto& level : GetLevelInfos())
        if (level->ArmySizeLimitBonus) limit->Add(*level->ArmySizeLimitBonus);
    return ArmyLimits(*limit);
}

/// Returns how many additional slots a joint attack of this player has. Each slot is for the troops of one more member.
/// Technologies give these slots.
int32_t TechnologyWrapper::GetCooperativeAdditionalSlotCount() const {
    // Unlike the other sums, this one can't use GetLevelInfos(), which has only the current
    // levels. If levels 1 to 3 give 1, 0 and 2 slots, a technology at level 2 adds 1 + 0 = 1. At
    // level 0, nothing is taken.
    return Get().Sum([](const auto& technology) {
        const auto type = technology->Type();
        if (!type || !type->IsTechnology() || !type->TechnologyInfo->LevelInfos) return 0;
        // Each level adds its own slots, so count all levels that the player has reached.
        return type->TechnologyInfo->LevelInfos.Take(technology->Level())
            .Sum(&TechnologyLevelInfo::AdditionalCoopAttackSlots);
    });
}

// `bonus` is a pointer to a member, so one loop serves every kind of bonus. A level without this
// dictionary, or without an entry for the troops, adds 0.
int32_t TechnologyWrapper::GetTroopsBonus(Dictionary<int32_t, int32_t> TechnologyLevelInfo::*bonus,
                                          int32_t troopsTypeId) const {
    return GetLevelInfos().Sum([&](const auto& level) {
        const auto& bonuses = (*level).*bonus;
        return bonuses ? bonuses.GetValueOrDefault(troopsTypeId) : 0;
    });
}

int32_t TechnologyWrapper::GetTechnologiesAttackBonus(int32_t troopsTypeId) const {
    // TroopsBonus applies to attack and defence alike, so both methods add it to their own bonus.
    // With 10 for attack, 4 for defence and 5 in TroopsBonus, the results are 15 and 9.
    return GetTroopsBonus(&TechnologyLevelInfo::TroopsAttackBonus, troopsTypeId) +
           GetTroopsBonus(&TechnologyLevelInfo::TroopsBonus, troopsTypeId);
}

int32_t TechnologyWrapper::GetTechnologiesDefenceBonus(int32_t troopsTypeId) const {
    return GetTroopsBonus(&TechnologyLevelInfo::TroopsDefBonus, troopsTypeId) +
           GetTroopsBonus(&TechnologyLevelInfo::TroopsBonus, troopsTypeId);
}

int32_t TechnologyWrapper::GetTechnologiesSpeedBonus(int32_t troopsTypeId) const {
    return GetTroopsBonus(&TechnologyLevelInfo::TroopsMoveSpeedBonus, troopsTypeId);
}

TimeSpan TechnologyWrapper::GetHospitalHealingQueueLimit() const {
    const auto technology = Find(static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue));
    // The hours of the technology replace the configured default and aren't added to it. The
    // default applies until the technology has a level.
    const auto level = technology ? GetLevelInfo(*technology) : nullptr;
    return TimeSpan::FromHours(level ? level->HospitalHealingQueueHours
                                     : StaticData::Current()->HospitalData->HospitalHealingQueueHours);
}

double TechnologyWrapper::GetDustBonusFactor(InventoryItemTier tier) const {
    // The percentages of all technologies are added first and then applied once, so they don't
    // multiply each other.
    return 1 + GetLevelInfos().Sum([&](const auto& level) {
        const auto& bonuses = level->InventoryDustBonus;
        return bonuses ? bonuses.GetValueOrDefault(static_cast<int32_t>(tier)) / 100 : 0.0;
    });
}

/// The speed comes from a technology. Buildings and skills increase it.
double TechnologyWrapper::GetDynamicMineMiningSpeed(const Ref<const LocationNote>& note, bool withEffectBonus) const {
    if (!note || !note->IsDynamicMine() || !note->MineInfo->ResourceTypeId) return 0;
    const auto technology = Find(static_cast<int32_t>(TechnologyTypeId::TechIdDynamicMinesMiningSpeed));
    const auto levelInfo = technology ? GetLevelInfo(*technology) : nullptr;
    if (!levelInfo || !levelInfo->DynamicResourceMiningSpeedPerHour) return 0;
    const double speed = levelInfo->DynamicResourceMiningSpeedPerHour->FromType(*note->MineInfo->ResourceTypeId);
    // Buildings and skills are added to one percentage, while the temporary effect multiplies the
    // result. For a speed of 1000, with 20 percent from buildings, 10 from skills and 50 from an
    // effect, the result is 1000 * 1.3 * 1.5 = 1950.
    const double bonus = Owner().Sector().GetBuildingsSpeedBonusPercents(*note) +
                         Owner().Wisdom().GetBonus(WisdomSkillBonusType::DynamicMinesBonusMining);
    const auto effect = withEffectBonus
                            ? Owner().Effect().GetActiveEffectForCurrentUser(EffectTypeId::DynamicMinesBonusMining)
                            : nullptr;
    const double effectPercent = effect ? effect->ActiveState->Power.value_or(0) : 0;
    return speed * (1 + bonus / 100) * (1 + effectPercent / 100);
}

int32_t TechnologyWrapper::GetTroopLevel(int32_t troopsTypeId) const {
    const auto technology = Get().FirstOrDefault([&](const auto& each) {
        const auto level = GetLevelInfo(*each);
        // The technology is recognized by an entry for these troops in its attack bonuses,
        // whatever the value of the entry. The first match wins, so the result is clear only if
        // one technology has such an entry.
        return level && level->TroopsAttackBonus && level->TroopsAttackBonus.ContainsKey(troopsTypeId);
    });
    return technology ? technology->Level() : 0;
}

bool TechnologyWrapper::TechnologyRequiresDrawings(const SceneObjectType& type) {
    if (!type.IsTechnology() || !type.SaleableInfo || !type.SaleableInfo->RequiredObjects) return false;
    // Only the requirements stored in the type itself are checked here, not those of its levels. A
    // required object counts as a drawing if its type has DrawingInfo.
    return type.SaleableInfo->RequiredObjects.Any([](const auto& required) {
        const auto requiredType = StaticData::GetObjectType(required->TypeId);
        return requiredType && requiredType->DrawingInfo;
    });
}

/// Adds to `preceding` all technologies that the player must research before this type, directly or indirectly.
static void AddPreceding(const SceneObjectType& type, List<Ref<const SceneObjectType>>& preceding) {
    if (!type.SaleableInfo) return;
    // The requirements are stored either in each level or in the type. If each level has its own, use those of the
    // first level, because they are enough to start the research.
    const auto& levels = type.SaleableInfo->LevelInfos;
    const bool hasLevelConditions = levels && levels.Any([](const auto& level) { return !!level->RequiredObjects; });
    // If any level has requirements, those of the type are ignored, even when the first level has
    // none. The list then ends here.
    const auto& required = hasLevelConditions ? levels.First()->RequiredObjects : type.SaleableInfo->RequiredObjects;
    if (!required) return;
    for (const auto& object : required) {
        const auto requiredType = StaticData::GetObjectType(object->TypeId);
        // Skip technologies that are already in the list. Otherwise two technologies that require each other would
        // cause an endless recursion.
        if (!requiredType || !requiredType->IsTechnology() || !requiredType->SaleableInfo ||
            preceding.Contains(requiredType))
            continue;
        // Add the type before the recursive call, because the check above must already find it
        // when the requirements lead back to it.
        preceding.Add(requiredType);
        AddPreceding(*requiredType, preceding);
    }
}

List<Ref<const SceneObjectType>> TechnologyWrapper::GetPrecedingTechnologies(const SceneObjectType& type) {
    auto preceding = List<Ref<const SceneObjectType>>::New();
    // The starting type isn't put in the list first. If A and B require each other, the result for
    // A is B and then A itself.
    AddPreceding(type, preceding);
    return preceding;
}

List<Ref<const SceneObjectType>> TechnologyWrapper::GetNearestUnlearnedTechnologiesWithDrawings() const {
    const auto needsDrawing = [&](const Ref<const SceneObjectType>& type) {
        return !HasActiveTechnology(type->Id, 1) && TechnologyRequiresDrawings(*type);
    };
    return StaticData::GetTechnologies().Where([&](const auto& type) {
        // The same test is used for the technology and for those before it. One that is already
        // researched no longer needs its drawing, so it doesn't hide the technologies behind it.
        return needsDrawing(type) && !GetPrecedingTechnologies(*type).Any(needsDrawing);
    });
}

Ref<const TreeElement> TechnologyWrapper::GetLastResearchedTechnology(TechnologyTreeId treeId) const {
    const auto trees = StaticData::Current()->TechnologiesByTree();
    const auto tree = trees ? trees.GetValueOrDefault(static_cast<int32_t>(treeId)) : nullptr;
    if (tree.IsNullOrEmpty()) return nullptr;
    // Rows are compared by Y, and the largest value wins. A technology whose first research is
    // still running doesn't count.
    const auto last = tree.Where([&](const auto& element) { return HasActiveTechnology(element->TypeId, 1); })
                          .FindMax(&TreeElement::Y);
    return last ? last : tree[0];
}

void TechnologyWrapper::Add(const Ref<SceneObject>& technology) {
    // This must be a reference, so that a new center is stored in the game data. The caller must
    // not add a type twice, because the sums would count both objects.
    auto& center = GameData().TechnologyCenter;
    if (!center) center = New<TechnologyCenter>();
    if (!center->ResearchedTechnologies) center->ResearchedTechnologies = List<Ref<SceneObject>>::New();
    center->ResearchedTechnologies.Add(technology);
    OnChanged.Enqueue(technology);
}

void TechnologyWrapper::Remove(const Ref<SceneObject>& technology) {
    // Compares type ids and not objects, so another instance of the same technology works too. The
    // event is enqueued even if nothing matched.
    Get().RemoveAll([&](const auto& each) { return each->TypeId == technology->TypeId; });
    OnChanged.Enqueue(technology);
}

void TechnologyWrapper::TrySetMiningBonus() {
    const auto typeId = StaticData::Current()->TechIdMiningBoostActivation;
    // The flag is only ever set here and never cleared, so repeated calls do no harm. The level
    // must already be raised when this is called after a research.
    if (typeId && HasActiveTechnology(*typeId, 1)) GameData().ConstructionData->FreeTechnologiesResearched = true;
}

}
