/*
 * Publishes the game configuration to the whole program and answers lookups in it. `SetCurrent`
 * puts the new object into one shared atomic reference and then has it build its lookup tables.
 * The static functions load that reference, while the member functions read the object they are
 * called on. Lookups by type id use the prebuilt tables, so they depend on `SetCurrent` having
 * finished; searches for skins, boosts or requirements walk the lists that the server sent.
 */
#include "model/config/StaticData.h"

#include <iterator>

#include "base/AtomicRef.h"
#include "base/Number.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/config/AllianceActivityStaticData.h"
#include "model/config/FortificationBuilding.h"
#include "model/config/ResourcesKit.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticAllianceData.h"
#include "model/config/StaticArtifactData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticBonusData.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticCooperativeAttackData.h"
#include "model/config/StaticCyborgData.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/config/StaticDefensiveInformation.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticHospitalData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticMonsterData.h"
#include "model/config/StaticNotificationData.h"
#include "model/config/StaticQuestData.h"
#include "model/config/StaticRaidData.h"
#include "model/config/StaticResourcesConversionData.h"
#include "model/config/StaticSkillData.h"
#include "model/config/StaticSlotData.h"
#include "model/config/StaticTowerData.h"
#include "model/config/StaticTroopsMapData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/config/StaticVipData.h"
#include "model/config/TreeElement.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/map/RaidLocationType.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/player/ResourceBoostTypes.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/sector/SectorExtension.h"
#include "model/sector/SectorSkinType.h"

