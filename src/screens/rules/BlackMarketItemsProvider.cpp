/*
 * Builds the cards of market items for a category, for buying, for using or for both. KindsOf
 * turns the category into a list of kinds, each with its own filter, sort key and condition.
 * GetItems skips the kinds that aren't open. For the others it either merges items with the same
 * key into one card (AddMerged) or makes one card for each owned piece (AddSingle). Item
 * definitions come from the static data, while the owned counts come from the user guard. Feature
 * settings decide about many of the kinds.
 */
#include "screens/rules/BlackMarketItemsProvider.h"

#include <cmath>
#include <map>
#include <vector>

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/forms/MarketStates.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/HeroSettings.h"
#include "services/settings/features/MapSettings.h"
#include "services/settings/features/SectorSettings.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

using Type = BlackMarketItemTypeId;
using Item = BlackMarketItem;
using Guard = UserReadGuard;

static const FeatureSettings& Features() { return *AppModel::Settings().Features(); }

/// A kind of items within a category.
struct Kind {
    // Selects the list of items in the static data. The functions below get only items of this
    // type, so they read the data that belongs to it, often without a null check.
    Type ItemType;
    /// Which of that type; all if absent.
    bool (*Has)(const Item& item) = nullptr;
    /// Smaller ones come first, and equal ones are shown as one. By default each is by itself.
    double (*Order)(const Item& item) = nullptr;
    /// Whether there are any for this player at present.
    bool (*IsOpen)(const Guard& user, MarketView view) = nullptr;
    /// One card for each that the player has, for each ends at its own time.
    bool IsSingle = false;
};

// Items without effect data match no effect. `Has` runs before `Order`, so the order functions for
// effects can read `EffectData` directly.
static bool IsEffect(const Item& item, EffectTypeId type) { return item.EffectData && item.EffectData->TypeId == type; }
static double PowerOf(const Item& item) { return item.EffectData->Power.value_or(0); }
static double TimeOf(const Item& item) { return item.EffectData->TimeSeconds; }
// Gives each item its own card, as a missing order would. It has to be passed to `Effect`
// explicitly, because the default there is TimeOf, which merges effects of equal duration.
static double IdOf(const Item& item) { return item.Id; }
static double BoostTimeOf(const Item& item) { return item.BoostData->TimeSeconds; }

/// The one resource that a pack holds.
static ResourceTypeId ContentOf(const Resources& resources) {
    using enum ResourceTypeId;
    // The first type in this list with a positive amount wins. A pack with 100 Money and 5 Uranium
    // counts as Money, so it appears in one category only.
    for (const auto type : {Money, Uranium, GoldMoney, BlackCrystals, Biochips, Titanite, FuturePlasma, ConstructionItems})
        if (resources.FromType(type) > 0) return type;
    // A pack with none of the listed resources ends up among the money kits.
    return Money;
}
template <ResourceTypeId type>
static bool Holds(const Item& item) {
    return ContentOf(*item.ResourcesData->Resources) == type;
}
static double AmountOf(const Item& item) { return item.ResourcesData->Resources->GetAny(); }
template <ResourceTypeId type>
static Kind Kit() {
    // `IsOpen` stays null, so a kit is open unless the caller sets a condition, as the one for
    // FuturePlasma does.
    return {Type::ResourceItems, Holds<type>, AmountOf};
}
template <EffectTypeId type>
static Kind Effect(double (*order)(const Item& item) = TimeOf, bool (*isOpen)(const Guard&, MarketView) = nullptr) {
    // `type` is a template argument and not a capture. A lambda with a capture wouldn't convert to
    // the plain function pointer in `Kind`.
    return {Type::EffectItems, [](const Item& item) { return IsEffect(item, type); }, order, isOpen};
}

// The unused view is there to match the signature of `Kind::IsOpen`.
static bool IsOnMap(const Guard& user, MarketView) { return user.MapPos() != nullptr; }
static bool HasBunker(const Guard& user, MarketView) { return user.Sector().HasActiveBunker(); }

