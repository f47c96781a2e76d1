/*
 * Turns a market category into the rows that the screen shows, each with an item and the number
 * the player has. A category is first translated into a list of kinds, which are sets of small
 * rules held as plain function pointers. `GetItems` then walks the static items of each kind,
 * drops those that the rules or the view exclude, sorts the rest and appends them, so the order of
 * the kinds is also the order on the screen. Items with equal effects but different ids are
 * counted together through `DoTheSame`. Nothing is cached here: results are computed from the
 * static data, the feature settings and the guarded player data passed in.
 */
#include "screens/market/BlackMarketItemsProvider.h"

#include <cmath>
#include <vector>

#include "base/Number.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/army/StaticTroopsTiersData.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/army/TroopsTierObjLevelInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/GemWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/VipWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/MarketStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/profile/InventoryHelper.h"

namespace vantrel {

using Type = BlackMarketItemTypeId;
using Item = BlackMarketItem;
using Guard = UserReadGuard;

/// A group of items in a category. The items of a group are sorted and hidden by the same rules.
struct Kind {
    // Key for the lookup in the static data. The callbacks below read type-specific data such as
    // `BoostData` without a null check, so a kind may use them only if its items carry that data.
    Type ItemType;
    /// Returns true for items that belong to this kind. If null, all items of `ItemType` belong to it.
    bool (*Contains)(const Item& item) = nullptr;
    /// Returns the number by which the items are sorted in ascending order.
    double (*Order)(const Item& item) = [](const Item& item) -> double { return item.Id; };
    /// Returns false if the feature for which these items are used isn't available. The items are then hidden, even if
    /// the player owns some.
    bool (*IsOpen)(const Guard& user) = nullptr;
    /// Returns false if the player has no use for another one of these items. The market then doesn't sell them.
    bool (*IsUseful)(const Guard& user, const Item& item) = nullptr;
    /// True for chests that the market doesn't sell. `GetItems` then lists only the chests that the player owns. Each
    /// chest has its own row, because chests expire at different times.
    bool HasOwnRows = false;
    /// If true, the market also lists an item that has no price of its own, as long as an offer in the shop contains
    /// it.
    bool IsInOffers = false;
};

// Checks for missing effect data, so it can be called for any item. The sorting helpers below
// don't check and need items of a matching type.
static bool IsEffect(const Item& item, EffectTypeId type) { return item.EffectData && item.EffectData->TypeId == type; }
static double PowerOf(const Item& item) { return item.EffectData->Power.value_or(0); }
static double TimeOf(const Item& item) { return item.EffectData->TimeSeconds; }
static double BoostTimeOf(const Item& item) { return item.BoostData->TimeSeconds; }
// Negating the id puts the newest numbers first: ids 5 and 9 give the keys -5 and -9, so 9 is
// listed before 5.
static double BackwardsById(const Item& item) { return -item.Id; }
// Items without a price use their id as the key, on the same scale as prices. An item with id 300
// and no price therefore stands between items that cost 299 and 301 gold. The check also keeps
// `OriginalPrice` from being read when there is no price.
static double ByPrice(const Item& item) { return item.HasPrice() ? item.OriginalPrice()->GoldMoney : item.Id; }

/// Returns the type of resource in a pack. If the pack contains several types, returns the one that comes first in the
/// list below.
static ResourceTypeId ContentOf(const Resources& resources) {
    using enum ResourceTypeId;
    // The order decides where a mixed pack is shown. A pack with both uranium and money counts as
    // money, because money is tested first, so it appears in one kit category and not in two.
    for (const auto type :
         {Money, Uranium, GoldMoney, BlackCrystals, Biochips, Titanite, FuturePlasma, ConstructionItems})
        if (resources.FromType(type) > 0) return type;
    // A pack with none of the listed resources is treated as money and so ends up among the money
    // kits.
    return Money;
}
static double AmountOf(const Item& item) { return item.ResourcesData->Resources->GetAny(); }
template <ResourceTypeId type>
static Kind Kit() {
    // `type` is a template argument because `Contains` is a plain function pointer. A lambda that
    // captured a runtime value couldn't be converted to it.
    return {.ItemType = Type::ResourceItems,
            .Contains = [](const Item& item) { return ContentOf(*item.ResourcesData->Resources) == type; },
            .Order = AmountOf};
}
template <EffectTypeId type>
static bool Gives(const Item& item) {
    // Gives `IsEffect` the signature that `Contains` needs by fixing the effect type at compile
    // time.
    return IsEffect(item, type);
}

// The conditions that take an item they ignore are meant for `IsUseful`, which stops only the
// sale. Those that take just the guard fit `IsOpen`, which also hides items the player owns.
// Moving a condition from one to the other changes what owners see.
static bool IsOnMap(const Guard& user, const Item&) { return user.MapPos() != nullptr; }
static bool HasBunker(const Guard& user, const Item&) { return user.Sector().HasActiveBunker(); }
static bool HasInventory(const Guard&) { return Features()->Inventory->Enabled; }
static bool HasFutureCity(const Guard& user, const Item&) { return user.FutureCity().FutureCityAvailable(); }

static bool IsArmyPower(const Item& item) {
    // Each effect has its own switch. Because the switches are tested as part of `Contains`,
    // turning one off removes its items from every view of the category, including the view of
    // owned items.
    const auto& market = *Features()->BlackMarket;
    return (market.EffectAttackPowerBonusEnabled && IsEffect(item, EffectTypeId::UserAttackPowerBonus)) ||
           (market.EffectDefencePowerBonusEnabled && IsEffect(item, EffectTypeId::UserDefensePowerBonus)) ||
           (market.EffectAttackAndDefencePowerBonusEnabled &&
            IsEffect(item, EffectTypeId::UserAttackAndDefensePowerBonus));
}
static bool IsShield(const Item& item) {
    // As with army power, a disabled protection drops out of the category completely, while the
    // other one stays.
    return (Features()->FullProtectionEnabled && IsEffect(item, EffectTypeId::UserFullProtection)) ||
           (Features()->IntelligenceProtectionEnabled && IsEffect(item, EffectTypeId::UserProtectionIntelligence));
}
// The key is a plain sum. Type 10 with power 0.2 gives 10.2 and comes before type 11 with power
// 0.1, which gives 11.1. Items stay grouped by type as long as their powers are smaller than the
// gaps between the type numbers.
static double TypeAndPowerOf(const Item& item) { return static_cast<int32_t>(item.EffectData->TypeId) + PowerOf(item); }
static double TypeAndTimeOf(const Item& item) { return static_cast<int32_t>(item.EffectData->TypeId) + TimeOf(item); }

/// Returns true for items that shorten constructions and research. Some of these items work only in the city of the
/// future. If `isOnlyForFuture` is true, returns true only for them. Otherwise returns true only for the items of the
/// normal base.
template <bool isOnlyForFuture>
static bool ShortensWork(const Item& item) {
    // Boosts for hiring, travel and construction may share one item type, so the filter looks at
    // the data. Requiring a positive time leaves out boosts that have only a factor, and boosts
    // for troops are rejected for both values of `isOnlyForFuture`. Any layer other than `Future`
    // counts as the normal base, so an item passes for exactly one of the two values.
    const auto& boost = *item.BoostData;
    return boost.TimeSeconds > 0 && !boost.ApplicableForTroops &&
           (boost.ApplicableForLayer == SceneLayer::Future) == isOnlyForFuture;
}

/// The resources whose production an item can increase.
enum class BoostedResource { Money, Titanite, Uranium, FuturePlasma, All };
/// Returns the resource whose production the item increases. Returns `All` if the item increases the production of
/// money, titanite and uranium.
static BoostedResource BoostedResourceOf(const Item& item) {
    const auto& boosted = *item.ResourcesBoostData->Resources;
    // This test has to come first. An item that raises all three would otherwise be reported as
    // `Money` by the next line.
    if (boosted.Money > 0 && boosted.Titanite > 0 && boosted.Uranium > 0) return BoostedResource::All;
    // An item that raises money and titanite but not uranium also ends here and is listed with the
    // money boosts.
    if (boosted.Money > 0) return BoostedResource::Money;
    if (boosted.Titanite > 0) return BoostedResource::Titanite;
    // Future plasma is the fallback and isn't checked, so an item that raises none of the other
    // three resources is reported as a plasma boost.
    return boosted.Uranium > 0 ? BoostedResource::Uranium : BoostedResource::FuturePlasma;
}
template <BoostedResource resource>
static Kind Production(bool (*isOpen)(const Guard& user) = nullptr) {
    // Negated durations put the longest boost first: 86400 and 3600 seconds become -86400 and
    // -3600. `resource` has to be known at compile time for the captureless lambda, while `isOpen`
    // is just stored and can be an ordinary argument.
    return {.ItemType = Type::ResourceBoostItems,
            .Contains = [](const Item& item) { return BoostedResourceOf(item) == resource; },
            .Order = [](const Item& item) { return -item.ResourcesBoostData->DurationSeconds; },
            .IsOpen = isOpen};
}

static bool HasGemLab(const Guard& user, const Item&) {
    return user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdGemsLab);
}
/// Returns true if the player has a gem lab, but too few keys to unlock all of its slots.
static bool NeedsGemSlotKey(const Guard& user, const Item& item) {
    // Keys that the player holds but hasn't used count as slots already unlocked. If the maximum
    // were 6, a player with 4 unlocked slots and 1 key could buy another, since 5 < 6. With 2 keys
    // the sum is 6 and the sale stops.
    return HasGemLab(user, item) &&
           user.Gem().GetUnlockedSlotsCount() + user.BlackMarket().GetItemsCount(item.Id) < GemWrapper::MaxSlotsCount;
}
static bool IsForVipLevel(const Guard& user, const Item& item) {
    const auto& data = *item.VipActivatorData;
    const auto level = user.Vip().VipLevel();
    // Both limits are inclusive: an activator for levels 2 to 4 is sold at 2, 3 and 4. An item
    // that lacks either limit isn't sold at any level, and testing for the limits first keeps them
    // from being read when absent.
    return data.MinLevel && data.MaxLevel && *data.MinLevel <= level && level <= *data.MaxLevel;
}
static bool CanRiseInVip(const Guard& user, const Item&) {
    const auto& data = StaticData::Current()->VipData;
    // The last index is the highest level, because levels are counted from 0. With 11 entries the
    // top level is 10, so points are sold up to level 9. Without VIP data they aren't sold.
    return data && user.Vip().VipLevel() < data->VipLevels.Count() - 1;
}
static bool NeedsConstructionBlocks(const Guard& user, const Item&) {
    const auto center = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdLogisticsCenter);
    // A player without a logistics center still counts as needing blocks. The sale ends when no
    // blocks are left to collect or the center has reached its maximum level.
    return user.Invitation().GetLeftConstructionBlocks() > 0 && !(center && center->Level() >= center->MaxLevel());
}
/// Returns true if the player can still reach a level of a building or technology that requires these upgrade kits.
static bool NeedsUpgradeKits(const Guard& user, const Item& item) {
    // The prices in kits are maps keyed by the number of the pack type, so the type is converted
    // once for all lookups.
    const auto kitType = static_cast<int32_t>(item.PackData->Type);
    return StaticData::Current()->SceneObjectTypes.Any([&](const auto& type) {
        // Types that can't be bought have no sale data. They get zero levels, which skips the loop
        // and keeps `SaleableInfo` from being read below.
        const int32_t levelsCount = type->SaleableInfo ? type->SaleableInfo->LevelsCount() : 0;
        for (int32_t level = 1; level <= levelsCount; ++level) {
            const auto kits = ShopWrapper::GetBlackMarketPacksPrice(*type, level);
            // Levels that cost no kits, or only kits of another type, say nothing about this item
            // and are passed over.
            if (!kits || !kits.ContainsKey(kitType)) continue;
            // A building level counts as reached only when the count for it equals the number of
            // buildings allowed. With a limit of 3 and a count of 2, the kits are still needed for
            // the third. Technologies exist once, so a simple yes or no is enough.
            const bool isReached = type->IsBuilding()
                                       ? user.Sector().GetBuildingsCount(type->Id, level) >= type->SaleableInfo->Limit
                                       : user.Technologies().HasActiveTechnology(type->Id, level);
            if (!isReached) return true;
        }
        return false;
    });
}
/// Returns true if a group of troops (tier) hasn't reached its highest level yet. Each level costs level-up points.
static bool NeedsLevelUpPoints(const Guard& user, const Item&) {
    const auto& data = StaticData::Current()->TroopsTiersData;
    return data && data->TroopsTiers && data->TroopsTiers.Any([&](const auto& tier) {
        const auto info = user.TroopsLevels().GetLevelInfo(static_cast<int32_t>(tier->Id));
        // A tier without stored info is taken to be at level 1. If a tier has 10 levels, level 9
        // still needs points and level 10 doesn't. One unfinished tier is enough to keep the
        // points on sale.
        return (info ? info->Level() : 1) < tier->LevelsCount();
    });
}
/// Returns true if the player has promoted any troops. Promotions bring points for attack, defence, speed and capacity.
static bool HasDistributedPoints(const Guard& user, const Item&) {
    const auto levels = user.TroopsLevels().GetTierLevels();
    return levels && levels.Values().Any([](const auto& tier) {
        // The four bonuses are added up, so a single point in any of them makes the item useful.
        // With no tiers at all, `Any` returns false and the item isn't sold.
        return tier->AttackBonus + tier->DefenceBonus + tier->SpeedBonus + tier->CapacityBonus > 0;
    });
}
template <TroopsGroupId group>
static bool CanTrain(const Guard& user, const Item&) {
    return user.Troops().Factory().IsOrderEnabled(static_cast<int32_t>(group));
}
static bool HasAlliance(const Guard& user, const Item&) { return user.Alliance().HasAlliance(); }
static bool CanMoveAllianceCity(const Guard& user, const Item&) {
    const auto& alliance = user.Alliance();
    return alliance.City().HasAllianceCity() && alliance.City().HasCityPermissions() && !alliance.UserIsTrial();
}

