#include "core/AppModel.h"
#include "model/alliance/AllianceTacticsData.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/BaseWorkerWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/buildings/ConstructionWorkerHelper.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/market/MarketOffers.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemData.h"
#include "screens/vip/VipItemsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

namespace {

using enum EffectTypeId;

/// A type of effect that the player can start with an item. The list of effects has the same order as `Kinds`.
struct Kind {
    EffectTypeId Effect;
    /// The category of the black market that sells items with this effect.
    Categories Shop;
    /// True if another item can extend the running effect.
    bool IsProlongable = true;
};
constexpr Kind Kinds[] = {{GeneralXPBoost, Categories::Generals},
                          {UserAttackPowerBonus, Categories::ArmyPowerBoosts},
                          {CooperativeAttackOffenceBonus, Categories::CooperativeAttackItems},
                          {UserDefensePowerBonus, Categories::ArmyPowerBoosts},
                          {UserAttackAndDefensePowerBonus, Categories::ArmyPowerBoosts, false},
                          {SectorDefensePowerBonus, Categories::SectorDefence},
                          {BunkerTroopsCapacity, Categories::BunkerTroopsCapacity},
                          {UserFullProtection, Categories::SectorShield, false},
                          {UserProtectionIntelligence, Categories::SectorShield, false},
                          {UserAutoMoveTroopsBunker, Categories::UnitsAutoHideItem, false},
                          {UserFakeArmy, Categories::FakeArmy, false},
                          {ArtilleryTrainingBoost, Categories::TrainingBoosts, false},
                          {AirTrainingBoost, Categories::TrainingBoosts, false},
                          {AdditionalExternalSlots, Categories::AdditionalExternalSlots},
                          {UserBonusBattleExperience, Categories::ExpBoosts, false},
                          {TroopsTierBattleExperienceInfantry, Categories::UnitsExpBoost},
                          {TroopsTierBattleExperienceArmoured, Categories::UnitsExpBoost},
                          {TroopsTierBattleExperienceArtillery, Categories::UnitsExpBoost},
                          {TroopsTierBattleExperienceAerospace, Categories::UnitsExpBoost},
                          {DynamicMinesBonusMining, Categories::MiningBoosts, false},
                          {MoneyConsumptionReduce, Categories::ConsumptionBoosts},
                          {MoneyMiningBoost, Categories::ResourceAcceleration},
                          {TitaniteMiningBoost, Categories::ResourceAcceleration},
                          {UraniumMiningBoost, Categories::ResourceAcceleration},
                          {FuturePlasmaMiningBoost, Categories::ResourceAcceleration},
                          {ExternalSlotsRobberyResult, Categories::ScrewsBoost, false}};

/// An effect from a daily reward has a special description, which contains its strength and duration. Returns the key
/// of this description, or null if daily rewards don't contain this type of effect.
const char* PrizeTextOf(EffectTypeId effect) {
    switch (effect) {
    case AllTroopsTrainingSpeed: return "forms-myItems-newLoyaltyProgram-allTroopsTraingSpeed";
    case RobberedResourcesBonus: return "forms-myItems-newLoyaltyProgram-robberedResourcesBonus";
    case TroopsSpeedBoost: return "forms-myItems-newLoyaltyProgram-troopsSpeedBoost";
    case UserAttackAndDefensePowerBonus: return "forms-myItems-newLoyaltyProgram-userAttackAndDefensePowerBonus";
    case ExternalSlotsRobberyResult: return "forms-myItems-newLoyaltyProgram-externalSlotsRobberyResult";
    case ExperienceBonus: return "forms-myItems-newLoyaltyProgram-experienceBonus";
    case InventoryItemInstantPowdering: return "forms-myItems-newLoyaltyProgram-inventoryItemInstantPowdering";
    case ExternalSlotsUnitSpeed: return "forms-myItems-newLoyaltyProgram-externalSlotsUnitSpeed";
    default: return nullptr;
    }
}

String NameOf(EffectTypeId effect) {
    return Localized(Format("controls-EffectType-{0}", effect));
}

/// Returns the description of an active effect, and how often it can still be used if this is limited.
String DescriptionOf(const EffectItem& effect) {
    const auto& state = *effect.ActiveState;
    auto lines = List<String>::New();
    const double power = state.Power.value_or(0);
    const auto* dailyRewardKey =
        effect.Source == EffectSource::DailyRewardProgram ? PrizeTextOf(effect.TypeId) : nullptr;
    if (dailyRewardKey) {
        // The power of `RobberedResourcesBonus` is a factor, such as 1.2. For all other effects, it is a percentage.
        const double percent = effect.TypeId == RobberedResourcesBonus ? (power - 1) * 100 : power;
        const auto duration =
            FormatHelper::GetDateTimeString(state.LifeTime, DateFormatModes::Full, {.IgnoreWeeks = true});
        lines.Add(Localized(dailyRewardKey, percent, duration));
    } else if (effect.TypeId == BunkerTroopsCapacity) {
        lines.Add(Localized("forms-myItems-bunkerCapacity", power));
    } else {
        lines.Add(Localized(Format("trophyItems-description-effect-{0}", static_cast<int32_t>(effect.TypeId))));
    }
    if (state.UsageLeft) lines.Add(Localized("forms-myItems-usesLeft", *state.UsageLeft));
    return String::Join("\n", lines);
}

bool IsShown(const EffectItem& effect) {
    const auto& state = effect.ActiveState;
    return state && effect.TypeId != WisdomPointsBonus && state->UsageLeft.value_or(1) > 0 &&
           !TemporarySectorSkinHelper::IsBroughtBySkin(effect);
}

/// Returns the active effects that the list shows. The dragon's effects aren't included, because the dragon has its own
/// screen.
List<Ref<EffectItem>> GetRunning(const UserReadGuard& user) {
    return user.Effect()
        .GetAllActiveEffects(/*includeDragonEffects=*/false, /*includeSkinEffects=*/true)
        .Where([](const auto& effect) { return IsShown(*effect); });
}

Action<int32_t> Choose(const Ref<BuyAndUseItemState>& items) {
    return [items](int32_t) { AppViewModel::Popups()->Open(items); };
}

/// Returns the row for an active effect. If an item can prolong the effect and the player has or can buy one, the row
/// has a button for this.
MarketOffer OfferOf(const UserReadGuard& user, const Ref<EffectItem>& effect, bool isProlongable) {
    const auto& state = *effect->ActiveState;
    MarketOffer offer{.Icon = TrophyDataFactory::GetIcon(user, effect),
                      .Name = NameOf(effect->TypeId),
                      .Description = DescriptionOf(*effect),
                      .Until = state.Until};
    // `ExtraValue` is the text on the icon for the strength of the effect. If an item has started the effect, use the
    // text from the item's icon, so that both icons look the same.
    if (const auto item = StaticData::Current()->BlackMarketData->GetType(state.BlackMarketItemTypeId))
        offer.Icon->ExtraValue = TrophyDataFactory::GetIcon(user, *item)->ExtraValue;
    if (!isProlongable) return offer;
    constexpr std::optional<DateTime> NoDeadline;
    const auto activeItemId = static_cast<int32_t>(state.BlackMarketItemTypeId);
    const auto items = BuyAndUseItemParamsBuilder::Build(effect->TypeId, NoDeadline, activeItemId);
    if (items) {
        offer.Use = Choose(items);
        offer.UseText = Localized("forms-myItems-activeItems-prolong");
    }
    return offer;
}

/// Adds a row for an effect whose items are only sold as part of an offer in the shop. The button opens this offer.
/// Adds nothing if there is no such offer now.
void AddFromShop(const UserReadGuard& user, EffectTypeId effect, const String& description, List<MarketOffer>& offers) {
    const auto itemsWithEffect = StaticData::Current()->BlackMarketData->Items.Where(
        [&](const auto& item) { return item->EffectData && item->EffectData->TypeId == effect; });
    const auto pack = OfferPacksHelper::GetFilteredOfferWithBmi(user, itemsWithEffect.Select(&BlackMarketItem::Id));
    if (pack)
        offers.Add({.Icon = TrophyDataFactory::GetIcon(user, *itemsWithEffect.First()),
                    .Name = NameOf(effect),
                    .Description = description,
                    .Use = OfferPacksHelper::Opening(user, pack),
                    .UseText = Localized("forms-temporarySkin-toOffer")});
}

/// Adds a row for an effect that isn't active, with a button that starts it. Adds nothing if the player has no item
/// with this effect and can't get one. `hasEnded` is true if the effect was active before.
void AddIdle(const UserReadGuard& user, const Kind& kind, bool hasEnded, List<MarketOffer>& offers) {
    const auto description = Localized(hasEnded ? "forms-myItems-expired" : "forms-myItems-notActive");
    const auto items = BuyAndUseItemParamsBuilder::Build(kind.Effect);
    if (!items) return AddFromShop(user, kind.Effect, description, offers);
    // The market hides items that the player can't use yet, so don't suggest them here either.
    const auto isInMarket = [&](MarketView view) {
        const auto stocks = BlackMarketItemsProvider::GetItems(user, kind.Shop, view);
        return items->Items.Any([&](const auto& item) {
            return stocks.Any([&](const MarketStock& stock) { return stock.Item == item; });
        });
    };
    if (!isInMarket(MarketView::OwnItemsOnly) && !isInMarket(MarketView::BuyableItems)) return;
    offers.Add({.Icon = TrophyDataFactory::GetIcon(user, *items->Items[0]),
                .Name = NameOf(kind.Effect),
                .Description = description,
                .Use = Choose(items),
                .UseText = Localized("forms-myItems-start")});
}

/// Adds the VIP status to `active` or, if it isn't active but the player can start it, to `inactive`.
void AddVip(const UserReadGuard& user, List<MarketOffer>& active, List<MarketOffer>& inactive) {
    const auto vip = user.Vip().ActiveState();
    const auto hasActivators = [&](MarketView view) {
        return BlackMarketItemsProvider::GetItems(user, Categories::VipActivators, view).Count() > 0;
    };
    const bool hasItems = hasActivators(MarketView::OwnItemsOnly);
    if (!vip && !hasItems && !hasActivators(MarketView::BuyableItems)) return;
    MarketOffer offer{.Icon = TrophyItemData::WithPicture("Vip"), .Name = Localized("forms-myItems-vip")};
    offer.Description =
        vip ? Localized("forms-myItems-vip-level", user.Vip().VipLevel()) : Localized("forms-myItems-notActive");
    if (vip) offer.Until = vip->EndTime;
    // If the status is already active, show a button only if the player owns an item that prolongs it. The market
    // sells no such items as long as the status is active.
    if (!vip || hasItems) {
        offer.Use = [](int32_t) { VipItemsHelper::ActivateStatus(); };
        offer.UseText = Localized(vip ? "forms-myItems-activeItems-prolong" : "forms-myItems-start");
    }
    (vip ? active : inactive).Add(std::move(offer));
}

/// Adds a row for each temporary worker of this type to `active`. If the player can hire another worker, adds a row
/// with a button for this to `inactive`. If the player already has the maximum number of workers, a button in the last
/// worker's row extends a worker's time instead.
void AddWorkers(const UserReadGuard& user, WorkerTypes type, const char* picture, const char* name,
                List<MarketOffer>& active, List<MarketOffer>& inactive) {
    const auto icon = TrophyItemData::WithPicture(picture);
    const auto endTimes = ConstructionWorkerHelper::WorkersOf(user, type).GetAdditional();
    for (const auto endTime : endTimes) active.Add({.Icon = icon, .Name = Localized(name), .Until = endTime});
    const bool canHireOrExtend = ConstructionWorkerHelper::HasAdditionalWorker(user, type);  // with an item or an offer
    if (!canHireOrExtend) return;
    const auto hire = [type](int32_t) { ConstructionWorkerHelper::BuyAdditionalWorker(type); };
    if (ConstructionWorkerHelper::HasPlaceForTemporary(user, type)) {
        inactive.Add({.Icon = icon,
                      .Name = Localized(name),
                      .Description = Localized("forms-myItems-notActive"),
                      .Use = hire,
                      .UseText = Localized("actionPanel-hire")});
    } else if (!endTimes.IsNullOrEmpty()) {
        auto& lastWorker = active[active.Count() - 1];
        lastWorker.Use = hire;
        lastWorker.UseText = Localized("forms-myItems-activeItems-prolong");
    }
}

/// Adds one row for all active effects of the player's alliance, with a button that lists them.
void AddAlliance(const UserReadGuard& user, List<MarketOffer>& offers) {
    const auto& alliance = user.Alliance();
    const auto effects = alliance.HasAlliance() && !alliance.DeletionInProgress()
                             ? alliance.Tactics().GetActiveEffects(alliance.Id())
                             : nullptr;
    if (effects.IsNullOrEmpty()) return;
    offers.Add({.Icon = TrophyItemData::WithPicture("Power"),
                .Name = Localized("forms-myItems-allianceEffects"),
                .Description = Localized("forms-myItems-allianceEffects-count", effects.Count()),
                .Until = effects.Min(&AllianceTacticsEffect::ToTime),  // when the first effect ends
                .Use =
                    [id = alliance.Id()](int32_t) {
                        AppViewModel::Popups()->Open(PopupType::AllianceEffectsPopup, New<AllianceFormState>(id));
                    },
                .UseText = Localized("forms-myItems-allianceEffects-show")});
}

}

