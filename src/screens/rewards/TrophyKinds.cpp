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

static constexpr TrophyKind Kinds[] = {
    {Type::Fortification, Items::FortificationPack, "Shield", ""},
    {Type::AdditionalRaidLocationsItem, Items::AdditionalRaidLocationsItems, "Scroll", "extraRaidLocationItem"},
    {Type::AllianceBuffItem, "Power", "allianceBuffItem", 10000401},
    {Type::AllianceCityTeleportItem, Items::AllianceCityTeleportItems, "Teleport", "allianceCityTeleportItem"},
    {Type::AllianceDebuffProtectionItem, "Shield", "allianceDebuffProtectionItem", 10000403},
    {Type::AllianceDebuffItem, "Power", "allianceDebuffItem", 10000402},
    {Type::AllianceResources, "Money", ""},
    {Type::Antigen, "Points", "antigen", 2000},
    {Type::AutoMoveTroopsBunkerItem, Effect::UserAutoMoveTroopsBunker, "Shield", "autoMoveTroopsBunker"},
    {Type::CancelUnitItem, Items::CancelUnitItems, "Time", "cancelUnit"},
    {Type::ConstructionBlocks, Items::ConstructionPointItems, "ConstructionItems", "constructionBlocks"},
    {Type::TimeBoost, Items::BoostItems, "Time", "timeBoost"},
    {Type::ConsumptionReduce, Items::ResourceConsumptionItems, "Production", "consumptionReduce"},
    {Type::CooperativeAttackAllSlotsOpener, Items::CooperativeAttackSlotsOpener, "Key", "cooperativeAttackAllSlotsOpener"},
    {Type::CooperativeAttackBoostEffectItem, Effect::CooperativeAttackOffenceBonus, "Power", "jointAttackContinuousBoost"},
    {Type::CooperativeAttackBoostItem, Items::CooperativeAttackIncreasePowerItems, "Power", "jointAttackBoost"},
    {Type::DiscardSkill, Items::DiscardSkillItems, "Skill", "discardSkill", 200},
    {Type::DragonPoints, "Points", "dragonPoints"},
    {Type::DragonResources, "Topazes", ""},
    {Type::Dust, "Dust", "dust"},
    {Type::Effect, "Production", "effect"},
    {Type::ExperienceBoostItem, Effect::UserBonusBattleExperience, "Experience", "experienceBoost"},
    {Type::Experience, "Experience", "experience", 1},
    {Type::ExternalBuildingScrews, "ConstructionItems", "externalBuildingScrewsItem"},
    {Type::ExternalSlotActivator, Items::ExternalSlotActivatorItems, "Key", "annexSlotActivator"},
    {Type::FakeArmy, Effect::UserFakeArmy, "Troops", "fakeArmy"},
    {Type::GachaChest, Items::GachaChestItems, "Chest", "gachaChest"},
    {Type::GemChest, Items::GemChestItems, "Chest", "gemChest", 900},
    {Type::GemRemoval, Items::GemRemovalItems, "Biochips", "gemRemoval", 1000},
    {Type::GemSlotKey, Items::SlotActivatorItems, "Key", "slotKey", 1100},
    {Type::GlobalQuestBonus, "Gift", ""},
    {Type::GeneralScroll, Items::GeneralScrollItems, "Scroll", "GeneralScrollsItem"},
    {Type::GeneralXPBoostScroll, Effect::GeneralXPBoost, "Experience", "GeneralXPBoostScrollsItem"},
    {Type::IncreasePowerItem, Effect::UserAttackPowerBonus, "Power", "increasePowerItem-attack"},
    {Type::IncreasePowerItem, Effect::UserDefensePowerBonus, "Power", "increasePowerItem-deffence"},
    {Type::IncreasePowerItem, Effect::UserAttackAndDefensePowerBonus, "Power", "increasePowerItem-attackAndDefence"},
    {Type::InventoryChest, Items::InventoryChestItems, "Chest", "inventoryChest", 500},
    {Type::InventoryChest, Items::InventoryItems, "Chest", "inventoryChest", 500},
    {Type::InventoryKey, Items::InventoryKeyItems, "Key", "inventoryKey", 600},
    {Type::InventoryItem, "Shield", "inventoryItem", 400},
    {Type::LevelUpPoints, Items::TroopsLevelUpPointsItems, "Points", "levelUpPoints"},
    {Type::MiningBoostItem, Effect::DynamicMinesBonusMining, "Production", "miningBoost"},
    {Type::Rating, "Points", ""},
    {Type::RedistributeTroopsUpgrade, Items::RedistributeTroopsTierUpgradePointsItems, "Scroll", "redistributeTroopsUpgrade"},
    {Type::ResetDaily, Items::ResetDailyItems, "Time", ""},
    {Type::ResourceBoost, Items::ResourceBoostItems, "Production", "resourceBoost-allRes"},
    {Type::ResourcePack, Items::ResourceItems, "Money", ""},
    {Type::Resources, "Money", ""},
    {Type::Robberies, Items::AdditionalRobberyItems, "Power", "robberies"},
    {Type::ScrewPack, Items::ExternalBuildingScrews, "ConstructionItems", "externalBuildingScrewsItem"},
    {Type::SectorDefenceItem, Effect::SectorDefensePowerBonus, "Shield", "sectorDefence"},
    {Type::SectorSkinBonus, "Production", "effect"},
    {Type::SectorSkin, Items::TemporarySkin, "Camouflage", "SectorSkin", 25},
    {Type::SectorTeleport, Items::SectorTeleportItems, "Teleport", "directedSectorTeleport", 100},
    {Type::SectorUpgradeItem, Items::UpdateSectorItems, "Sector", "", 3000},
    {Type::Shields, Effect::UserFullProtection, "Shield", "shieldFullProtection"},
    {Type::Shields, Effect::UserProtectionIntelligence, "Shield", "shieldIntelligenceProtection"},
    {Type::ShrinkArmy, "Troops", "shrinkarmy"},
    {Type::SkillImprovementItem, Items::GeneralSkillImprovementItems, "Skill", "skillImprovementItem"},
    {Type::SkillPoints, "Skill", "skillPoints", 700},
    {Type::TemporalBreaker, Items::ItemDestroyerItems, "Time", "temporalBreaker"},
    {Type::TemporalResearcher, Items::ResercherItems, "Worker", "temporalResearcher"},
    {Type::TemporalWorker, Items::ConstructionWorkerItems, "Worker", "temporalWorker"},
    {Type::TournamentPoints, "Points", "tournamentPoints"},
    {Type::TowerBoostItem, Items::TowerBoostItems, "Time", "towerBoostItem"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceInfantry, "Experience", "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceArmoured, "Experience", "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceArtillery, "Experience", "battleExperienceIncreaser"},
    {Type::TroopsBattleExperience, Effect::TroopsTierBattleExperienceAerospace, "Experience", "battleExperienceIncreaser"},
    {Type::TroopsBoost, "Time", "troopsBoost", 1500},
    {Type::TroopsHiringBoost, Items::TroopsHiringBoostItems, "Time", "troopsHiringBoost"},
    {Type::Troops, "Troops", "", 300},
    {Type::UpgradePack, Items::UpgradePackItems, "ConstructionItems", "", 800},
    {Type::VipActivator, Items::VipActivatorItems, "Vip", "vipActivator", 1200},
    {Type::VipPoints, "Vip", "vipPoints", 1400},
    {Type::VipPointsItem, Items::VipPointItems, "Vip", "vipPoints", 1300},
    {Type::WisdomPoints, "Skill", "wisdomPointsItem", 2},
    {Type::Worker, "Worker", "worker", 50},
    {Type::AdditionalExternalSlot, Effect::AdditionalExternalSlots, "Place", "temporaryAnnex"},
    {Type::TrainingSpeedBonusAir, Effect::AirTrainingBoost, "Time", "airTrainingBoost"},
    {Type::TrainingSpeedBonusArtillery, Effect::ArtilleryTrainingBoost, "Time", "artilleryTrainingBoost"},
    {Type::GeneralEnergyRefillItem, Items::GeneralsEnergyRefillItems, "Power", "energyRefillItem"},
    {Type::AutoCompleteSpecialQuests, Items::AutoCompliteSpecialQuests, "Scroll", "autocompleteWeeklyQuests"},
    {Type::DustPack, Items::DustItems, "Dust", "dust"},
    {Type::ScrewsBoost, Effect::ExternalSlotsRobberyResult, "Production", "screwsBoost"},
    {Type::BunkerTroopsCapacity, Effect::BunkerTroopsCapacity, "Shield", "bunkerTroopsCapacity"},
    {Type::GeneralEnergy, "Power", "generalEnergy"},
    {Type::GeneralsUnfreezeItem, Items::GeneralUnfreezeItems, "Time", "GeneralUnfreezeItem"},
    {Type::AllianceFlagItem, "Points", ""},
    {Type::AlliancePointsItem, "Points", "alliancePointsItem"},
};