/// Universal keys open chests of all kinds or of all rarities, but only on some servers.
static bool OpensChests(const Guard&, const Item& item) {
    const auto& key = *item.InventoryKeyData;
    // Either property makes a key universal. Keys for one technology and one rarity skip the
    // server check and stay on sale everywhere.
    const bool isUniversal = key.RequiredTechnology == static_cast<int32_t>(InventoryItemTier::AllTiers) ||
                             key.Rareness == InventoryItemRareness::AllRareness;
    return !isUniversal || InventoryHelper::AreUniversalKeysEnabled();
}

/// Returns which items belong to a category, how they are sorted, and when they are hidden.
static std::vector<Kind> KindsOf(Categories category) {
    using enum Categories;
    using E = EffectTypeId;
    static constexpr auto Effects = Type::EffectItems;
    // Fields left out of a kind keep their defaults: all items of the type, sorted by id, not tied
    // to a feature and useful to everyone. Kinds in one list aren't mixed when sorted, so their
    // position here fixes the order of the groups.
    switch (category) {
    case UraniumKits: return {Kit<ResourceTypeId::Uranium>()};
    case TitaniteKits: return {Kit<ResourceTypeId::Titanite>()};
    case MoneyKits: return {Kit<ResourceTypeId::Money>()};
    case ResourceItems: return {Kit<ResourceTypeId::Biochips>()};
    case CrystalPack: return {Kit<ResourceTypeId::GoldMoney>()};
    case BlackCrystalPack: return {Kit<ResourceTypeId::BlackCrystals>()};
    case ConstructionItems: return {Kit<ResourceTypeId::ConstructionItems>()};
    case FuturePlasmaKits: {
        auto kit = Kit<ResourceTypeId::FuturePlasma>();
        // Set as `IsUseful` and not as `IsOpen`, so that kits the player already has stay visible
        // without a city of the future.
        kit.IsUseful = HasFutureCity;
        return {kit};
    }
    case ConstructionBlocks:
        return {{.ItemType = Type::ConstructionPointItems, .Order = ByPrice, .IsUseful = NeedsConstructionBlocks}};
    case UpgradeItems:
        return {{.ItemType = Type::UpgradePackItems,
                 .Contains =
                     [](const Item& item) {
                         // The test is a range of ids with both ends included. A new kit is listed
                         // only if its id lies between these two, so the numbering of the enum
                         // matters.
                         const BlackMarketItemId id{item.Id};
                         return id >= BlackMarketItemId::ItemUpgradeBuildingPack1 &&
                                id <= BlackMarketItemId::ItemUpgradeTechnology2Pack500;
                     },
                 .IsUseful = NeedsUpgradeKits}};
    case SpecialItems:
        return {{.ItemType = Type::UpdateSectorItems},
                {.ItemType = Type::ItemsWithoutData, .Contains = [](const Item& item) {
                     return BlackMarketItemId{item.Id} == BlackMarketItemId::ItemSelectCharacter;
                 }}};
    case VipItems:
        // The same sector items also appear under `SpecialItems`. An item may belong to several
        // categories, so counts of different categories shouldn't be added up.
        return {{.ItemType = Type::UpdateSectorItems},
                {.ItemType = Type::DiscardSkillItems, .IsUseful = [](const Guard& user, const Item&) {
                     return user.Sector().HasActiveBuilding(BuildingTypeId::BuildingIdSkillPointCenter);
                 }}};
    case DustItems: return {{.ItemType = Type::DustItems}};
    case ScrewKits: return {{.ItemType = Type::ExternalBuildingScrews}};
    case UnitsLevelUpPoints:
        return {{.ItemType = Type::TroopsLevelUpPointsItems,
                 .Order = [](const Item& item) -> double { return item.LevelUpPointsData->LevelUpPoints; },
                 .IsUseful = NeedsLevelUpPoints}};

    case VipActivators:
        // At VIP level 0 the whole kind is closed, which also hides activators the player owns.
        // From level 1 on, the level limits affect only what is sold.
        return {{.ItemType = Type::VipActivatorItems,
                 .Order = [](const Item& item) { return item.VipActivatorData->DurationSeconds; },
                 .IsOpen = [](const Guard& user) { return user.Vip().VipLevel() != 0; },
                 .IsUseful = IsForVipLevel}};
    case VipPoints:
        return {{.ItemType = Type::VipPointItems,
                 .Order = [](const Item& item) -> double { return item.VipPointsData->Points; },
                 .IsUseful = CanRiseInVip}};

    case BoostsSendingTroops:
    case Boosts: return {{.ItemType = Type::BoostItems, .Contains = ShortensWork<false>, .Order = BoostTimeOf}};
    case FutureBoosts:
        return {{.ItemType = Type::BoostItems,
                 .Contains = ShortensWork<true>,
                 .Order = BoostTimeOf,
                 .IsUseful = HasFutureCity}};
    case UnitTravelBoost:
        return {{.ItemType = Type::BoostItems,
                 .Contains = [](const Item& item) { return item.BoostData->TimeFactor > 0; },
                 .Order = ByPrice,
                 .IsOpen = [](const Guard&) { return Features()->MovementBoostsEnabled; }}};
    case TroopsHiringBoosts: return {{.ItemType = Type::TroopsHiringBoostItems, .Order = BoostTimeOf}};
    case EmitterBoosts:
        return {{.ItemType = Type::TowerBoostItems,
                 .Order =
                     [](const Item& item) {
                         // Brings factors and fixed values to one scale. A factor of 0.25 becomes
                         // 25 and is sorted before a fixed value of 30. Any fraction left is cut
                         // off, and items with equal keys are then ordered by id.
                         const auto& boost = *item.BoostTowerUpgradeData;
                         return std::trunc(boost.IsFactor ? boost.BoostValue * 100 : boost.BoostValue);
                     },
                 .IsUseful = HasAlliance}};
    case ResourceAcceleration:
        // `BoostedResourceOf` returns one value per item, so no boost appears in two of these
        // groups. The last two groups have conditions of their own and can be missing while the
        // others are shown.
        return {
            Production<BoostedResource::Money>(), Production<BoostedResource::Titanite>(),
            Production<BoostedResource::Uranium>(),
            Production<BoostedResource::FuturePlasma>(
                [](const Guard& user) { return user.FutureCity().FutureCityAvailable(); }),
            Production<BoostedResource::All>([](const Guard&) { return Features()->NewResourceBoostsEnabled; })};
    case ConsumptionBoosts:
        return {{.ItemType = Type::ResourceConsumptionItems, .IsOpen = [](const Guard&) {
                     return Features()->NewResourceBoostsEnabled && Features()->ConsumptionBoostsEnabled;
                 }}};
    case MiningBoosts:
        return {{.ItemType = Effects,
                 .Contains = Gives<E::DynamicMinesBonusMining>,
                 .Order = PowerOf,
                 .IsOpen = [](const Guard&) { return Features()->DynamicMines->Enabled; }}};
    case ScrewsBoost:
        return {{.ItemType = Effects,
                 .Contains = Gives<E::ExternalSlotsRobberyResult>,
                 .IsOpen = [](const Guard& user) {
                     return Features()->BlackMarket->EffectScrewsBoostEnabled &&
                            user.ExternalBuildings().IsExternalSlotsAvailable();
                 }}};

    case ArmyPowerBoosts: return {{.ItemType = Effects, .Contains = IsArmyPower, .Order = TypeAndPowerOf}};
    case SectorShield:
        return {{.ItemType = Effects, .Contains = IsShield, .Order = TypeAndTimeOf, .IsUseful = IsOnMap}};
    case SectorDefence:
        return {{.ItemType = Effects,
                 .Contains = Gives<E::SectorDefensePowerBonus>,
                 .Order = TimeOf,
                 .IsOpen = [](const Guard&) { return Features()->BlackMarket->EffectSectorDefencePowerBonus; }}};
    case FakeArmy: return {{.ItemType = Effects, .Contains = Gives<E::UserFakeArmy>, .Order = TimeOf}};
    case TrainingBoosts:
        // Two kinds are needed because each depends on a different group of troops. A player who
        // can order artillery but no aircraft is offered only the second, yet still sees air
        // boosts already owned.
        return {{.ItemType = Effects,
                 .Contains = Gives<E::AirTrainingBoost>,
                 .Order = TimeOf,
                 .IsUseful = CanTrain<TroopsGroupId::Aerospace>},
                {.ItemType = Effects,
                 .Contains = Gives<E::ArtilleryTrainingBoost>,
                 .Order = TimeOf,
                 .IsUseful = CanTrain<TroopsGroupId::Artillery>}};
    case ExpBoosts:
        return {{.ItemType = Effects, .Contains = Gives<E::UserBonusBattleExperience>, .Order = TimeOf}};
    case UnitsExpBoost:
        return {
            {.ItemType = Effects,
             .Contains =
                 [](const Item& item) {
                     // Relies on the effect types for the tiers being numbered in a row from
                     // infantry to aerospace. The same number is the sort key, so the items follow
                     // the order of the tiers.
                     const auto type = item.EffectData->TypeId;
                     return type >= E::TroopsTierBattleExperienceInfantry &&
                            type <= E::TroopsTierBattleExperienceAerospace;
                 },
             .Order = [](const Item& item) -> double { return static_cast<int32_t>(item.EffectData->TypeId); }}};
    case UnitsAutoHideItem:
        return {{.ItemType = Effects,
                 .Contains = Gives<E::UserAutoMoveTroopsBunker>,
                 .Order = TimeOf,
                 .IsOpen = [](const Guard&) { return Features()->UnitAutoHideEnabled; },
                 .IsUseful = HasBunker}};
    case BunkerTroopsCapacity:
        return {{.ItemType = Effects,
                 .Contains = Gives<E::BunkerTroopsCapacity>,
                 .IsOpen = [](const Guard&) { return Features()->BlackMarket->EffectBunkerTroopsCapacityEnabled; },
                 .IsUseful = HasBunker}};
    case AdditionalExternalSlots:
        return {
            {.ItemType = Effects,
             .Contains = Gives<E::AdditionalExternalSlots>,
             .IsOpen = [](const Guard&) { return Features()->BlackMarket->EffectAdditionalExternalSlotsEnabled; },
             .IsUseful =
                 [](const Guard& user, const Item& item) {
                     // An item without a required level isn't sold to anyone. Otherwise reaching
                     // the level exactly is enough: a requirement of 20 is met at level 20.
                     return item.EffectData->RequiredMinUserLevel &&
                            user.Experience().Level() >= *item.EffectData->RequiredMinUserLevel;
                 }}};
    case CooperativeAttackItems: {
        // Shared by the three kinds so that they open and close together. The lambda captures
        // nothing, which lets it convert to the function pointer in `Kind`.
        static constexpr auto IsOpen = [](const Guard&) { return CooperativeAttackRules::IsEnabled(); };
        return {{.ItemType = Type::CooperativeAttackIncreasePowerItems,
                 .Order = [](const Item& item) { return item.CoopAttackOffenceBonusData->Power; },
                 .IsOpen = IsOpen,
                 .IsUseful = HasAlliance},
                {.ItemType = Effects,
                 .Contains = Gives<E::CooperativeAttackOffenceBonus>,
                 .Order = PowerOf,
                 .IsOpen = IsOpen,
                 .IsUseful = HasAlliance,
                 .IsInOffers = true},
                {.ItemType = Type::CooperativeAttackSlotsOpener, .IsOpen = IsOpen, .IsUseful = HasAlliance}};
    }
    case UnitsBoost: {
        auto kinds = KindsOf(UnitTravelBoost);
        // Index 0 is valid because `CancelUnit` returns exactly one kind, whatever the settings
        // are. Its conditions are copied along with it, and its rows come after the travel boosts.
        // The categories reused here don't lead back to this one, so the recursion ends.
        kinds.push_back(KindsOf(CancelUnit)[0]);
        return kinds;
    }
    case CombatBoosts: {
        auto kinds = KindsOf(ArmyPowerBoosts);
        kinds.push_back(KindsOf(CancelUnit)[0]);
        return kinds;
    }
    case CancelUnit:
        return {{.ItemType = Type::CancelUnitItems,
                 .IsOpen = [](const Guard&) { return Features()->CancelUnitEnabled; },
                 .IsUseful = IsOnMap}};
    case UpgradePointsRedistributor:
        return {{.ItemType = Type::RedistributeTroopsTierUpgradePointsItems, .IsUseful = HasDistributedPoints}};
    case ExternalSlotActivators: return {{.ItemType = Type::ExternalSlotActivatorItems}};
    case TemporaryImprovements:
        return {{.ItemType = Type::ConstructionWorkerItems},
                {.ItemType = Type::ResearcherItems},
                {.ItemType = Type::ItemDestroyerItems}};

    case Teleports:
        return {{.ItemType = Type::SectorTeleportItems, .Order = ByPrice, .IsUseful = IsOnMap},
                {.ItemType = Type::AllianceCityTeleportItems,
                 .Order = ByPrice,
                 .IsOpen =
                     [](const Guard&) {
                         return Features()->AllianceCitiesEnabled && StaticData::Current()->AllianceCityData;
                     },
                 .IsUseful = CanMoveAllianceCity}};
    case NewLocationsItem:
    case AdditionalRaidLocations:
        // Each kind compares the highest level won with its own novice limit, and reaching the
        // limit is enough. The first also needs a position on the map, the second access to the
        // city of the future.
        return {{.ItemType = Type::AdditionalRaidLocationsItems,
                 .Order = ByPrice,
                 .IsUseful =
                     [](const Guard& user, const Item&) {
                         return user.MapPos() &&
                                user.Raids().MaxWonLevel() >= StaticData::Current()->MaxLocationLevelNovice;
                     }},
                {.ItemType = Type::RefreshFutureInfestationsItems,
                 .Order = ByPrice,
                 .IsUseful = [](const Guard& user, const Item&) {
                     return Features()->FutureCity->FutureLocationRefreshItemEnabled &&
                            user.FutureCity().FutureCityAvailable() &&
                            user.Raids().FutureMaxWonLevel() >= StaticData::Current()->MaxFutureLocationLevelNovice;
                 }}};
    case ResetDailyItem:
        // The price is tested in `Contains`, not just when selling. Items without a price are
        // therefore missing from all views, even if the player owns them.
        return {{.ItemType = Type::ResetDailyItems,
                 .Contains = [](const Item& item) { return item.HasPrice(); },
                 .IsOpen = [](const Guard&) { return Features()->ResetDailyEnabled; },
                 .IsUseful = [](const Guard& user, const Item&) -> bool {
                     return user.Quests().DailyQuestData() != nullptr;
                 }}};
    case AutoCompliteSpecialQuests:
        // The settings are checked in `IsUseful`, so switching the feature off ends the sale but
        // leaves owned items in the list.
        return {{.ItemType = Type::AutoCompliteSpecialQuests, .IsUseful = [](const Guard&, const Item&) {
                     return Features()->PeriodicQuests->Enabled &&
                            Features()->PeriodicQuests->BmiQuestCompleteEnabled;
                 }}};
    case GemChests:
        // The limit compares ids, so chests that can only be won need higher ids than those on
        // sale. Won chests still appear among the owned items, because `IsUseful` isn't asked
        // there.
        return {{.ItemType = Type::GemChestItems,
                 .Order = ByPrice,
                 .IsOpen = [](const Guard&) { return Features()->Unit->GemsEnabled; },
                 .IsUseful = [](const Guard& user, const Item& item) {
                     // Players can't buy the chests after this one, only win them.
                     return BlackMarketItemId{item.Id} <= BlackMarketItemId::Gem2ChestsLvl3To5 && HasGemLab(user, item);
                 }}};
    case GemRemovals:
        return {{.ItemType = Type::SlotActivatorItems, .IsUseful = NeedsGemSlotKey},
                {.ItemType = Type::GemRemovalItems,
                 .Order = [](const Item& item) -> double { return item.GemRemovalData->GemLevelTo; },
                 .IsUseful = HasGemLab}};
    case InventoryKeys:
        return {{.ItemType = Type::InventoryKeyItems, .IsOpen = HasInventory, .IsUseful = OpensChests}};
    case Artefacts:
        // Chests of the highest technology come first because the key is negated. Each chest can
        // be bought once: any earlier purchase ends the sale, even if the chest has since been
        // used.
        return {{.ItemType = Type::InventoryChestItems,
                 .Order = [](const Item& item) -> double { return -item.InventoryItemData->RequiredTechnology; },
                 .IsOpen = HasInventory,
                 .IsUseful = [](const Guard& user, const Item& item) {
                     return user.BlackMarket().GetPurchasedItemsCount(item.Id) == 0;
                 }}};
    case Generals:
        return {
            {.ItemType = Type::GeneralSkillImprovementItems,
             .Order = BackwardsById,
             .IsOpen = &GeneralsHelper::AreOpen,
             .IsInOffers = true},
            {.ItemType = Type::GeneralScrollItems,
             .Order = BackwardsById,
             .IsOpen = &GeneralsHelper::AreOpen,
             .IsInOffers = true},
            {.ItemType = Effects,
             .Contains = Gives<E::GeneralXPBoost>,
             .Order = BackwardsById,
             .IsOpen = &GeneralsHelper::AreOpen,
             .IsInOffers = true},
            {.ItemType = Type::GeneralsEnergyRefillItems, .IsOpen = &GeneralsHelper::AreOpen, .IsInOffers = true},
            {.ItemType = Type::GeneralUnfreezeItems, .IsOpen = &GeneralsHelper::AreOpen, .IsInOffers = true}};
    case MissionChest: return {{.ItemType = Type::StaticBonusPackItems, .HasOwnRows = true}};
    case GachaChests: return {{.ItemType = Type::GachaChestItems, .HasOwnRows = true}};
    case BlueLightItem: return {{.ItemType = Type::BluelightBonusItems}};
    // A category without a case, such as `Skins`, has no kinds, so `GetItems` returns an empty
    // list for it.
    default: return {};
    }
}

