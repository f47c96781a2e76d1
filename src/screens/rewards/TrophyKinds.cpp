/*
 * Decides how a reward or an item is presented: which texts and picture its icon gets and where it
 * stands among other icons. An item is first mapped to a row of `Kinds` by its type or effect,
 * while a reward that isn't an item finds its row by its `TrophyTypes` value. The methods of that
 * row then take an id and look for a more specific entry in `Texts`, `EffectPictures` or
 * `LateItems`. Where there is none, they fall back to the general values of the row. The tables
 * are constant, so the lookups change no state.
 */
#include "screens/rewards/TrophyKinds.h"

#include <algorithm>
#include <iterator>

#include "base/Optional.h"
#include "base/text/Format.h"
#include "model/economy/FutureCityIds.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"

namespace vantrel {

using Type = TrophyTypes;
using Items = BlackMarketItemTypeId;
using Effect = EffectTypeId;

// A row holds a picture, the end of the key of a description and, for some types, a weight. The
// order of the rows matters in two ways. `OrderAmongEqualWeights` returns the position of a row,
// and `Of(type)` returns the first row of a type. For `Shields`, for example, that is the row for
// full protection, so moving the row for scouts before it would change the result. Several rows
// can share a type if different items or effects belong to it.
static constexpr TrophyKind Kinds[] = {
    {Type::Fortification, Items::FortificationPack, "Shield", ""},
    {Type::AdditionalRaidLocationsItem, Items::AdditionalRaidLocationsItems, "Raids", "extraRaidLocationItem"},
    {Type::RefreshFutureInfestationsItem, Items::RefreshFutureInfestationsItems, "Raids", "otherInfestationsItem"},
    {Type::AllianceBuffItem, "Power", "allianceBuffItem", 10000401},
    {Type::AllianceCityTeleportItem, Items::AllianceCityTeleportItems, "Teleport", "allianceCityTeleportItem"},
    {Type::AllianceDebuffProtectionItem, "Shield", "allianceDebuffProtectionItem", 10000403},
    {Type::AllianceDebuffItem, "Debuff", "allianceDebuffItem", 10000402},
    {Type::AllianceResources, "Money", ""},
    {Type::Antigen, "Points", "antigen", 2000},
    {Type::AutoMoveTroopsBunkerItem, Effect::UserAutoMoveTroopsBunker, "Bunker", "autoMoveTroopsBunker"},
    {Type::CancelUnitItem, Items::CancelUnitItems, "Recall", "cancelUnit"},
    {Type::ConstructionBlocks, Items::ConstructionPointItems, "Blocks", "constructionBlocks"},
    {Type::TimeBoost, Items::BoostItems, "Time", "timeBoost"},
    {Type::ConsumptionReduce, Items::ResourceConsumptionItems, "Upkeep", "consumptionReduce"},
    {Type::CooperativeAttackAllSlotsOpener, Items::CooperativeAttackSlotsOpener, "JointKey",
     "cooperativeAttackAllSlotsOpener"},
    {Type::CooperativeAttackBoostEffectItem, Effect::CooperativeAttackOffenceBonus, "JointAttack",
     "jointAttackContinuousBoost"},
    {Type::CooperativeAttackBoostItem, Items::CooperativeAttackIncreasePowerItems, "JointAttack", "jointAttackBoost"},
    {Type::DiscardSkill, Items::DiscardSkillItems, "Skill", "discardSkill", 200},
    {Type::DragonPoints, "Points", "dragonPoints"},
    {Type::DragonResources, "Topazes", ""},
    {Type::Dust, "Dust", "dust"},
    {Type::Effect, "Production", "effect"},
    {Type::ExperienceBoostItem, Effect::UserBonusBattleExperience, "MoreExperience", "experienceBoost"},
    {Type::Experience, "Experience", "experience", 1},
    {Type::ExternalBuildingScrews, "Screws", "externalBuildingScrewsItem"},
    {Type::ExternalSlotActivator, Items::ExternalSlotActivatorItems, "PlaceKey", "annexSlotActivator"},
    {Type::FakeArmy, Effect::UserFakeArmy, "ArmyLarger", "fakeArmy"},
    {Type::GachaChest, Items::GachaChestItems, "Chest", "gachaChest"},
    {Type::GemChest, Items::GemChestItems, "GemChest", "gemChest", 900},
    {Type::GemRemoval, Items::GemRemovalItems, "GemTool", "gemRemoval", 1000},
    {Type::GemSlotKey, Items::SlotActivatorItems, "GemKey", "slotKey", 1100},
    {Type::GlobalQuestBonus, "Gift", ""},
    {Type::GeneralScroll, Items::GeneralScrollItems, "Scroll", "GeneralScrollsItem"},
    {Type::GeneralXPBoostScroll, Effect::GeneralXPBoost, "GeneralExperience", "GeneralXPBoostScrollsItem"},
    {Type::IncreasePowerItem, Effect::UserAttackPowerBonus, "Attack", "increasePowerItem-attack"},
    {Type::IncreasePowerItem, Effect::UserDefensePowerBonus, "Defence", "increasePowerItem-deffence"},
    {Type::IncreasePowerItem, Effect::UserAttackAndDefensePowerBonus, "AttackAndDefence",
     "increasePowerItem-attackAndDefence"},
    {Type::InventoryChest, Items::InventoryChestItems, "HeroChest", "inventoryChest", 500},
    {Type::InventoryChest, Items::InventoryItems, "HeroChest", "inventoryChest", 500},
    {Type::InventoryKey, Items::InventoryKeyItems, "Key", "inventoryKey", 600},
    {Type::InventoryItem, "HeroItem", "inventoryItem", 400},
    {Type::LevelUpPoints, Items::TroopsLevelUpPointsItems, "TroopsExperience", "levelUpPoints"},
    {Type::MiningBoostItem, Effect::DynamicMinesBonusMining, "Mining", "miningBoost"},
    {Type::Rating, "Points", ""},
    {Type::RedistributeTroopsUpgrade, Items::RedistributeTroopsTierUpgradePointsItems, "NewPlan",
     "redistributeTroopsUpgrade"},
    {Type::ResetDaily, Items::ResetDailyItems, "Quests", ""},
    {Type::ResourceBoost, Items::ResourceBoostItems, "Production", "resourceBoost-allRes"},
    {Type::ResourcePack, Items::ResourceItems, "Money", ""},
    {Type::Resources, "Money", ""},
    {Type::Robberies, Items::AdditionalRobberyItems, "Power", "robberies"},
    {Type::ScrewPack, Items::ExternalBuildingScrews, "Screws", "externalBuildingScrewsItem"},
    {Type::SectorDefenceItem, Effect::SectorDefensePowerBonus, "BaseDefence", "sectorDefence"},
    {Type::SectorSkinBonus, "Production", "effect"},
    {Type::SectorSkin, Items::TemporarySkin, "Camouflage", "SectorSkin", 25},
    {Type::SectorTeleport, Items::SectorTeleportItems, "Teleport", "directedSectorTeleport", 100},
    {Type::SectorUpgradeItem, Items::UpdateSectorItems, "Sector", "", 3000},
    {Type::Shields, Effect::UserFullProtection, "Shield", "shieldFullProtection"},
    {Type::Shields, Effect::UserProtectionIntelligence, "ScoutShield", "shieldIntelligenceProtection"},
    {Type::ShrinkArmy, "ArmySmaller", "shrinkarmy"},
    {Type::SkillImprovementItem, Items::GeneralSkillImprovementItems, "Skill", "skillImprovementItem"},
    {Type::SkillPoints, "Skill", "skillPoints", 700},
    {Type::TemporaryBreaker, Items::ItemDestroyerItems, "Breaker", "temporalBreaker"},
    {Type::TemporaryResearcher, Items::ResearcherItems, "Researcher", "temporalResearcher"},
    {Type::TemporaryWorker, Items::ConstructionWorkerItems, "Worker", "temporalWorker"},
    {Type::TournamentPoints, "Points", "tournamentPoints"},
    {Type::TowerBoostItem, Items::TowerBoostItems, "TowerTime", "towerBoostItem"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceInfantry, "TroopsExperience",
     "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceArmoured, "TroopsExperience",
     "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceArtillery, "TroopsExperience",
     "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceAerospace, "TroopsExperience",
     "battleExperienceIncreaser"},
    {Type::TroopsBoost, "MarchTime", "troopsBoost", 1500},
    {Type::TroopsHiringBoost, Items::TroopsHiringBoostItems, "TrainingTime", "troopsHiringBoost"},
    {Type::Troops, "Troops", "", 300},
    {Type::UpgradePack, Items::UpgradePackItems, "ConstructionItems", "", 800},
    {Type::VipActivator, Items::VipActivatorItems, "Vip", "vipActivator", 1200},
    {Type::VipPoints, "Vip", "vipPoints", 1400},
    {Type::VipPointsItem, Items::VipPointItems, "Vip", "vipPoints", 1300},
    {Type::WisdomPoints, "Skill", "wisdomPointsItem", 2},
    {Type::Worker, "Worker", "worker", 50},
    {Type::AdditionalExternalSlot, Effect::AdditionalExternalSlots, "Place", "temporaryAnnex"},
    {Type::TrainingSpeedBonusAir, Effect::AirTrainingBoost, "TrainingTime", "airTrainingBoost"},
    {Type::TrainingSpeedBonusArtillery, Effect::ArtilleryTrainingBoost, "TrainingTime", "artilleryTrainingBoost"},
    {Type::GeneralEnergyRefillItem, Items::GeneralsEnergyRefillItems, "Energy", "energyRefillItem"},
    {Type::AutoCompleteSpecialQuests, Items::AutoCompliteSpecialQuests, "Quests", "autocompleteWeeklyQuests"},
    {Type::DustPack, Items::DustItems, "Dust", "dust"},
    {Type::ScrewsBoost, Effect::ExternalSlotsRobberyResult, "MoreScrews", "screwsBoost"},
    {Type::BunkerTroopsCapacity, Effect::BunkerTroopsCapacity, "Bunker", "bunkerTroopsCapacity"},
    {Type::GeneralEnergy, "Energy", "generalEnergy"},
    {Type::GeneralsUnfreezeItem, Items::GeneralUnfreezeItems, "ReviveTime", "GeneralUnfreezeItem"},
    {Type::AllianceFlagItem, "Points", ""},
    {Type::AlliancePointsItem, "Points", "alliancePointsItem"},
};

/// The items that are shown after all others, in this order. If an item has a `Weight` in `Texts` below, that weight
/// decides instead, so don't add such items here.
static constexpr int32_t LateItems[] = {
    10002, 10003, 10054, 10004,                                                   // new daily quests
    11107, 11106, 11105, 11104, 11103, 11102, 11101, 11100, 11110, 11111, 11112,  // shields
    11720, 11721, 11722, 11723,                                                   // defence
    11732, 11730, 11731,                                                          // mining
    11510, 11509, 11508, 11507, 11514, 11513, 11512, 11511,                       // power
    8051, 8050, 8001, 8000,                                                       // upkeep
};

/// The name and the description of a certain resource or item, if the text for its type is too general.
struct TrophyText {
    // `ResourcePack` doesn't belong here, because `FindText` looks up such packs as `Resources`. A
    // row with that type would never be found.
    TrophyTypes Type;
    // What the id counts depends on the type. For `Resources`, 1 is uranium, while for `Rating`, 1
    // stands for the points of a defender.
    int32_t Id;
    // This is a complete key, unlike `Description`. If it is null, `NameKey` builds the key from
    // the type.
    const char* Name;
    // This is only the end of the key, because `DescriptionKey` puts "trophyItems-description-"
    // before it. If it is null, the description of the row in `Kinds` is used.
    const char* Description;
    // 0 means that the entry has no weight of its own. `WeightOf` then goes on to `LateItems` and
    // to the weight of the type.
    int32_t Weight = 0;
    // If this is null, the icon keeps the picture of its row in `Kinds`.
    const char* Picture = nullptr;
};
// Each pair of type and id should appear once, because the search stops at the first match. The
// weights of the common resources also place the packs of these resources: uranium has 1800, so a
// pack of uranium gets 1900. Keep these weights from 1800 to 1899, so that all packs still come
// after all common resources. The boosts for resources use 1699 to 1702 and so stay between the
// speed-ups, which end at 1620, and the resources.
static constexpr TrophyText Texts[] = {
    {Type::Resources, 0, "forms-radar-resourceType-money", "resources-money", 1802},
    {Type::Resources, 1, "forms-radar-resourceType-uranium", "resources-uranium", 1800},
    {Type::Resources, 2, "forms-radar-resourceType-titanite", "resources-titanite", 1801},
    {Type::Resources, 3, "forms-radar-resourceType-goldMoney", "resources-goldMoney", 10},
    {Type::Resources, 4, "forms-radar-resourceType-biochips", "resources-biochips", 1803},
    {Type::Resources, 6, "forms-blackMarket-protoCrystalsTabName", "resources-blackCrystals", 20},
    {Type::Resources, 11, "forms-radar-resourceType-constructionItems", "resources-constructionItems", 25},
    {Type::Resources, 16, "forms-radar-resourceType-topazes", "resources-topazes", 10},
    {Type::Resources, 17, "forms-radar-resourceType-futurePlasma", "resources-futurePlasma", 10},
    {Type::DragonResources, 0, "common-dragonResources-jade", "dragonResources-jade", 0, "Jade"},
    {Type::DragonResources, 1, "common-dragonResources-ruby", "dragonResources-ruby", 0, "Ruby"},
    {Type::DragonResources, 2, "common-dragonResources-opal", "dragonResources-opal", 0, "Opal"},
    {Type::AllianceResources, 0, "trophyItems-name-allianceCash", "allianceResources-cash"},
    {Type::AllianceResources, 1, "trophyItems-name-allianceTechPoints", "allianceResources-techPoints", 0,
     "Researcher"},
    {Type::Rating, 0, nullptr, "ratingPointsAttacker"},
    {Type::Rating, 1, nullptr, "ratingPointsDefender"},
    {Type::Rating, 2, nullptr, "ratingPointsRobber"},
    {Type::Rating, 3, nullptr, "ratingPointsRaids"},
    {Type::Rating, 4, nullptr, "ratingPointsFutureRaids"},
    {Type::SectorUpgradeItem, 1, nullptr, "renameSectorItem", 0, "Name"},
    {Type::SectorUpgradeItem, 2, nullptr, "changeAvatarItem", 0, "Portrait"},
    {Type::SectorUpgradeItem, 3, nullptr, "selectCharacterItem", 0, "Portrait"},
    {Type::ResetDaily, 1, nullptr, "resetDailyIndividual"},
    {Type::ResetDaily, 2, nullptr, "resetDailyAlliance"},
    {Type::ResetDaily, 3, nullptr, "resetDailyVip"},
    {Type::UpgradePack, 0, nullptr, "upgradePack-buildings", 0, "Plan"},
    {Type::UpgradePack, 100, nullptr, "upgradePack-negotiation1", 0, "Formula1"},
    {Type::UpgradePack, 101, nullptr, "upgradePack-negotiation2", 0, "Formula2"},
    {Type::SectorTeleport, 1, nullptr, "randomSectorTeleport"},
    {Type::ResourceBoost, 0, nullptr, "resourceBoost-uranium", 1700, "MoreUranium"},
    {Type::ResourceBoost, 1, nullptr, "resourceBoost-titanite", 1701, "MoreTitanite"},
    {Type::ResourceBoost, 2, nullptr, "resourceBoost-money", 1702, "MoreMoney"},
    {Type::ResourceBoost, 3, nullptr, "resourceBoost-allRes", 1699},
    {Type::ResourceBoost, 8, nullptr, "resourceBoost-futurePlasma", 0, "MoreFuturePlasma"},
    {Type::ResourceBoost, 9, nullptr, "resourceBoost-futurePlasma", 0, "MoreFuturePlasma"},
    {Type::GachaChest, 18000, nullptr, "gachaChest-stone", 0, "ChestStone"},
    {Type::GachaChest, 18001, nullptr, "gachaChest-bronze", 0, "ChestBronze"},
    {Type::GachaChest, 18002, nullptr, "gachaChest-silver", 0, "ChestSilver"},
    {Type::GachaChest, 18003, nullptr, "gachaChest-gold", 0, "ChestGolden"},
    {Type::GachaChest, 18004, nullptr, "gachaChest-platinum", 0, "ChestPlatinum"},
    {Type::GeneralScroll, 1, nullptr, "GeneralScrollsItem-firstTier", 0, "ScrollCommon"},
    {Type::GeneralScroll, 2, nullptr, "GeneralScrollsItem-firstTier", 0, "ScrollCommon"},
    {Type::GeneralScroll, 3, nullptr, "GeneralScrollsItem-firstTier", 0, "ScrollCommon"},
    {Type::GeneralScroll, 4, nullptr, "GeneralScrollsItem-secondTier", 0, "ScrollRare"},
    {Type::GeneralScroll, 5, nullptr, "GeneralScrollsItem-thirdTier", 0, "ScrollBest"},
    {Type::SkillImprovementItem, 1, nullptr, "skillImprovementItem-rareness-normal"},
    {Type::SkillImprovementItem, 2, nullptr, "skillImprovementItem-rareness-magical"},
    {Type::SkillImprovementItem, 3, nullptr, "skillImprovementItem-rareness-rare"},
    {Type::SkillImprovementItem, 4, nullptr, "skillImprovementItem-rareness-epic"},
    {Type::SkillImprovementItem, 5, nullptr, "skillImprovementItem-rareness-legendary"},
    {Type::AutoCompleteSpecialQuests, 20100, nullptr, "autocompleteDailyQuests"},
    {Type::InventoryChest, 1058, "forms-formHero_inventoryItemSealed_typeCaldrin", nullptr},
    {Type::InventoryChest, 1062, "forms-formHero_inventoryItemSealed_typeOrks", nullptr},
    {Type::InventoryChest, 1065, "forms-formHero_inventoryItemSealed_typeThornvale", nullptr},
    {Type::InventoryChest, 1070, "forms-formHero_inventoryItemSealed_typeDragons", nullptr},
};

/// Pictures for effects. Effects that aren't in the list use the picture of their type.
static constexpr std::pair<Effect, const char*> EffectPictures[] = {
    {Effect::UserFullProtection, "Shield"},
    {Effect::UserProtectionIntelligence, "ScoutShield"},
    {Effect::UserAutoMoveTroopsBunker, "Bunker"},
    {Effect::SectorDefensePowerBonus, "BaseDefence"},
    {Effect::UserAttackPowerBonus, "Attack"},
    {Effect::UserDefensePowerBonus, "Defence"},
    {Effect::UserAttackAndDefensePowerBonus, "AttackAndDefence"},
    {Effect::DynamicMinesBonusMining, "Mining"},
    {Effect::UserBonusBattleExperience, "MoreExperience"},
    {Effect::ExperienceBonus, "MoreExperience"},
    {Effect::UserFakeArmy, "ArmyLarger"},
    {Effect::ResearchAcceleration, "Research"},
    {Effect::InfantryTrainingBoost, "TrainingTime"},
    {Effect::ArmoredTrainingBoost, "TrainingTime"},
    {Effect::ArtilleryTrainingBoost, "TrainingTime"},
    {Effect::AirTrainingBoost, "TrainingTime"},
    {Effect::AllTroopsTrainingSpeed, "TrainingTime"},
    {Effect::DragonSectorDefenceBonus, "BaseDefence"},
    {Effect::MoneyProduction, "MoreMoney"},
    {Effect::TitaniteProduction, "MoreTitanite"},
    {Effect::UraniumProduction, "MoreUranium"},
    {Effect::MoneyMiningBoost, "MoreMoney"},
    {Effect::TitaniteMiningBoost, "MoreTitanite"},
    {Effect::UraniumMiningBoost, "MoreUranium"},
    {Effect::FuturePlasmaMiningBoost, "MoreFuturePlasma"},
    {Effect::TroopsSpeedBoost, "MarchTime"},
    {Effect::TemporarySectorSkin, "Camouflage"},
    {Effect::ItemsDustBonus, "MoreDust"},
    {Effect::InventoryItemInstantPowdering, "Breaker"},
    {Effect::ItemsPowderingAcceleration, "Breaker"},
    {Effect::ReduceCreditsConsumption, "Upkeep"},
    {Effect::TroopsCreditsConsumptionBonus, "Upkeep"},
    {Effect::MoneyConsumptionReduce, "Upkeep"},
    {Effect::CooperativeAttackOffenceBonus, "JointAttack"},
    {Effect::TroopsTierBattleExperienceInfantry, "TroopsExperience"},
    {Effect::TroopsTierBattleExperienceArmoured, "TroopsExperience"},
    {Effect::TroopsTierBattleExperienceArtillery, "TroopsExperience"},
    {Effect::TroopsTierBattleExperienceAerospace, "TroopsExperience"},
    {Effect::GeneralXPBoost, "GeneralExperience"},
    {Effect::ExternalSlotsRobberyResult, "MoreScrews"},
    {Effect::AdditionalExternalSlots, "Place"},
    {Effect::BunkerTroopsCapacity, "Bunker"},
    {Effect::AdditionalRobberies, "Power"},
    {Effect::RobberedResourcesBonus, "MoreMoney"},
    {Effect::PriotirisedRobberyResource, "MoreMoney"},
};

// The span refers to the constant table itself, so it stays valid for the whole run of the program
// and its elements can be used with `OrderAmongEqualWeights`.
std::span<const TrophyKind> TrophyKind::All() noexcept { return Kinds; }

// Returns the first row of the type. The type must have a row in `Kinds`, because the result of
// the search is dereferenced directly. For a type with several rows, such as `IncreasePowerItem`,
// this overload can't tell the effects apart and returns the row for attack. Use the overload for
// items if the effect matters.
const TrophyKind& TrophyKind::Of(vantrel::TrophyTypes type) {
    return *std::ranges::find(Kinds, type, &TrophyKind::Type);
}

/// Usually the item's type or effect decides how it is shown.
const TrophyKind* TrophyKind::Of(const BlackMarketItem& item) {
    // The cases before the search depend on values that a row can't express, such as a time, a
    // layer or a power. They must stay before it, since the search would otherwise return the
    // general row for the item's type or effect.
    const auto itemType = item.ItemTypeId();
    // In `Kinds`, this type stands for rewards that aren't items. The search below would find one of them by mistake.
    if (itemType == Items::ItemsWithoutData) return nullptr;
    // `BoostData` is read only for this item type. The time is checked before the layer, so an
    // item with the time 0 counts as a march boost even if it is for the future city. A speed-up
    // that passes both checks goes on to the search and finds the row of `TimeBoost`.
    if (itemType == Items::BoostItems) {
        // A speed-up saves the time `TimeSeconds`. A speed-up with the time 0 makes a march faster instead. Speed-ups
        // for the future city have no icon.
        if (item.BoostData->TimeSeconds <= 0) return &Of(Type::TroopsBoost);
        if (item.BoostData->ApplicableForLayer == SceneLayer::Future) return nullptr;
    }
    // `EffectData` is read only for effect items. Other items get `None`, so that they match only
    // rows without an effect.
    const auto effect = itemType == Items::EffectItems ? item.EffectData->TypeId : Effect::None;
    // If the power is below 100%, the item makes the army look smaller instead of larger.
    if (effect == Effect::UserFakeArmy && Known(item.EffectData->Power) < 100) return &Of(Type::ShrinkArmy);
    // Both values have to match. All effect items have the same item type, so only the effect
    // separates, for example, the shield against scouts from the full protection. An effect item
    // whose effect has no row isn't matched by its item type alone.
    const auto kind = std::ranges::find_if(
        Kinds, [&](const TrophyKind& known) { return known.Items == itemType && known.Effect == effect; });
    // Null means that there is no row for this item. Unlike the overload for types, this one can
    // fail, so it returns a pointer that the caller has to check.
    return kind == std::end(Kinds) ? nullptr : kind;
}

// The result is the distance from the start of the table, so the first row gives 0 and the second
// gives 1. This works only for the rows of `Kinds` themselves. For a copy of a row, the
// subtraction would involve a pointer outside the table, and its result would be undefined. So
// pass rows on by reference or pointer.
int32_t TrophyKind::OrderAmongEqualWeights() const noexcept { return static_cast<int32_t>(this - Kinds); }

/// Returns the special texts for this icon, or null if it has none.
static const TrophyText* FindText(Type type, int32_t id) {
    // A pack shares the texts, picture and weight of the resource that it contains. This changes
    // only the local copy of the type, so the calling method can still tell a pack from the
    // resource itself.
    if (type == Type::ResourcePack) type = Type::Resources;
    // The id alone isn't enough, because the ids of different types overlap. For example, 1 occurs
    // for `Resources`, `Rating` and `GeneralScroll`.
    const auto text =
        std::ranges::find_if(Texts, [&](const TrophyText& known) { return known.Type == type && known.Id == id; });
    return text == std::end(Texts) ? nullptr : text;
}

// Returns a key for a text, not the text itself. For `InventoryChest`, the id 1058 gives the name
// from `Texts`, while an id without an entry gives the general key of the type.
String TrophyKind::NameKey(int32_t id) const {
    const auto text = FindText(Type, id);
    // An entry can exist without a name, so finding it isn't enough. The entries for `Rating`, for
    // example, only replace the description. The general key uses the type of this row, so a pack
    // of a resource without an entry is still named as a `ResourcePack`.
    return text && text->Name ? String(text->Name) : Format("trophyItems-name-{0}", Type);
}

// For `ResourceBoost`, the id 8 gives "trophyItems-description-resourceBoost-futurePlasma". The id
// 5 has no entry, so it gives "trophyItems-description-resourceBoost-allRes" from the row. Some
// rows, for example the one for `Resources`, have an empty description. They rely on `Texts` for
// the end of the key.
String TrophyKind::DescriptionKey(int32_t id) const {
    const auto text = FindText(Type, id);
    return Format("trophyItems-description-{0}", text && text->Description ? text->Description : Description);
}

// Looks for the most specific picture first: the one for the effect, then the one in `Texts`, and
// finally the one of the row. The result points to a string literal, so the caller doesn't own it
// and it never expires.
const char* TrophyKind::PictureOf(int32_t id) const {
    // For these two types, the id is the number of an effect. For other types it means something
    // else, so comparing it with `EffectPictures` could give a wrong picture by chance. An effect
    // that isn't in that list ends up with the picture "Production" of its row. The full name
    // `EffectTypeId` is needed here because the member `Effect` hides the alias.
    if (Type == TrophyTypes::Effect || Type == TrophyTypes::SectorSkinBonus)
        for (const auto& [effect, picture] : EffectPictures)
            if (effect == EffectTypeId{id}) return picture;
    const auto text = FindText(Type, id);
    // The entry for jade, for example, replaces the general picture "Topazes" with "Jade". The
    // entry for money has no picture, so the row's picture "Money" remains.
    return text && text->Picture ? text->Picture : Picture;
}

// Icons with a greater weight come later. The sources are tried in a fixed order: the ids of
// speed-ups, then a weight in `Texts`, then `LateItems`, and finally the weight of the row. The
// first one that applies decides.
int32_t TrophyKind::WeightOf(int32_t id) const {
    // The first `Type` is the member of this row. Before `::`, the language looks only for types
    // and namespaces, so the second one is the alias for `TrophyTypes`.
    if (Type == Type::TimeBoost) {
        // The ids of speed-ups increase with their time, so they already have the right order.
        constexpr int32_t FirstSpeedUpId = 300, LastSpeedUpId = 319, FirstSpeedUpWeight = 1601;
        // The id 300 gets the weight 1601 and the id 319 gets 1620. This keeps speed-ups after
        // `TroopsBoost` with 1500 and before the boosts for resources, which start at 1699. If the
        // range is extended, the last weight must stay below 1699 to keep this order. An id
        // outside the range gets 0, and neither `Texts` nor `LateItems` is searched for it.
        return id >= FirstSpeedUpId && id <= LastSpeedUpId ? FirstSpeedUpWeight + id - FirstSpeedUpId : 0;
    }
    // The weight is checked as well, because many entries only change a text or a picture. With
    // the weight 0, they must not end the search here.
    if (const auto text = FindText(Type, id); text && text->Weight) {
        // The common resources, for example money and uranium, have weights from 1800 in `Texts`. A reward can also
        // contain an item with a pack of these resources. Such packs come after the resources themselves.
        constexpr int32_t CommonResources = 1800, Later = 100;
        // `Type` is still `ResourcePack` here, because `FindText` changed only its own copy. A
        // pack of money gets 1802 + 100 = 1902. A pack of gold money keeps the weight 10, which is
        // below 1800, so it stays as far ahead as the resource itself.
        const bool isCommonPack = Type == Type::ResourcePack && text->Weight >= CommonResources;
        return text->Weight + (isCommonPack ? Later : 0);
    }
    // Most rewards have the weight of their type. `LateItems` come after them, in the order of that list. So their
    // weights are very high.
    constexpr int32_t FirstLateWeight = 10'000'001;
    // Only the id is compared, not the type. A number in this list therefore affects any kind of
    // reward that gets this far with the same id.
    const auto late = std::ranges::find(LateItems, id);
    // The item 10002 is the first in the list and gets 10000001. The item 8000 is the last of 34
    // and gets 10000034. The buffs and debuffs for alliances have weights from 10000401 in
    // `Kinds`, so they come even later. The list can grow to 400 items before its weights reach
    // theirs.
    return late == std::end(LateItems) ? Weight : FirstLateWeight + static_cast<int32_t>(late - LateItems);
}

}