/// Items that come after all that has a weight, in this order.
static constexpr int32_t LateItems[] = {
    10002, 10003, 10054, 10004,                                                   // daily quests anew
    11107, 11106, 11105, 11104, 11103, 11102, 11101, 11100, 11110, 11111, 11112,  // shields
    11720, 11721, 11722, 11723,                                                   // defence
    11732, 11730, 11731,                                                          // mining
    11510, 11509, 11508, 11507, 11514, 11513, 11512, 11511,                       // power
    8051, 8050, 8001, 8000,                                                       // upkeep
};

/// Where the kind alone doesn't tell enough.
struct TrophyText {
    TrophyTypes Type;
    int32_t Id;
    const char* Name;
    const char* Description;
    int32_t Weight = 0;
    const char* Picture = nullptr;
};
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
    {Type::DragonResources, 0, "common-dragonResources-jade", "dragonResources-jade"},
    {Type::DragonResources, 1, "common-dragonResources-ruby", "dragonResources-ruby"},
    {Type::DragonResources, 2, "common-dragonResources-opal", "dragonResources-opal"},
    {Type::AllianceResources, 0, "trophyItems-name-allianceCash", "allianceResources-cash"},
    {Type::AllianceResources, 1, "trophyItems-name-allianceTechPoints", "allianceResources-techPoints"},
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
    {Type::UpgradePack, 0, nullptr, "upgradePack-buildings"},
    {Type::UpgradePack, 100, nullptr, "upgradePack-negotiation1"},
    {Type::UpgradePack, 101, nullptr, "upgradePack-negotiation2"},
    {Type::SectorTeleport, 1701, nullptr, "randomSectorTeleport"},
    {Type::ResourceBoost, 0, nullptr, "resourceBoost-uranium", 1700},
    {Type::ResourceBoost, 1, nullptr, "resourceBoost-titanite", 1701},
    {Type::ResourceBoost, 2, nullptr, "resourceBoost-money", 1702},
    {Type::ResourceBoost, 3, nullptr, "resourceBoost-allRes", 1699},
    {Type::ResourceBoost, 8, nullptr, "resourceBoost-futurePlasma"},
    {Type::ResourceBoost, 9, nullptr, "resourceBoost-futurePlasma"},
    {Type::GachaChest, 18000, nullptr, "gachaChest-stone"},
    {Type::GachaChest, 18001, nullptr, "gachaChest-bronze"},
    {Type::GachaChest, 18002, nullptr, "gachaChest-silver"},
    {Type::GachaChest, 18003, nullptr, "gachaChest-gold"},
    {Type::GachaChest, 18004, nullptr, "gachaChest-platinum"},
    {Type::GeneralScroll, 1, nullptr, "GeneralScrollsItem-firstTier"},
    {Type::GeneralScroll, 2, nullptr, "GeneralScrollsItem-firstTier"},
    {Type::GeneralScroll, 3, nullptr, "GeneralScrollsItem-firstTier"},
    {Type::GeneralScroll, 4, nullptr, "GeneralScrollsItem-secondTier"},
    {Type::GeneralScroll, 5, nullptr, "GeneralScrollsItem-thirdTier"},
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