static bool IsArmyPower(const Item& item) {
    // Each effect has its own switch. An effect that is switched off fails the filter, so its
    // items are hidden even if the player owns some.
    const auto& market = *Features().BlackMarket;
    return (market.EffectAttackPowerBonusEnabled && IsEffect(item, EffectTypeId::UserAttackPowerBonus)) ||
           (market.EffectDefensePowerBonusEnabled && IsEffect(item, EffectTypeId::UserDefensePowerBonus)) ||
           (market.EffectAttackAndDefensePowerBonusEnabled && IsEffect(item, EffectTypeId::UserAttackAndDefensePowerBonus));
}
static bool IsShield(const Item& item) {
    return (Features().FullProtectionEnabled && IsEffect(item, EffectTypeId::UserFullProtection)) ||
           (Features().IntelligenceProtectionEnabled && IsEffect(item, EffectTypeId::UserProtectionIntelligence));
}
// Sorts by type, then by power. With type ids 20 and 21 and powers 0.1 and 0.3, the keys are 20.1,
// 20.3, 21.1 and 21.3. This needs powers that are smaller than the gap between the type ids.
static double TypeAndPowerOf(const Item& item) { return static_cast<int32_t>(item.EffectData->TypeId) + PowerOf(item); }
// Here the seconds outweigh the type. With type ids 20 and 21, an hour gives 3620 and 3621, and
// two hours give 7220 and 7221. The type keeps items of equal duration on separate cards.
static double TypeAndTimeOf(const Item& item) { return static_cast<int32_t>(item.EffectData->TypeId) + TimeOf(item); }

template <SceneLayer layer>
static bool BringsForward(const Item& item) {
    const auto& boost = *item.BoostData;
    // Boosts for troops are left out, as they have their own category. A boost for all layers
    // passes for both Default and Future, so it appears in both categories.
    return boost.TimeSeconds > 0 && !boost.ApplicableForTroops &&
           (boost.ApplicableForLayer == layer || boost.ApplicableForLayer == SceneLayer::All);
}

/// What mines it is for, then the longest.
static double ProductionOrder(const Item& item) {
    const auto& boosted = *item.ResourcesBoostData->Resources;
    int32_t order = 3;
    // This has to be tested first, because a boost for all three would also match the test for
    // Money. Such boosts come last, after those for none of the three.
    if (boosted.Money > 0 && boosted.Titanite > 0 && boosted.Uranium > 0) order = 4;
    else if (boosted.Money > 0) order = 0;
    else if (boosted.Titanite > 0) order = 1;
    else if (boosted.Uranium > 0) order = 2;
    // Both amounts are subtracted, so larger ones come first, and they must stay small enough not
    // to reach the next group. One unit of `GetAny` weighs as much as 100000 seconds. A Money
    // boost of 50 gets -0.0050864 for 86400 seconds and -0.0050288 for 28800, so the longer one is
    // first.
    return order - item.ResourcesBoostData->DurationSeconds * 1e-9 - boosted.GetAny() * 1e-4;
}

static bool GeneralsAreOpen(const Guard& user, MarketView) {
    static constexpr int32_t BuildGeneralsBuildingPrototypeId = 350000;
    return Features().Generals->Enabled && user.Generals().HasCompletedWizard(BuildGeneralsBuildingPrototypeId);
}