static bool IsForSale(const Guard& user, const Kind& kind, const Item& item, std::optional<ResourceTypeId> currency) {
    // An item without a price is judged only by whether a shop offer contains it. The currency and
    // `IsUseful` play no part in this branch. If the item does have a price, the normal rules
    // below apply.
    if (kind.IsInOffers && !item.HasPrice())
        return OfferPacksHelper::GetFilteredOfferWithBmi(user, {item.Id}) != nullptr;
    // `HasPrice` has to come first, since the price is read later in the same expression. An item
    // priced in black crystals fails when `currency` is gold, because its amount of gold isn't
    // above 0.
    return item.HasPrice() && item.CanBePurchased() && (!currency || item.OriginalPrice()->FromType(*currency) > 0) &&
           (!kind.IsUseful || kind.IsUseful(user, item));
}

bool BlackMarketItemsProvider::DoTheSame(const Item& a, const Item& b) {
    // The first kind of data that both items carry decides the result, and later checks aren't
    // reached. Prices and ids aren't compared, so an item that was won matches its counterpart on
    // sale.
    if (a.EffectData && b.EffectData)
        return a.EffectData->TypeId == b.EffectData->TypeId && a.EffectData->Power == b.EffectData->Power &&
               a.EffectData->TimeSeconds == b.EffectData->TimeSeconds;
    if (a.BoostData && b.BoostData)
        return a.BoostData->TimeSeconds == b.BoostData->TimeSeconds &&
               a.BoostData->TimeFactor == b.BoostData->TimeFactor &&
               a.BoostData->ApplicableForLayer == b.BoostData->ApplicableForLayer;
    // Only the duration counts. Activators for different ranges of VIP levels are treated as the
    // same if they last equally long.
    if (a.VipActivatorData && b.VipActivatorData)
        return a.VipActivatorData->DurationSeconds == b.VipActivatorData->DurationSeconds;
    if (a.BoostTowerUpgradeData && b.BoostTowerUpgradeData)
        return a.BoostTowerUpgradeData->BoostValue == b.BoostTowerUpgradeData->BoostValue &&
               a.BoostTowerUpgradeData->IsFactor == b.BoostTowerUpgradeData->IsFactor;
    if (a.GemRemovalData && b.GemRemovalData)
        return a.GemRemovalData->GemLevelFrom == b.GemRemovalData->GemLevelFrom &&
               a.GemRemovalData->GemLevelTo == b.GemRemovalData->GemLevelTo;
    if (a.CoopAttackOffenceBonusData && b.CoopAttackOffenceBonusData)
        return a.CoopAttackOffenceBonusData->Power == b.CoopAttackOffenceBonusData->Power;
    if (a.VipPointsData && b.VipPointsData) return a.VipPointsData->Points == b.VipPointsData->Points;
    if (a.LevelUpPointsData && b.LevelUpPointsData)
        return a.LevelUpPointsData->LevelUpPoints == b.LevelUpPointsData->LevelUpPoints;
    if (a.ResetDaily && b.ResetDaily) return a.ResetDaily->DailyQuestKind == b.ResetDaily->DailyQuestKind;
    // Without shared data from the checks above, only an item with the same id matches. Resource
    // contents aren't compared, so equal amounts alone don't make two kits the same.
    return a.Id == b.Id;
}

