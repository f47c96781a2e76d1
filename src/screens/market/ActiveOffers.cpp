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

/// A type of temporary effects, in the order in which they are shown.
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

/// Returns the text key for an effect that daily rewards bring. Returns null for other effects.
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

/// Describes an active effect and how often it can still be used.
String DescriptionOf(const EffectItem& effect) {
    const auto& state = *effect.ActiveState;
    auto lines = List<String>::New();
    const double power = state.Power.value_or(0);
    if (const auto* key = effect.Source == EffectSource::DailyRewardProgram ? PrizeTextOf(effect.TypeId) : nullptr)
        lines.Add(Localized(key, effect.TypeId == RobberedResourcesBonus ? (power - 1) * 100 : power,
                       FormatHelper::GetDateTimeString(state.LifeTime, DateFormatModes::Full, {.IgnoreWeeks = true})));
    else if (effect.TypeId == BunkerTroopsCapacity)
        lines.Add(Localized("forms-myItems-bunkerCapacity", 100 + power));
    else
        lines.Add(Localized(Format("trophyItems-description-effect-{0}", static_cast<int32_t>(effect.TypeId))));
    if (state.UsageLeft) lines.Add(Localized("forms-myItems-usesLeft", *state.UsageLeft));
    return String::Join("\n", lines);
}

bool IsShown(const EffectItem& effect) {
    const auto& state = effect.ActiveState;
    return state && effect.TypeId != WisdomPointsBonus && state->UsageLeft.value_or(1) > 0 &&
           !TemporarySectorSkinHelper::IsBroughtBySkin(effect);
}

List<Ref<EffectItem>> GetRunning(const UserReadGuard& user) {
    return user.Effect().GetAllActiveEffects(false, true).Where([](const auto& effect) { return IsShown(*effect); });
}

Action<int32_t> Choose(const Ref<BuyAndUseItemState>& items) {
    return [items](int32_t) { AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, items); };
}

/// Returns the row for an active effect. The player can prolong some of them with an item.
MarketOffer OfferOf(const UserReadGuard& user, const Ref<EffectItem>& effect, bool isProlongable) {
    const auto& state = *effect->ActiveState;
    MarketOffer offer{.Icon = TrophyDataFactory::GetIcon(user, effect),
                      .Name = NameOf(effect->TypeId),
                      .Description = DescriptionOf(*effect),
                      .Until = state.Until};
    // Use the strength of the item that has caused the effect.
    if (const auto item = StaticData::Current()->BlackMarketData->GetType(state.BlackMarketItemTypeId))
        offer.Icon->ExtraValue = TrophyDataFactory::GetIcon(user, *item)->ExtraValue;
    const auto items = isProlongable ? BuyAndUseItemParamsBuilder::Build(
                                           effect->TypeId, {}, static_cast<int32_t>(state.BlackMarketItemTypeId))
                                     : nullptr;
    if (items) {
        offer.Use = Choose(items);
        offer.UseText = Localized("forms-myItems-activeItems-prolong");
    }
    return offer;
}

/// Adds effects that the player could activate.
void AddIdle(const UserReadGuard& user, const Kind& kind, bool hasEnded, List<MarketOffer>& offers) {
    const auto description = Localized(hasEnded ? "forms-myItems-expired" : "forms-myItems-notActive");
    const auto items = BuyAndUseItemParamsBuilder::Build(kind.Effect);
    if (!items) {
        // Some effects are only available in offers of the shop.
        const auto inPacks = StaticData::Current()->BlackMarketData->Items.Where([&](const auto& item) {
            return item->EffectData && item->EffectData->TypeId == kind.Effect;
        });
        const auto pack = OfferPacksHelper::GetFilteredOfferWithBmi(user, inPacks.Select(&BlackMarketItem::Id));
        if (pack)
            offers.Add({.Icon = TrophyDataFactory::GetIcon(user, *inPacks.First()),
                        .Name = NameOf(kind.Effect),
                        .Description = description,
                        .Use = OfferPacksHelper::Opening(user, pack),
                        .UseText = Localized("forms-temporarySkin-toOffer")});
        return;
    }
    const auto isThere = [&](MarketView view) {
        const auto open = BlackMarketItemsProvider::GetItems(user, kind.Shop, view);
        return items->Items.Any(
            [&](const auto& item) { return open.Any([&](const MarketStock& stock) { return stock.Item == item; }); });
    };
    if (!isThere(MarketView::OwnItemsOnly) && !isThere(MarketView::BuyableItems)) return;
    offers.Add({.Icon = TrophyDataFactory::GetIcon(user, *items->Items[0]),
                .Name = NameOf(kind.Effect),
                .Description = description,
                .Use = Choose(items),
                .UseText = Localized("forms-myItems-start")});
}