// The order of the kinds is the order on the screen, since GetItems appends the cards of one kind
// after those of the previous one. Sort keys are compared only within a kind.
static std::vector<Kind> KindsOf(Categories category) {
    using enum Categories;
    using E = EffectTypeId;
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
            kit.IsOpen = [](const Guard& user, MarketView) { return user.FutureCity().FutureCityAvailable(); };
            return {kit};
        }
        case ConstructionBlocks:
            return {{Type::ConstructionPointItems, nullptr, nullptr, [](const Guard& user, MarketView view) {
                         // Without blocks left to build, the items can't be bought, but the other
                         // views still show them.
                         return view != MarketView::BuyableItems || user.Invitation().GetLeftConstructionBlocks() > 0;
                     }}};
        // Ids from 2700 to 2903, both included, are left out.
        case UpgradeItems: return {{Type::UpgradePackItems, [](const Item& item) { return item.Id < 2700 || item.Id > 2903; }}};
        case SpecialItems: return {{Type::UpdateSectorItems}, {Type::ItemsWithoutData, [](const Item& item) { return item.Id == 902; }}};
        case VipItems: return {{Type::UpdateSectorItems}, {Type::DiscardSkillItems}};
        case DustItems: return {{Type::DustItems}};
        case ScrewKits: return {{Type::ExternalBuildingScrews}};
        case UnitsLevelUpPoints:
            return {{Type::TroopsLevelUpPointsItems, nullptr, [](const Item& item) -> double { return item.LevelUpPointsData->LevelUpPoints; }}};

        case VipActivators:
            // Hidden at VIP level 0 in every view, even if the player owns some.
            return {{Type::VipActivatorItems, nullptr, [](const Item& item) { return item.VipActivatorData->DurationSeconds; },
                     [](const Guard& user, MarketView) { return user.Vip().VipLevel() != 0; }}};
        case VipPoints: return {{Type::VipPointItems, nullptr, [](const Item& item) -> double { return item.VipPointsData->Points; }}};

        case BoostsSendingTroops:
        case Boosts: return {{Type::BoostItems, BringsForward<SceneLayer::Default>, BoostTimeOf}};
        case FutureBoosts: return {{Type::BoostItems, BringsForward<SceneLayer::Future>, BoostTimeOf}};
        case UnitTravelBoost:
            return {{Type::BoostItems, [](const Item& item) { return item.BoostData->SpeedUpCoeficient > 0; }, nullptr,
                     [](const Guard&, MarketView) { return Features().MovementBoostsEnabled; }}};
        case TroopsHiringBoosts:
            return {{Type::TroopsHiringBoostItems, [](const Item& item) { return item.BoostData->ApplicableForTroops; }, BoostTimeOf}};
        case EmitterBoosts:
            return {{Type::TowerBoostItems, nullptr, [](const Item& item) {
                         const auto& boost = *item.BoostTowerUpgradeData;
                         // Puts coefficients and plain values on one scale: a coefficient of 0.25
                         // becomes 25. Decimals are cut off, so 0.255 also becomes 25 and shares
                         // the card.
                         return std::trunc(boost.IsCoefficient ? boost.BoostValue * 100 : boost.BoostValue);
                     }}};
        case ResourceAcceleration:
            return {{Type::ResourceBoostItems, nullptr, ProductionOrder}};
        case ConsumptionBoosts:
            return {{Type::ResourceConsumptionItems, nullptr, nullptr, [](const Guard&, MarketView) { return Features().NewResourceBoostsEnabled; }}};
        case MiningBoosts: return {Effect<E::DynamicMinesBonusMining>(PowerOf)};
        case ScrewsBoost:
            return {Effect<E::ExternalSlotsRobberyResult>(IdOf, [](const Guard& user, MarketView) {
                return Features().BlackMarket->EffectScrewsBoostEnabled && user.ExternalBuildings().IsExternalSlotsAvailable();
            })};

        case ArmyPowerBoosts: return {{Type::EffectItems, IsArmyPower, TypeAndPowerOf}};
        case SectorShield: return {{Type::EffectItems, IsShield, TypeAndTimeOf, IsOnMap}};
        case SectorDefence:
            return {Effect<E::SectorDefensePowerBonus>(TimeOf, [](const Guard&, MarketView) {
                return Features().BlackMarket->EffectSectorDefensePowerBonus;
            })};
        case FakeArmy: return {Effect<E::UserFakeArmy>()};
        // Two kinds rather than one filter for both effects: air boosts come first, and an air and
        // an artillery boost of equal duration don't merge.
        case TrainingBoosts: return {Effect<E::AirTrainingBoost>(), Effect<E::ArtilleryTrainingBoost>()};
        case ExpBoosts: return {Effect<E::UserBonusBattleExperience>()};
        case UnitsExpBoost:
            return {{Type::EffectItems, [](const Item& item) {
                         const auto type = item.EffectData->TypeId;
                         // Relies on the order of the enum: each value between these two has to be
                         // a battle experience effect for a troop type.
                         return type >= E::TroopsTierBattleExperienceInfantry && type <= E::TroopsTierBattleExperienceAerospace;
                     }, TypeAndPowerOf}};
        case UnitsAutoHideItem:
            // TimeOf is also the default, but it has to be written out because the condition
            // follows it.
            return {Effect<E::UserAutoMoveTroopsBunker>(TimeOf, [](const Guard& user, MarketView view) {
                return Features().UnitAutoHideEnabled && HasBunker(user, view);
            })};
        case BunkerTroopsCapacity:
            return {Effect<E::BunkerTroopsCapacity>(IdOf, [](const Guard& user, MarketView view) {
                return Features().BlackMarket->EffectBunkerTroopsCapacityEnabled && HasBunker(user, view);
            })};
        case AdditionalExternalSlots:
            return {Effect<E::AdditionalExternalSlots>(IdOf, [](const Guard&, MarketView) {
                return Features().BlackMarket->EffectAdditionalExternalSlotsEnabled;
            })};
        case CooperativeAttackItems:
            return {{Type::CooperativeAttackIncreasePowerItems, nullptr, [](const Item& item) { return item.CoopAttackOffenceBonusData->Power; }},
                    Effect<E::CooperativeAttackOffenceBonus>(PowerOf),
                    {Type::CooperativeAttackSlotsOpener}};
        case CancelUnit:
            return {{Type::CancelUnitItems, nullptr, nullptr, [](const Guard& user, MarketView view) {
                         return Features().CancelUnitEnabled && IsOnMap(user, view);
                     }}};
        case UpgradePointsRedistributor: return {{Type::RedistributeTroopsTierUpgradePointsItems}};
        case ExternalSlotActivators: return {{Type::ExternalSlotActivatorItems}};
        case TemporaryImprovements: return {{Type::ConstructionWorkerItems}, {Type::ResercherItems}, {Type::ItemDestroyerItems}};

        case Teleports:
            return {{Type::SectorTeleportItems, nullptr, nullptr, IsOnMap},
                    {Type::AllianceCityTeleportItems, nullptr, nullptr, [](const Guard&, MarketView) { return Features().AllianceCitiesEnabled; }}};
        case NewLocationsItem:
        case AdditionalRaidLocations:
            return {{Type::AdditionalRaidLocationsItems, nullptr, nullptr, IsOnMap},
                    {Type::RefreshFutureInfestationsItems, nullptr, nullptr, [](const Guard& user, MarketView) {
                         return Features().FutureCity->FutureLocationRefreshItemEnabled && user.FutureCity().FutureCityAvailable();
                     }}};
        case ResetDailyItem:
            // Items without a price are left out of every view, even if the player owns them.
            return {{Type::ResetDailyItems, [](const Item& item) { return item.HasPrice(); }, nullptr,
                     [](const Guard&, MarketView) { return Features().ResetDailyEnabled; }}};
        case AutoCompliteSpecialQuests: return {{Type::AutoCompliteSpecialQuests}};
        case GemChests:
            return {{Type::GemChestItems, nullptr, nullptr, [](const Guard&, MarketView) { return Features().Unit->GemsEnabled; }}};
        case GemRemovals: return {{Type::SlotActivatorItems}, {Type::GemRemovalItems}};
        case InventoryKeys: return {{Type::InventoryKeyItems}};
        case Artefacts: return {{Type::InventoryChestItems}};
        case Generals:
            // The negated id puts the newest numbers first: 2810 gives -2810 and comes before 2805
            // with -2805. Ids are unique, so nothing merges.
            return {{Type::GeneralSkillImprovementItems, nullptr, [](const Item& item) -> double { return -item.Id; }, GeneralsAreOpen},
                    {Type::GeneralScrollItems, nullptr, [](const Item& item) -> double { return -item.Id; }, GeneralsAreOpen},
                    Effect<E::GeneralXPBoost>(IdOf, GeneralsAreOpen),
                    {Type::GeneralsEnergyRefillItems, nullptr, nullptr, GeneralsAreOpen},
                    {Type::GeneralUnfreezeItems, nullptr, nullptr, GeneralsAreOpen}};
        // For single kinds GetItems uses neither `Has` nor `Order`, and the view and the currency
        // have no effect. Only pieces that the player owns are listed, even in the view of buyable
        // items.
        case MissionChest: return {{.ItemType = Type::StaticBonusPackItems, .IsSingle = true}};
        case GachaChests: return {{.ItemType = Type::GachaChestItems, .IsSingle = true}};
        case BlueLightItem: return {{Type::BluelightBonusItems}};
        // A category without a case gives no cards, and its count is 0.
        default: return {};
    }
}