std::span<const TrophyKind> TrophyKind::All() noexcept { return Kinds; }

const TrophyKind& TrophyKind::Of(vantrel::TrophyTypes type) {
    return *std::ranges::find(Kinds, type, &TrophyKind::Type);
}

const TrophyKind* TrophyKind::Of(const BlackMarketItem& item) {
    const auto items = item.ItemTypeId();
    if (items == Items::BoostItems && item.BoostData->TimeSeconds <= 0) return &Of(Type::TroopsBoost);
    if (items == Items::BoostItems && item.BoostData->ApplicableForLayer == SceneLayer::Future) return nullptr;
    const auto effect = items == Items::EffectItems ? item.EffectData->TypeId : Effect::None;
    if (effect == Effect::UserFakeArmy && Known(item.EffectData->Power) < 100) return &Of(Type::ShrinkArmy);
    const auto kind = std::ranges::find_if(
        Kinds, [&](const TrophyKind& known) { return known.Items == items && known.Effect == effect; });
    return items == Items::ItemsWithoutData || kind == std::end(Kinds) ? nullptr : kind;
}

int32_t TrophyKind::Place() const noexcept { return static_cast<int32_t>(this - Kinds); }

/// Null when there is none.
static const TrophyText* FindText(Type type, int32_t id) {
    if (type == Type::ResourcePack) type = Type::Resources;
    const auto text =
        std::ranges::find_if(Texts, [&](const TrophyText& known) { return known.Type == type && known.Id == id; });
    return text == std::end(Texts) ? nullptr : text;
}

String TrophyKind::NameKey(int32_t id) const {
    const auto text = FindText(Type, id);
    return text && text->Name ? String(text->Name) : Format("trophyItems-name-{0}", Type);
}

String TrophyKind::DescriptionKey(int32_t id) const {
    const auto text = FindText(Type, id);
    return Format("trophyItems-description-{0}", text && text->Description ? text->Description : Description);
}

const char* TrophyKind::PictureOf(int32_t id) const {
    const auto text = FindText(Type, id);
    return text && text->Picture ? text->Picture : Picture;
}

int32_t TrophyKind::WeightOf(int32_t id) const {
    constexpr int32_t FirstBoost = 300, LastBoost = 319, Late = 10'000'001;
    if (Type == Type::TimeBoost) return id >= FirstBoost && id <= LastBoost ? 1601 + id - FirstBoost : 0;
    if (const auto text = FindText(Type, id); text && text->Weight) return text->Weight;
    const auto late = std::ranges::find(LateItems, id);
    return late == std::end(LateItems) ? Weight : Late + static_cast<int32_t>(late - LateItems);
}

}