namespace vantrel {

// A new member that the server sends needs an entry here, with a key that no other entry uses.
// Many keys differ by only one or two characters, such as "ip1", "ip10" and "ip". The members that
// start with an underscore aren't listed, because they are calculated from the others.
VANTREL_TYPE(StaticData, Object,
    FIELD(SceneObjectTypes, "sot"),
    FIELD(Extensions, "se"),
    FIELD(SectorSkinTypes, "ss"),
    FIELD(AllianceCitySkinTypes, "acs"),
    FIELD(SlotData, "tt"),
    FIELD(SectorSlotExtensions, "sse"),
    FIELD(SlotExtensionPrices, "sep"),
    FIELD(FortificationBuildingsByLevel, "fb"),
    FIELD(StaticDefensiveInfo, "sdi"),
    FIELD(MaxWallsPerSector, "mw"),
    FIELD(MaxTowersPerSector, "mt"),
    FIELD(MaxGatesPerSector, "mg"),
    FIELD(DefenceObjectsPerGates, "dpg"),
    FIELD(MaxDefenceObjects, "mdo"),
    FIELD(ExternalSlotsData, "es"),
    FIELD(TroopsPerSceneObject, "tps"),
    FIELD(InstantObjectPrice15Minutes, "ip15m"),
    FIELD(InstantObjectPrice30Minutes, "ip30m"),
    FIELD(InstantObjectPrice1Hour, "ip1"),
    FIELD(InstantObjectPrice5Hours, "ip5"),
    FIELD(InstantObjectPrice10Hours, "ip10"),
    FIELD(InstantObjectPrice10PlusHours, "ip"),
    FIELD(InstantTroopsOrderPrice, "io"),
    FIELD(InstantUnitReturnPricePerHour, "ir"),
    FIELD(FreeBoostMinutes, "fbm"),
    FIELD(InstantObjectHours, "ih"),
    FIELD(InstantObjectMinPrice, "mp"),
    FIELD(InstantObjectMaxPrice, "xp"),
    FIELD(BoostMaxLimit, "bmx"),
    FIELD(InstantObjectPricePerHour, "ph"),
    FIELD(BoostFactor, "sbc"),
    FIELD(ConstructionFactor, "scc"),
    FIELD(TotalFactor, "stc"),
    FIELD(CrystalsPerResourceUnit, "cpr"),
    FIELD(CrystalsPerConstructionItem, "cpc"),
    FIELD(InstantTroopsOrderPricePerHour, "it"),
    FIELD(InstantTroopsOrderMinPrice, "zp"),
    FIELD(BoostLimitHours, "blhs"),
    FIELD(BonusReducesTime, "brt"),
    FIELD(BankAndWarehousePriceAndTimeFactor, "bw"),
    FIELD(ResourcesKitsLimits, "rl"),
    FIELD(ResourcesKits, "rc"),
    FIELD(ResourceMiningBoostTypes, "rmt"),
    FIELD(AdditionalStorage, "al"),
    FIELD(FreeTechnologiesResearchedMiningBonusPercent, "trb"),
    FIELD(MinimalMoneyBalance, "mmb"),
    FIELD(MinDegradationMiningValue, "dmin"),
    FIELD(MaxDegradationMiningValue, "dmax"),
    FIELD(DailyIncomingResourcesLimit, "drl"),
    FIELD(TechIdMiningBoostActivation, "ta"),
    FIELD(ResourcesConversionData, "bc"),
    FIELD(FreeTroopsMaxOrderSize, "ft"),
    FIELD(BluelightCurrencies, "blc"),
    FIELD(BluelightCurrencies2, "blc2"),
    FIELD(BluelightPointsPerUsd, "blp"),
    FIELD(CrystalsPerBluelightPoint, "cbp"),
    FIELD(CaravanSpeed, "cs"),
    FIELD(CaravanCapacity, "cc"),
    FIELD(TroopsMovementMinTimeMinutes, "utmin"),
    FIELD(TroopsMovementMaxTimeMinutes, "utmax"),
    FIELD(TroopsMovementAccelerationFactor, "utacc"),
    FIELD(BunkerUnitTime, "bts"),
    FIELD(MutantPowerFactor, "mpkf"),
    FIELD(TroopsMap, "tmap"),
    FIELD(TroopsTiersData, "ti"),
    FIELD(RobotUpgradeList, "ru"),
    FIELD(DiscountRobotId, "dri"),
    FIELD(DiscountRobotPrice, "drp"),
    FIELD(SkilledUserDays, "sud"),
    FIELD(SkilledUserLevel, "sul"),
    FIELD(NoviceUserLevel, "nul"),
    FIELD(NoviceUserDays, "nud"),
    FIELD(NoviceMaxLevelDifference, "nld"),
    FIELD(ElderSectorProtectionDays, "epd"),
    FIELD(MaxLevelAttack, "mla"),
    FIELD(MaxLevelRobbery, "mlr"),
    FIELD(MaxLevelReinforcement, "mlf"),
    FIELD(MaxLevelOccupation, "mlo"),
    FIELD(UserLevelData, "ld"),
    FIELD(KnownUsersData, "ku"),
    FIELD(AvatarInfosData, "ais"),
    FIELD(CharacterData, "shd"),
    FIELD(CountryInfosData, "cis"),
    FIELD(UserMessagesPerDayLimit, "uml"),
    FIELD(MaximumBattleReportLossesThreshold, "bt"),
    FIELD(UserMessagesLimit, "u"),
    FIELD(VantrelMessagesLimit, "bm"),
    FIELD(DiplomaticMessagesLimit, "dm"),
    FIELD(TradingMessagesLimit, "tm"),
    FIELD(ScientificMessagesLimit, "sm"),
    FIELD(ClientLocalization, "cl"),
    FIELD(NotificationsData, "snd"),
    FIELD(MobileData, "md"),
    FIELD(RaidData, "rd"),
    FIELD(RaidLocationStoryTypes, "rst"),
    FIELD(RaidLevelUpLocationMaxLevel, "rlmax"),
    FIELD(MaxActiveLocations, "rla"),
    FIELD(MaxNewLocationsPerRefresh, "rlr"),
    FIELD(BonusRefreshesMaxCount, "brl"),
    FIELD(FutureBonusRefreshesMaxCount, "fbrl"),
    FIELD(MaxLocationLevelNovice, "lkd"),
    FIELD(MaxFutureLocationLevelNovice, "fkd"),
    FIELD(MineData, "smd"),
    FIELD(DynamicMinesQuestBonus, "dqb"),
    FIELD(TowerData, "td"),
    FIELD(OrvandiTowerIds, "pti"),
    FIELD(CyborgData, "scd"),
    FIELD(MonsterData, "sgmd"),
    FIELD(CooperativeAttackData, "cad"),
    FIELD(AllianceData, "yd"),
    FIELD(AllianceCityData, "acd"),
    FIELD(AllianceActivity, "aap"),
    FIELD(OrvandiAllianceId, "pai"),
    FIELD(TechnologyTreeData, "ttd"),
    FIELD(SkillTreeData, "std"),
    FIELD(FutureTechTreeData, "ftd"),
    FIELD(TechnologyIdToDrawingIdMap, "tdm"),
    FIELD(DrawingData, "sdd"),
    FIELD(ArtifactData, "ad"),
    FIELD(FutureCityRequiredTechnologies, "fcrt"),
    FIELD(BlackMarketData, "bk"),
    FIELD(PurchaseBlackMarketItemGroupLimits, "gli"),
    FIELD(InventoryData, "id"),
    FIELD(SkillData, "sa"),
    FIELD(DragonAbilitiesData, "at"),
    FIELD(GeneralsData, "gen"),
    FIELD(WisdomSkillsData, "ws"),
    FIELD(HospitalData, "sx"),
    FIELD(ConstructionData, "sc"),
    FIELD(BonusData, "bd"),
    FIELD(SpecialOfferData, "sod"),
    FIELD(AchievementData, "sad"),
    FIELD(QuestData, "sqd"),
    FIELD(DailyQuestData, "dd"),
    FIELD(LoyaltyProgramData, "lp"),
    FIELD(LoyaltyProgramDays, "lpd"),
    FIELD(LoyaltyProgramGoldMoneyBonus, "lpb"),
    FIELD(LoyaltyEveryDayBonuses, "lb"),
    FIELD(DailyRewardData, "dr"),
    FIELD(VipData, "vd"),
    FIELD(WeeklyRatingPrizes, "wr"),
    FIELD(CrossPromoPrize, "cp"))

namespace {

// Holds the one reference that all static functions share. It is created on first use and
// deliberately never deleted, so no destructor runs at exit and threads that are still running
// then can go on reading it.
AtomicRef<const StaticData>& Published() {
    static auto& published = *new AtomicRef<const StaticData>();
    return published;
}

// Tables of disabled features are null, so this check lets the getters below work without knowing
// which features are on. The result is then `T()`, for example 0 for a number or null for a
// reference.
template <class T>
T ValueOf(const Dictionary<int32_t, T>& table, int32_t key) {
    return table ? table.GetValueOrDefault(key) : T();
}

// Compares only the type ids. The level that a requirement asks for plays no part, so an object
// that needs level 10 of `type` matches just like one that needs level 1. A null list requires
// nothing.
bool Requires(const List<Ref<const RequiredObject>>& required, const SceneObjectType& type) {
    return required && required.Any([&](const auto& object) { return object->TypeId == type.Id; });
}

/// An object can require other objects, for example a certain building. The configuration contains these requirements
/// either for each level of the object, or only once in `info.RequiredObjects`. Returns true if it contains them for
/// each level.
bool HasLevelRequirements(const SaleableTypeInfo& info) {
    // The test is for null, not for empty: one level with an empty list is enough to count as a
    // configuration for each level. `info.RequiredObjects` is then ignored by the callers.
    return info.LevelInfos && info.LevelInfos.Any([](const auto& level) { return !level->RequiredObjects.IsNull(); });
}

// Shared by the two kinds of boosts, whose classes both have `BoostTypeId` and `Percentage`.
// Boosts of one type exist in several strengths, so the id alone doesn't identify one and both
// values must match.
template <class T>
Ref<const T> BoostOf(const List<Ref<const T>>& boosts, int32_t id, int32_t percentage) {
    if (!boosts) return nullptr;
    return boosts.FirstOrDefault([&](const auto& boost) {
        return static_cast<int32_t>(boost->BoostTypeId) == id && boost->Percentage == percentage;
    });
}

}

// The returned reference keeps this configuration alive even if `SetCurrent` replaces it
// meanwhile. Functions that read several members load it once, so that all values come from the
// same configuration.
Ref<const StaticData> StaticData::Current() { return Published().Load(); }

void StaticData::SetCurrent(Ref<StaticData> data, const StaticDataFeatures& features) {
    // Store the configuration first, because the creation of the tables uses Current().
    Published().Store(data);
    // `data` isn't const, so the tables can still be filled in here, while `Current()` gives
    // others only a const reference. Passing null clears the current configuration and builds
    // nothing.
    if (data) data->BuildTables(features);
}

// Needs a current configuration. An unknown id gives null, so callers can pass ids that may not
// exist, such as a calculated drawing id.
Ref<const SceneObjectType> StaticData::GetObjectType(int32_t id) { return Current()->_typeById.GetValueOrDefault(id); }

List<Ref<const SceneObjectType>> StaticData::GetTechnologies() { return Current()->_technologies; }

Ref<const UserPrize> StaticData::GetWeeklyRatingGoldMoneyPrize(int32_t placeId) {
    const auto data = Current();
    // `placeId` is a zero-based index into the prizes: with three prizes, 0 to 2 are valid and 3
    // gives null. A negative value must be rejected too, because it isn't a position in the list.
    if (!data || !data->WeeklyRatingPrizes || placeId < 0 || placeId >= data->WeeklyRatingPrizes.Count())
        return nullptr;
    return data->WeeklyRatingPrizes[placeId];
}

Ref<const SceneObjectType> StaticData::GetNextDefensiveBuilding(int32_t typeId) {
    // Each row contains the ids of the types of one kind of building, from the weakest type to the best.
    constexpr int32_t Upgrades[][5] = {
        {121, 128, 129, 130, 145},  // detectors
        {122, 131, 132, 133, 146},  // gun turrets
        {123, 134, 135, 136, 147},  // missile turrets
        {200, 203, 206, 209, 215},  // walls
        {201, 204, 207, 210, 216},  // towers in a wall
        {202, 205, 208, 211, 217},  // gates
    };
    // The loop stops one tier before the end of the row, because `tier + 1` must still be a valid
    // column. For example, 128 is found in column 1 and gives type 129. The last id of a row, such
    // as 145, is never compared, because nothing follows it.
    for (const auto& typesByTier : Upgrades)
        for (size_t tier = 0; tier + 1 < std::size(typesByTier); ++tier)
            if (typesByTier[tier] == typeId) return GetObjectType(typesByTier[tier + 1]);
    // Reached for the best type of each row and for types that aren't in the table at all.
    return nullptr;
}

/// `Antigen` is the price for turning these troops into mutants. Troops with this value never use the price of another
/// form.
Ref<const SaleableLevelInfo> StaticData::GetTroopsSaleableLevelInfo(const SceneObjectType& troops) {
    // Starts with the troops themselves. This changes only if they have no sale information of
    // their own.
    Ref<const SceneObjectType> pricedType(&troops);
    if (!troops.SaleableInfo) {
        // Troops without sale information must have `TroopsInfo`, because it is read here without
        // a check. Only the statistics may be missing, which counts as no antigen.
        const auto levelInfo = troops.TroopsInfo->Stats();
        const bool hasAntigen = levelInfo && ToInt32(levelInfo->Antigen) != 0;
        if (hasAntigen) return nullptr;
        // The regular form supplies the price. If the id stays the same, these troops already are
        // the regular form, and looking them up again would only find the same type without a
        // price.
        const int32_t regularTypeId = TroopsTypeIdExtensions::ToRegular(troops.Id);
        if (regularTypeId == troops.Id) return nullptr;  // there is no other form with a price
        pricedType = GetObjectType(regularTypeId);
    }
    // The price and the requirements of troops are those of level 1. The regular form can also be
    // unknown or have no sale information, and then the result is null.
    return pricedType && pricedType->SaleableInfo ? pricedType->SaleableInfo->GetLevelInfo(1) : nullptr;
}

Ref<const ResourceMiningBoostType> StaticData::GetResourceMiningBoostType(int32_t id, int32_t percentage) {
    // Unlike the boosts below, these are stored directly in the configuration, which must exist. A
    // missing list gives null.
    return BoostOf(Current()->ResourceMiningBoostTypes, id, percentage);
}

Ref<const ResourceConsumptionBonusBoostType> StaticData::GetResourceConsumptionBonusBoostType(int32_t id,
                                                                                              int32_t percentage) {
    // These boosts belong to the data of the black market, which can be missing.
    const auto market = Current()->BlackMarketData;
    return market ? BoostOf(market->ResourceConsumptionBoosts, id, percentage) : nullptr;
}

// Goes through all types and tests the requirements of each one, because the configuration stores
// them only in the other direction, from an object to what it needs. The results are new objects,
// not references to entries of the configuration. A current configuration must exist.
List<Ref<RequiredObject>> StaticData::GetRequirements(const SceneObjectType& type, bool ignoreDuplicates) {
    auto result = List<Ref<RequiredObject>>::New();
    const auto addDependent = [&](const SceneObjectType& dependent, int32_t level) {
        auto object = New<RequiredObject>();
        object->Level = level;
        object->RequiredType = RequiredType::SceneObject;
        object->TypeId = dependent.Id;
        result.Add(object);
    };
    const auto data = Current();
    // `data` keeps the configuration and its list alive during the loop.
    for (const auto& dependent : data->SceneObjectTypes) {
        const auto& saleInfo = dependent->SaleableInfo;
        // Objects without sale information have no requirements.
        if (!saleInfo) continue;
        // If the configuration contains the requirements only once, they apply to level 1.
        if (!HasLevelRequirements(*saleInfo)) {
            if (Requires(saleInfo->RequiredObjects, type)) addDependent(*dependent, /*level=*/1);
            continue;
        }
        // Levels count from 1, so the last one is equal to `LevelsCount()`. The ascending order
        // matters: stopping at the first match gives the lowest level. If levels 2 and 5 require
        // `type`, the result contains both, or only level 2 with `ignoreDuplicates`.
        for (int32_t level = 1; level <= saleInfo->LevelsCount(); ++level) {
            if (!Requires(saleInfo->GetLevelInfo(level)->RequiredObjects, type)) continue;
            addDependent(*dependent, level);
            if (ignoreDuplicates) break;
        }
    }
    return result;
}

List<Ref<const SceneObjectType>> StaticData::GetDependedTypes(const SceneObjectType& type) {
    const auto data = Current();
    // Can be called before there is a configuration, unlike `GetRequirements`. The two functions
    // below pass this null on to their callers.
    if (!data || !data->SceneObjectTypes) return nullptr;
    return data->SceneObjectTypes.Where([&](const auto& dependent) {
        const auto& saleInfo = dependent->SaleableInfo;
        if (!saleInfo) return false;  // the object has no requirements
        // If the configuration doesn't contain requirements for each level, `saleInfo` contains them.
        if (!HasLevelRequirements(*saleInfo)) return Requires(saleInfo->RequiredObjects, type);
        // One matching level is enough, so each type occurs at most once for each entry in the
        // configuration, however many of its levels require `type`.
        return saleInfo->LevelInfos.Any(
            [&](const auto& levelInfo) { return Requires(levelInfo->RequiredObjects, type); });
    });
}

List<Ref<const SceneObjectType>> StaticData::GetDependentBuildings(const SceneObjectType& type, int32_t) {
    // Filters the complete result, so the rules for requirements stay in one place. Null means
    // that there is no configuration, while an empty list means that no building requires `type`.
    const auto types = GetDependedTypes(type);
    return types ? types.Where(&SceneObjectType::IsBuilding) : nullptr;
}

List<Ref<const SceneObjectType>> StaticData::GetDependentTroops(const SceneObjectType& type, int32_t) {
    const auto types = GetDependedTypes(type);
    return types ? types.Where(&SceneObjectType::IsTroop) : nullptr;
}

// Gives the caller a clone, so the list inside the shared configuration isn't handed out.
List<Ref<const SectorSkinType>> StaticData::GetSectorSkinTypes() { return Current()->SectorSkinTypes.Clone(); }

Ref<const SectorSkinType> StaticData::GetSectorSkinType(int32_t id) {
    return Current()->SectorSkinTypes.SingleOrDefault([id](const auto& skin) { return skin->Id == id; });
}

List<Ref<const AllianceCitySkinType>> StaticData::GetAllianceCitySkinTypes() {
    return Current()->AllianceCitySkinTypes.Clone();
}

Ref<const AllianceCitySkinType> StaticData::GetAllianceCitySkinType(int32_t id) {
    return Current()->AllianceCitySkinTypes.SingleOrDefault([id](const auto& skin) { return skin->Id == id; });
}

// There are two schemes, and the feature flags decide which one applies. With the map, a
// technology without an entry gives 0. Otherwise the id is calculated: technology 20 has drawing
// 120. The result is then only a number, and a type with this id needn't exist.
int32_t StaticData::GetDrawingId(int32_t technologyId) {
    const auto data = Current();
    return data->_usesDrawingMap ? ValueOf(data->TechnologyIdToDrawingIdMap, technologyId)
                                 : technologyId + DrawingIdOffset;
}

// Must stay the exact reverse of `GetDrawingId`: without the map, drawing 120 gives technology 20
// again. With the map, it uses the reversed table that belongs to the configuration.
int32_t StaticData::GetTechnologyId(int32_t drawingId) {
    const auto data = Current();
    return data->_usesDrawingMap ? ValueOf(data->_technologyByDrawing, drawingId) : drawingId - DrawingIdOffset;
}

Ref<const SceneObjectType> StaticData::GetDrawingForTechnology(int32_t typeId) {
    // `GetObjectType` turns a calculated id that has no type into null, so technologies without a
    // drawing need no extra check here.
    return GetObjectType(GetDrawingId(typeId));
}

Ref<const SceneObjectType> StaticData::GetTechnologyForDrawing(int32_t drawingTypeId) {
    return GetObjectType(GetTechnologyId(drawingTypeId));
}

bool StaticData::IsDrawingForTechnology(int32_t drawingId, int32_t technologyTypeId) {
    return drawingId == GetDrawingId(technologyTypeId);
}

Ref<const RaidLocationType> StaticData::GetRaidLocationType(int32_t typeId) {
    const auto data = Current();
    // The types in the raid data take precedence. The types of story locations are searched only
    // if the id isn't found there or there is no raid data.
    auto type = data->RaidData ? data->RaidData->GetLocationType(typeId) : nullptr;
    return type ? type : ValueOf(data->_storyLocationTypeById, typeId);
}

// The tables are null if the future city is disabled, so check them before use.
StaticData::ById<StaticData::ById<List<double>>> StaticData::GetAllSpecialAbilityOffenceProbabilityBonuses() {
    return Current()->_offenceProbabilities;
}

StaticData::ById<StaticData::ById<List<double>>> StaticData::GetAllSpecialAbilityDefenceProbabilityBonuses() {
    return Current()->_defenceProbabilities;
}

// The id alone isn't enough here: the type must also be a troop. The other overload has only the
// number and tests just the range 10001 to 10004.
bool StaticData::IsFutureTroop(const SceneObjectType& type) noexcept {
    return type.IsTroop() && IsFutureTroop(type.Id);
}

bool StaticData::IsTutorialQuest(int32_t questId) const {
    // Both ends of the range count as tutorial quests. Without quest data, no quest does.
    return QuestData && Known(questId) >= QuestData->TutorialQuestMinPrototypeId &&
           Known(questId) <= QuestData->TutorialQuestMaxPrototypeId;
}

// Gives 0 for types that aren't in the table, so the result can be added up without a check.
double StaticData::GetMissilePower(int32_t typeId) const { return ValueOf(_missileDefenceByTroops, typeId); }

Ref<const NotificationSettingsGroupData> StaticData::GetNotificationGroupData(int32_t group) const {
    // The settings can be null if there is no notification data. `ValueOf` handles that, and the
    // result is null as for an unknown group.
    return ValueOf(GetNotificationsSettings(), group);
}

StaticData::ById<Ref<const NotificationSettingsGroupData>> StaticData::GetNotificationsSettings() const {
    return NotificationsData ? NotificationsData->NotificationSettings : nullptr;
}

List<Ref<const PurchaseBlackMarketItemGroupLimit>> StaticData::GetBlackMarketOffers() const {
    // An empty list gives null too. If there are limits but none of them has dates, the result is
    // an empty list instead.
    if (PurchaseBlackMarketItemGroupLimits.IsNullOrEmpty()) return nullptr;
    // Both dates must be set. A limit with only a start or only an end isn't included.
    return PurchaseBlackMarketItemGroupLimits.Where([](const auto& limit) { return limit->From && limit->To; });
}

// The table contains the points of a single unit: 40 units with 2.5 points each give 100. Unknown
// types give 0 for any normal count.
double StaticData::GetTroopsPowerPoints(int32_t typeId, int64_t count) const {
    return ValueOf(_powerPointsByTroops, typeId) * static_cast<double>(count);
}

Ref<const TroopsTier> StaticData::GetTroopsTier(int32_t tierId) const { return ValueOf(_tierById, tierId); }
// A result of 0 means that these troops have no tier.
int32_t StaticData::GetTroopsTierId(int32_t troopsTypeId) const { return ValueOf(_tierByTroops, troopsTypeId); }
List<int32_t> StaticData::GetTierTroopsIdsByGroup(int32_t groupId) const {
    return ValueOf(_tierTroopsByGroup, groupId);
}

/// Returns the item of the black market that gives these troops more experience in battles. Returns null if there is
/// none for this group of troops.
Ref<const BlackMarketItem> StaticData::GetXpBoostItemByTroopsGroupId(TroopsGroupId groupId) const {
    EffectTypeId effect;
    // Special forms of a group are first mapped to the regular group, so they share its item and
    // need no cases of their own. Each remaining group has a separate effect, and this effect
    // identifies the item.
    switch (TroopsTypeIdExtensions::ToRegular(groupId)) {
    case TroopsGroupId::Infantry: effect = EffectTypeId::TroopsTierBattleExperienceInfantry; break;
    case TroopsGroupId::Artillery: effect = EffectTypeId::TroopsTierBattleExperienceArtillery; break;
    case TroopsGroupId::Armoured: effect = EffectTypeId::TroopsTierBattleExperienceArmoured; break;
    case TroopsGroupId::Aerospace: effect = EffectTypeId::TroopsTierBattleExperienceAerospace; break;
    default: return nullptr;
    }
    // Needs `BlackMarketData`. Items without effect data are skipped before their type is
    // compared, and the first match wins.
    return BlackMarketData->Items.FirstOrDefault(
        [effect](const auto& item) { return item->EffectData && item->EffectData->TypeId == effect; });
}

double StaticData::GetMaxSkillBonus(int32_t skillEffectTypeId) const {
    if (!SkillData || !SkillData->SkillTypes) return 0;
    // Different skills can have the same effect, so their values are added: two skills that reach
    // 5 and 10 give 15. Skills with another effect add 0.
    return SkillData->SkillTypes.Sum([&](const auto& skill) {
        if (static_cast<int32_t>(skill->EffectTypeId) != skillEffectTypeId) return 0.0;
        // Levels count from 1, so the number of levels is also the highest level. A skill without
        // information for that level adds 0.
        const auto highestLevel = skill->GetLevelInfo(skill->LevelsCount());
        return highestLevel ? highestLevel->EffectValue : 0.0;
    });
}

// The tables of traps are filled when the configuration becomes current. This getter and the two
// below return null for a trap that no technology improves in this way.
Ref<const SceneObjectType> StaticData::GetTrapPowerTech(int32_t sotId) const {
    return ValueOf(_powerTechnologyByTrap, sotId);
}
Ref<const SceneObjectType> StaticData::GetTrapConstructionSpeedTech(int32_t sotId) const {
    return ValueOf(_speedTechnologyByTrap, sotId);
}
Ref<const SceneObjectType> StaticData::GetTrapMaxCountTech(int32_t sotId) const {
    return ValueOf(_countTechnologyByTrap, sotId);
}

}