/// Won items come last in the static data, so this function returns the last item that the player owns.
MarketStock BlackMarketItemsProvider::GetOwn(const Guard& user, const Item& item) {
    MarketStock own;
    // Searches only items of the same type. An item of another type isn't counted, even if
    // `DoTheSame` would accept it.
    for (const auto& each : StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId()[item.ItemTypeId()]) {
        const auto count = DoTheSame(*each, item) ? user.BlackMarket().GetItemsCount(each->Id) : 0;
        // Overwritten on each hit, so the last owned match remains. With 2 of one item and 3 of an
        // equal one further down, the result is the second item with a count of 5. If the player
        // owns none, `Item` isn't assigned, so check `Count` before using it.
        if (count > 0) own.Item = each;
        own.Count += count;
    }
    return own;
}

/// Adds a separate row for each of the player's items of this type, because they can expire at different times. Items
/// that never expire have no date.
static void AddOwnRows(const Guard& user, const Ref<const Item>& item, List<MarketStock>& result) {
    const auto box = user.BlackMarket().GetBmiBox(item->Id);  // contains the player's items of this type
    const auto expiryDates = box ? box->GetActiveExpiryDates(user.Normalization().Time()) : nullptr;
    const int32_t count = user.BlackMarket().GetItemsCount(item->Id);
    constexpr int32_t One = 1;
    for (int32_t i = 0; i < count; ++i) {
        // There can be fewer dates than items. With 5 items and 3 active dates, the first three
        // rows get a date and the other two are shown as not expiring. The index check also keeps
        // the list from being read past its end.
        const bool expires = expiryDates && i < expiryDates.Count();
        result.Add({item, One, expires ? std::optional(expiryDates[i]) : std::nullopt});
    }
}