int32_t MarketOffers::CountActive(const UserReadGuard& user) {
    int32_t count = GetRunning(user).Count() + (user.Vip().ActiveState() != nullptr);
    for (const auto type : {WorkerTypes::BuildWorker, WorkerTypes::ResearchWorker, WorkerTypes::DestroyWorker})
        count += ConstructionWorkerHelper::WorkersOf(user, type).GetAdditional().Count() > 0;
    return count;
}

/// Adds the active effects of one kind to `active`. If the player can start another effect of this kind, adds a row
/// with a button for this to `inactive`. `hasEnded` is true if an effect of this kind has already ended.
static void AddEffects(const UserReadGuard& user, const Kind& kind, const List<Ref<EffectItem>>& effects, bool hasEnded,
                       List<MarketOffer>& active, List<MarketOffer>& inactive) {
    for (const auto& effect : effects) active.Add(OfferOf(user, effect, kind.IsProlongable));
    // Usually, only one effect of a kind can be active. Only the items that add a temporary slot for an outpost can be
    // used several times.
    const int32_t limit =
        kind.Effect == AdditionalExternalSlots ? ExternalBuildingsWrapper::GetEffectAdditionalSlotsLimit() : 1;
    // Only effects from items count for `limit`. The player can use an item even if, for example, the dragon already
    // causes the same effect.
    const int32_t countFromItems =
        effects.Count([](const auto& effect) { return !ItemChecks::IsIndependentOfItems(*effect); });
    if (countFromItems < limit) AddIdle(user, kind, hasEnded, inactive);
}