/// Adds the VIP status: to the active effects, or to those that the player could start.
void AddVip(const UserReadGuard& user, List<MarketOffer>& offers, List<MarketOffer>& idle) {
    const auto vip = user.Vip().ActiveState();
    const auto count = [&](MarketView view) {
        return BlackMarketItemsProvider::GetItems(user, Categories::VipActivators, view).Count();
    };
    const bool hasItems = count(MarketView::OwnItemsOnly) > 0;
    if (!vip && !hasItems && count(MarketView::BuyableItems) == 0) return;
    MarketOffer offer{.Icon = TrophyItemData::WithPicture("Vip"), .Name = Localized("forms-myItems-vip")};
    offer.Description =
        vip ? Localized("forms-myItems-vip-level", user.Vip().VipLevel()) : Localized("forms-myItems-notActive");
    if (vip) offer.Until = vip->EndTime;
    if (!vip || hasItems) {
        offer.Use = [](int32_t) { VipItemsHelper::ActivateStatus(); };
        offer.UseText = Localized(vip ? "forms-myItems-activeItems-prolong" : "forms-myItems-start");
    }
    (vip ? offers : idle).Add(std::move(offer));
}

/// Adds the temporary workers of one type, and the item that hires or prolongs them.
void AddWorkers(const UserReadGuard& user, WorkerTypes type, const char* picture, const char* name,
                List<MarketOffer>& offers, List<MarketOffer>& idle) {
    const auto icon = TrophyItemData::WithPicture(picture);
    const auto ends = ConstructionWorkerHelper::WorkersOf(user, type).GetAdditional();
    for (const auto end : ends) offers.Add({.Icon = icon, .Name = Localized(name), .Until = end});
    if (!ConstructionWorkerHelper::HasAdditionalWorker(user, type)) return;
    // If there is no free place for another worker, the item extends the time of the last one.
    const bool isProlonged = !ConstructionWorkerHelper::HasPlaceForAdditional(user, type);
    if (isProlonged && ends.IsNullOrEmpty()) return;
    if (!isProlonged)
        idle.Add({.Icon = icon, .Name = Localized(name), .Description = Localized("forms-myItems-notActive")});
    auto& offer = isProlonged ? offers[offers.Count() - 1] : idle[idle.Count() - 1];
    offer.Use = [type](int32_t) { ConstructionWorkerHelper::BuyAdditionalWorker(type); };
    offer.UseText = Localized(isProlonged ? "forms-myItems-activeItems-prolong" : "actionPanel-hire");
}

/// Adds the effects that the alliance currently has.
void AddAlliance(const UserReadGuard& user, List<MarketOffer>& offers) {
    const auto& alliance = user.Alliance();
    const auto effects = alliance.HasAlliance() && !alliance.DeletionInProgress()
                             ? alliance.Tactics().GetActiveEffects(alliance.Id())
                             : nullptr;
    if (effects.IsNullOrEmpty()) return;
    offers.Add({.Icon = TrophyItemData::WithPicture("Power"),
                .Name = Localized("forms-myItems-allianceEffects"),
                .Description = Localized("forms-myItems-allianceEffects-count", effects.Count()),
                .Until = effects.Min(&AllianceTacticsEffect::ToTime),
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

/// Lists all active effects, followed by those that the player could start.
List<MarketOffer> MarketOffers::GetActive(const UserReadGuard& user) {
    auto offers = List<MarketOffer>::New(), idle = List<MarketOffer>::New();
    AddVip(user, offers, idle);
    AddWorkers(user, WorkerTypes::BuildWorker, "Worker", "forms-myItems-worker", offers, idle);
    AddWorkers(user, WorkerTypes::ResearchWorker, "Researcher", "forms-myItems-researcher", offers, idle);
    AddWorkers(user, WorkerTypes::DestroyWorker, "Breaker", "forms-myItems-breaker", offers, idle);
    const auto ended = user.Effect().GetAllEffects(false, true).Where([](const auto& effect) {
        return !effect->ActiveState && effect->FinishedState;
    });
    auto others = GetRunning(user);
    for (const auto& kind : Kinds) {
        const auto isOfKind = [&](const auto& effect) { return effect->TypeId == kind.Effect; };
        const auto running = others.Where(isOfKind);
        for (const auto& effect : running) offers.Add(OfferOf(user, effect, kind.IsProlongable));
        const int32_t most = kind.Effect == AdditionalExternalSlots
                                 ? ExternalBuildingsWrapperReadOnly::GetEffectAdditionalSlotsLimit()
                                 : 1;
        const int32_t taken = running.Count([](const auto& effect) { return !ItemChecks::IsBesideItems(*effect); });
        if (taken < most) AddIdle(user, kind, ended.Any(isOfKind), idle);
        others.RemoveAll(isOfKind);
    }
    for (const auto& effect : others) offers.Add(OfferOf(user, effect, false));
    AddAlliance(user, offers);
    if (ended.Count() > 0)
        offers.Add({.Icon = TrophyItemData::WithPicture("Time"),
                    .Name = Localized("forms-myItems-expiredCount", ended.Count()),
                    .Use = [](int32_t) { New<RemoveFinishedStatesCmd>()->BlockUi()->Execute(); },
                    .UseText = Localized("forms-myItems-hideExpired")});
    offers.AddRange(idle);
    return offers;
}

}