static bool IsShown(const Item& item, MarketView view, std::optional<ResourceTypeId> currency) {
    // Price and currency matter only when buying. What the player owns stays visible even if it
    // can't be bought any more.
    if (view != MarketView::BuyableItems) return true;
    // HasPrice has to come first, because the price is dereferenced after it. Without a currency,
    // any price will do.
    return item.HasPrice() && item.CanBePurchased() && (!currency || item.OriginalPrice()->FromType(*currency) > 0);
}

static void AddSingle(const Guard& user, const Ref<const Item>& item, List<MarketStock>& result) {
    const auto box = user.BlackMarket().GetBmiBox(item->Id);
    const auto now = user.Normalization().Time();
    // Without a box there are no dates, and the cards below get none.
    const auto dates = box ? box->GetActiveExpiryDates(now) : nullptr;
    const int32_t count = user.BlackMarket().GetItemsCount(item->Id);
    // With a count of 3 and two dates, the first two cards get one date each and the third gets
    // none. A count of 0 adds nothing.
    for (int32_t i = 0; i < count; ++i)
        result.Add({item, 1, item->Id, dates && i < dates.Count() ? std::optional(dates[i]) : std::nullopt});
}

static void AddMerged(const Guard& user, const Kind& kind, MarketView view, std::optional<ResourceTypeId> currency, List<MarketStock>& result) {
    // The map is sorted by its key, which puts the cards in ascending order. A new entry starts
    // with no item and a count of 0.
    std::map<double, MarketStock> found;
    for (const auto& item : StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId()[kind.ItemType]) {
        if (kind.Has && !kind.Has(*item)) continue;
        // Those for sale differ by their price if by nothing else.
        auto& stock = found[kind.Order && view != MarketView::AllItems ? kind.Order(*item) : item->Id];
        // An item that isn't shown still creates its entry and adds its count below. Say that two
        // items share the key 3600: the player owns 2 of A, which isn't for sale, and none of B,
        // which is. The result is one card that shows B with a count of 2 and the `ItemId` of A.
        // If several items qualify, the last one wins.
        if (IsShown(*item, view, currency)) stock.Item = item;
        const auto count = user.BlackMarket().GetItemsCount(item->Id);
        if (count > 0) stock.ItemId = item->Id;
        stock.Count += count;
    }
    for (auto& [order, stock] : found) {
        // Drops entries in which no item may be shown, whatever their count. A count of 0 is a
        // reason to drop the card only in the view of own items.
        if (!stock.Item || (view == MarketView::OwnItemsOnly && stock.Count == 0)) continue;
        // If the player owns none of the merged items, the id is that of the item shown.
        if (!stock.ItemId) stock.ItemId = stock.Item->Id;
        result.Add(std::move(stock));
    }
}

List<MarketStock> BlackMarketItemsProvider::GetItems(const Guard& user, Categories category, MarketView view, std::optional<ResourceTypeId> currency) {
    auto result = List<MarketStock>::New();
    for (const auto& kind : KindsOf(category)) {
        // The condition gets the view as well, because some kinds are closed only for buying.
        if (kind.IsOpen && !kind.IsOpen(user, view)) continue;
        if (!kind.IsSingle) {
            AddMerged(user, kind, view, currency, result);
            continue;
        }
        for (const auto& item : StaticData::Current()->BlackMarketData->BlackMarketItemsByTypeId()[kind.ItemType]) AddSingle(user, item, result);
    }
    return result;
}

int32_t BlackMarketItemsProvider::ItemsCountByCategories(const Guard& user, Categories category) {
    // Adds up pieces and not cards: one card with 3 and another with 2 give 5. Items of kinds that
    // are closed at present don't count.
    return static_cast<int32_t>(GetItems(user, category, MarketView::OwnItemsOnly).Sum(&MarketStock::Count));
}

}