/// If effects have ended, the next row shows how many, and has a button that removes them.
List<MarketOffer> MarketOffers::GetActive(const UserReadGuard& user) {
    auto active = List<MarketOffer>::New(), inactive = List<MarketOffer>::New();
    AddVip(user, active, inactive);
    AddWorkers(user, WorkerTypes::BuildWorker, "Worker", "forms-myItems-worker", active, inactive);
    AddWorkers(user, WorkerTypes::ResearchWorker, "Researcher", "forms-myItems-researcher", active, inactive);
    AddWorkers(user, WorkerTypes::DestroyWorker, "Breaker", "forms-myItems-breaker", active, inactive);

    const auto endedEffects =
        user.Effect()
            .GetAllEffects(/*includeDragonEffects=*/false, /*includeSkinEffects=*/true)
            .Where([](const auto& effect) { return !effect->ActiveState && effect->FinishedState; });
    auto remainingEffects = GetRunning(user);  // those that have no row yet
    for (const auto& kind : Kinds) {
        const auto isOfKind = [&](const auto& effect) { return effect->TypeId == kind.Effect; };
        const bool hasEnded = endedEffects.Any(isOfKind);
        AddEffects(user, kind, remainingEffects.Where(isOfKind), hasEnded, active, inactive);
        remainingEffects.RemoveAll(isOfKind);
    }
    // No item prolongs effects that aren't in `Kinds`.
    for (const auto& effect : remainingEffects) active.Add(OfferOf(user, effect, /*isProlongable=*/false));
    AddAlliance(user, active);
    if (endedEffects.Count() > 0)
        active.Add({.Icon = TrophyItemData::WithPicture("Time"),
                    .Name = Localized("forms-myItems-expiredCount", endedEffects.Count()),
                    .Use = [](int32_t) { New<RemoveFinishedStatesCmd>()->BlockUi()->Execute(); },
                    .UseText = Localized("forms-myItems-hideExpired")});
    active.AddRange(inactive);
    return active;
}

}