/// Adds items to the row of items with the same effect. If there is no such row yet, adds a new one.
static void AddOwn(const Ref<const Item>& item, int32_t count, List<MarketStock>& result) {
    for (auto& stock : result) {
        if (!BlackMarketItemsProvider::DoTheSame(*stock.Item, *item)) continue;
        // The row keeps the item that created it, which is the first owned one in the static data.
        // That item also supplies the sort key later, whichever equal items are added to it.
        stock.Count += count;
        return;
    }
    result.Add({item, count});
}

/// Returns the items of a category. `view` selects all items, those for sale, or those that the player owns. If
/// `currency` is set and `view` selects the items for sale, leaves out those that cost another currency.
List<MarketStock> BlackMarketItemsProvider::GetItems(const Guard& user, Categories category, MarketView view,
                                                     std::optional<ResourceTypeId> currency) {
    auto result = List<MarketStock>::New();
    for (const auto& kind : KindsOf(category)) {
        // Tested once per kind before any item is read, so a closed feature hides its items in
        // every view.
        if (kind.IsOpen && !kind.IsOpen(user)) continue;
        auto found = List<MarketStock>::New();
        for (const auto& item : StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId()[kind.ItemType]) {
            if (kind.Contains && !kind.Contains(*item)) continue;
            const auto count = user.BlackMarket().GetItemsCount(item->Id);
            if (kind.HasOwnRows) {
                AddOwnRows(user, item, found);  // the market never sells these chests, so `view` doesn't matter
            } else if (view == MarketView::OwnItemsOnly) {
                // Neither price nor usefulness is checked here. Items that can no longer be bought
                // stay visible to a player who has them.
                if (count > 0) AddOwn(item, count, found);
            } else if (view == MarketView::AllItems || IsForSale(user, kind, *item, currency)) {
                // The count covers all items with the same effect, not just this id. If two equal
                // items are both listed, each row shows the full total, so the counts in these
                // views can't be added up.
                found.Add({item, GetOwn(user, *item).Count});
            }
        }
        // Sort chests with their own rows by the time when they expire. Chests that never expire come first. Sort all
        // other items by the order of their kind.
        result.AddRange(kind.HasOwnRows ? found.OrderBy(&MarketStock::ExpireTime)
                                      : found.OrderBy([&](const MarketStock& stock) {
                                            // The id breaks ties and makes the order definite. Two
                                            // items priced at 100 with ids 7 and 3 give the pairs
                                            // (100, 7) and (100, 3), so id 3 comes first.
                                            return std::pair(kind.Order(*stock.Item), stock.Item->Id);
                                        }));
    }
    return result;
}

int32_t BlackMarketItemsProvider::ItemsCountByCategories(const Guard& user, Categories category) {
    // Skins have no kinds in `KindsOf`, so without this branch their count would be 0.
    if (category == Categories::Skins)
        return static_cast<int32_t>(TemporarySectorSkinHelper::GetBoughtSkins(user).Sum(&TempSkin::Count));
    // Adds up items, not rows: rows with 3 and 2 items give 5. The view of owned items is needed
    // because it merges equal items into one row, so nothing is counted twice. Items of closed
    // features aren't included.
    return static_cast<int32_t>(GetItems(user, category, MarketView::OwnItemsOnly).Sum(&MarketStock::Count));
}

}
