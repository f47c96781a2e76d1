#include "screens/market/MarketOffers.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/ImprovementCommands.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/messages/ContactCommands.h"
#include "model/messages/InvitationWrapper.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserRef.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/ItemTexts.h"
#include "screens/profile/InventoryHelper.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemData.h"
#include "screens/troops/training/UnitBuyingQuantityHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

static String TimeTo(const UserReadGuard& user, DateTime end) {
    return FormatHelper::GetDateTimeString(end - user.Normalization().Time(), DateFormatModes::Full);
}

/// Returns the largest quantity that the player can buy with one tap. This is 1 for items that are only sold one at a
/// time. For other items, it is the quantity that the player can afford, but at least 1. So the player can always tap
/// the button for buying, which then shows how to get missing resources.
static int32_t GetMostToBuy(const UserReadGuard& user, const BlackMarketItem& item, const Resources& price) {
    if (!ItemPurchase::IsSoldTogether(item)) return 1;
    const auto& resources = *user.Resources().Raw();
    // Construction blocks are only useful for upgrading the logistics centre. So the player can't buy more than all of
    // its remaining levels cost.
    const auto count =
        item.ConstructionPointsData
            ? UnitBuyingQuantityHelper::CalculateAvailableConstructionBlocksQuantity(user, resources, price)
            : UnitBuyingQuantityHelper::CalculateAvailableQuantity(resources, price);
    constexpr int32_t MaxQuantity = 100;
    return std::clamp(count, 1, MaxQuantity);
}

/// Returns the running effect that increases the production of the same resource as `boosted`, or null if there is
/// none. Also returns null if `boosted` contains money, titanite and uranium. Each of them has its own effect, and
/// these can end at different times.
static Ref<EffectItem> FindRunningBoost(const UserReadGuard& user, const Resources& boosted) {
    using enum EffectTypeId;
    const bool isForAll = boosted.Money > 0 && boosted.Titanite > 0 && boosted.Uranium > 0;
    if (isForAll) return nullptr;
    auto type = FuturePlasmaMiningBoost;
    if (boosted.Money > 0)
        type = MoneyMiningBoost;
    else if (boosted.Titanite > 0)
        type = TitaniteMiningBoost;
    else if (boosted.Uranium > 0)
        type = UraniumMiningBoost;
    return user.Effect()
        .GetAllActiveEffects(/*includeDragonEffects=*/false, /*includeSkinEffects=*/true)
        .FirstOrDefault([type](const auto& effect) { return effect->TypeId == type; });
}

/// The market shows next to some items how long their effect is still running. Returns this effect. Returns null if
/// there is none, or if the market doesn't show this time for this type of item.
static Ref<EffectItem> FindRunning(const UserReadGuard& user, const BlackMarketItem& item) {
    using enum EffectTypeId;
    const auto& effects = user.Effect();
    if (const auto& boost = item.ResourcesBoostData) return FindRunningBoost(user, *boost->Resources);
    const auto type = item.EffectData ? item.EffectData->TypeId : None;
    switch (type) {
    case GeneralXPBoost:
    case TroopsTierBattleExperienceInfantry:
    case TroopsTierBattleExperienceArmoured:
    case TroopsTierBattleExperienceArtillery:
    case TroopsTierBattleExperienceAerospace: return effects.GetActiveEffectForCurrentUser(type);
    case UserBonusBattleExperience:
    case UserAttackPowerBonus:
    case UserDefensePowerBonus:
    case UserAttackAndDefensePowerBonus:
    case SectorDefensePowerBonus:
    case UserFakeArmy:
    case ArmoredTrainingBoost:
    case ArtilleryTrainingBoost:
    case AirTrainingBoost:
    case DynamicMinesBonusMining:
    case BunkerTroopsCapacity:
    case ExternalSlotsRobberyResult:
    case CooperativeAttackOffenceBonus: {
        const auto running = effects.GetActiveEffectForCurrentUser(type, EffectSource::BlackMarketItem);
        const bool isFromSameItem =
            running && running->ActiveState->BlackMarketItemTypeId == BlackMarketItemId{item.Id};
        return isFromSameItem ? running : nullptr;  // items with a different strength don't extend the effect
    }
    default: return nullptr;
    }
}

/// Returns the row for an item: its price, and whether the player can buy or use it now.
static MarketOffer OfferOf(const UserReadGuard& user, const MarketStock& stock, MarketView view) {
    const auto& item = stock.Item;
    const auto use = ItemPurchase::UseOf(*item);
    const bool isOwn = view == MarketView::OwnItemsOnly;
    MarketOffer offer{.Icon = TrophyDataFactory::GetIcon(user, *item),
                      .Name = LocalizedText::TextOf(item->Name),
                      .Description = ItemTexts::GetDescription(*item),
                      .Amount = stock.Count,
                      .Until = stock.ExpireTime};
    // Construction blocks and upgrade kits are added to counters when they are bought, so the player never owns them as
    // items. Show these counters.
    if (item->ConstructionPointsData && !isOwn) offer.Amount = user.Invitation().ConstructionBlocks();
    if (item->PackData && !isOwn)
        offer.Amount = user.BlackMarket().GetPackItemsCount(static_cast<int32_t>(item->PackData->Type));
    if (String::IsNullOrEmpty(offer.Description)) offer.Description = offer.Icon->Description;
    if (const auto running = FindRunning(user, *item)) {
        offer.Until = running->ActiveState->Until;
        offer.UntilText = item->EffectData ? "forms-blackMarket-running" : "forms-blackMarket-boosted";
    }
    const auto obstacle = isOwn ? String("") : ItemChecks::FindObstacle(user, *item);
    if (obstacle != "") offer.Description = obstacle;
    if (!isOwn && obstacle == "" && item->CanBePurchased()) offer.Price = user.Shop().GetBlackMarketItemPrice(item);
    if (offer.Price) {
        if (item->OriginalPrice()->GetAny() > offer.Price->GetAny()) offer.OldPrice = item->OriginalPrice();
        offer.MaxQuantity = GetMostToBuy(user, *item, *offer.Price);
        // Items for experience levels and for the VIP status are always used immediately, so there is no button for
        // buying them without using them.
        if (!item->LevelUpPointsData && !item->VipActivatorData)
            offer.Buy = [item](int32_t count) { ItemPurchase::Buy(item, nullptr, count); };
        // Players whose rank doesn't allow them to start joint attacks would waste this item, so it isn't used at once.
        const bool isForJointAttacks =
            item->EffectData && item->EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus;
        const bool isUsable = use == ItemUse::Single || use == ItemUse::Together || item->VipActivatorData;
        if (isUsable && !isForJointAttacks)
            offer.BuyAndUse = [item](int32_t) { ItemPurchase::BuyAndUse(item); };
    }
    const auto own = stock.ExpireTime ? item : BlackMarketItemsProvider::GetOwn(user, *item).Item;
    const auto box = isOwn && !stock.ExpireTime && own ? user.BlackMarket().GetBmiBox(own->Id) : nullptr;
    const auto dates = box ? box->GetActiveExpiryDates(user.Normalization().Time()) : nullptr;
    if (!dates.IsNullOrEmpty()) {
        offer.Until = *std::ranges::min_element(dates);
        offer.UntilText = "forms-myItems-firstGoes";
    }
    int32_t has = 0;
    if (stock.ExpireTime)
        has = 1;  // this offer is about a single item
    else if (own)
        has = user.BlackMarket().GetItemsCount(own->Id);
    // If the player already owns an item that adds a slot for an outpost, `BuyAndUse` would use that item and buy
    // nothing. `Use` does the same, so hide the button for buying and using.
    if (has > 0 && item->EffectData && item->EffectData->TypeId == EffectTypeId::AdditionalExternalSlots)
        offer.BuyAndUse = nullptr;
    if (has > 0 && use != ItemUse::Elsewhere) {
        if (!ItemChecks::HasRoom(user, *item)) {
            if (isOwn)
                offer.Description = Localized(item->GeneralsEnergyRefillData ? "popup-blackMarket-energyIsFull"
                                                                             : "popup-blackMarket-noRoom");
            return offer;
        }
        const bool isUsedTogether = use == ItemUse::Together || item->VipActivatorData || item->ResourcesData ||
                                    item->ConstructionWorkersData || item->ResearcherData;
        if (isOwn && isUsedTogether) offer.MaxQuantity = has;
        offer.Use = [own, isOwn, until = stock.ExpireTime](int32_t count) {
            ItemPurchase::Use(own, isOwn ? count : 1, until);
        };
    } else if (!isOwn && !offer.Price) {
        if (const auto pack = OfferPacksHelper::GetFilteredOfferWithBmi(user, {item->Id})) {
            offer.Use = OfferPacksHelper::Opening(user, pack);
            offer.UseText = Localized("forms-temporarySkin-toOffer");
        }
    }
    return offer;
}

/// Returns the offers of chests with equipment. The player can only use the equipment after researching a technology.
/// Chests whose technology isn't researched come last, and their button opens this technology.
static List<MarketOffer> GetArtefacts(const UserReadGuard& user) {
    auto usable = List<MarketOffer>::New(), unusable = List<MarketOffer>::New();
    if (Features()->InventoryChestsDisabled) return usable;
    const auto describe = [](int32_t count, InventoryItemRareness rareness) {
        const auto text = InventoryHelper::GetRarenessText(rareness);
        return Format(String::IsNullOrEmpty(text) ? "{0}" : "{0} ({1})", count, text);
    };
    for (const auto& stock :
         BlackMarketItemsProvider::GetItems(user, Categories::Artefacts, MarketView::BuyableItems)) {
        const auto& equipment = *stock.Item->InventoryItemData;
        const auto& keys = *stock.Item->InventoryKeyData;
        const auto technology = user.Technologies()[equipment.RequiredTechnology];
        auto offer = OfferOf(user, stock, MarketView::BuyableItems);
        offer.Description =
            Localized("forms-blackMarket-artefacts-content", describe(equipment.Count, equipment.Rareness),
                      describe(keys.Count, keys.Rareness),
                      technology ? LocalizedText::TextOf(technology->Type()->Name) : String(""));
        const bool isResearched = !technology || technology->Level() > 0;
        if (!isResearched) {
            offer.Use = [id = equipment.RequiredTechnology](int32_t) {
                AppViewModel::Forms()->Open(New<TechInfoState>(id, /*openPreviousAfterResearch=*/false));
            };
            offer.UseText = Localized("forms-blackMarket-artefacts-toTechnology");
        }
        (isResearched ? usable : unusable).Add(std::move(offer));
    }
    usable.AddRange(unusable);
    return usable;
}

/// Returns an offer for an expired chest. The player can only look at its content and remove it.
static MarketOffer OfferOf(const UserReadGuard& user, const GachaChestItem& expired) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(expired.GachaChestId);
    return {.Icon = item ? TrophyDataFactory::GetIcon(user, *item) : TrophyItemData::WithPicture("Chest"),
            .Name = item ? LocalizedText::TextOf(item->Name) : String(""),
            .Description = Localized("forms-myItems-chests-missed"),
            .Missed = TrophyDataFactory::Get(user, expired.Reward, {.ValueFormatRequired = true}),
            .Use = [id = expired.Id](int32_t) { New<RemoveExpiredGachaChestCmd>(id)->BlockUi()->Execute(); },
            .UseText = Localized("forms-myItems-chests-remove")};
}

/// Returns a row with a button to the list of alliances. It is shown with chests that only members of an alliance can
/// get.
static MarketOffer ToAlliances(const Ref<TrophyItemData>& icon, const char* text) {
    return {.Icon = icon,
            .Name = Localized(text),
            .Use = [](int32_t) { Embassy::Open(EmbassyTab::Alliances); },
            .UseText = Localized("forms-myItems-chests-toAlliances")};
}

/// Adds offers for expired chests. The player can't open them any more, but can look at what was in them and remove
/// them. If there are several expired chests, the first offer removes all of them.
static void AddExpiredChests(const UserReadGuard& user, List<MarketOffer>& offers) {
    const auto chests = user.ClanPurchase().GetExpiredGachaChests();
    if (!chests) return;
    const auto expired = chests.Select([&](const auto& chest) { return OfferOf(user, *chest); });
    if (expired.Count() > 1)
        offers.Add({.Icon = expired[0].Icon,
                    .Name = Localized("forms-myItems-chests-expired", expired.Count()),
                    .Use = [](int32_t) { ItemPurchase::RemoveExpiredGachaChests(); },
                    .UseText = Localized("forms-myItems-chests-removeAll")});
    offers.AddRange(expired);
}

/// Adds rows for getting more chests with random content: a pack in the shop and, for players without an alliance, the
/// list of alliances. When a member of an alliance buys something in the shop, the other members get such a chest. If
/// several packs contain chests, only the one with the best chest is shown.
static void AddSourcesOfGachaChests(const UserReadGuard& user, List<MarketOffer>& offers) {
    const auto bestFirst = StaticData::Current()
                               ->BlackMarketData->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::GachaChestItems]
                               .OrderByDescending(&BlackMarketItem::Id);
    // All rows that this function adds have the picture of the simplest chest.
    const auto icon = bestFirst.Count() > 0 ? TrophyDataFactory::GetIcon(user, *bestFirst.Last()) : nullptr;
    for (const auto& chest : bestFirst)
        if (const auto pack = OfferPacksHelper::GetFilteredOfferWithBmi(user, {chest->Id})) {
            offers.Add({.Icon = icon,
                        .Name = Localized("forms-myItems-chests-inBank"),
                        .Use = OfferPacksHelper::Opening(user, pack),
                        .UseText = Localized("forms-temporarySkin-toOffer")});
            break;
        }
    if (!user.Alliance().HasAlliance()) offers.Add(ToAlliances(icon, "forms-myItems-chests-inAlliances"));
}

/// Returns the player's chests with random content, the expired ones and the ways to get more. If the player has at
/// least `MinCountForBatchOpen` chests, the first row has a button that opens all of them.
static List<MarketOffer> GetGachaChests(const UserReadGuard& user) {
    auto offers = BlackMarketItemsProvider::GetItems(user, Categories::GachaChests, MarketView::OwnItemsOnly)
                      .Select([&](const MarketStock& stock) { return OfferOf(user, stock, MarketView::OwnItemsOnly); });
    const auto& settings = *Features()->ClanPurchase;
    if (offers.Count() > 1 && offers.Count() >= settings.MinCountForBatchOpen)
        offers.Insert(0, {.Icon = offers[0].Icon,
                          .Name = Localized("forms-myItems-chests-all"),
                          .Use = [](int32_t) { ItemPurchase::OpenAllGachaChests(); },
                          .UseText = Localized("forms-myItems-chests-openAll")});
    AddExpiredChests(user, offers);
    if (settings.Enabled) AddSourcesOfGachaChests(user, offers);
    return offers;
}

/// Returns the player's chests from the alliance's missions. If some of them have expired, one row has a button that
/// removes all expired chests. Players without an alliance also see where they can get such chests.
static List<MarketOffer> GetMissionChests(const UserReadGuard& user) {
    auto offers = BlackMarketItemsProvider::GetItems(user, Categories::MissionChest, MarketView::OwnItemsOnly)
                      .Select([&](const MarketStock& stock) { return OfferOf(user, stock, MarketView::OwnItemsOnly); });
    const auto icon = TrophyItemData::WithPicture("Chest");
    int32_t expiredCount = 0;
    for (const auto& chest :
         StaticData::Current()
             ->BlackMarketData->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::StaticBonusPackItems]) {
        // `box->Count` includes expired chests, and `GetItemsCount` doesn't. So the difference is the number of expired
        // chests.
        const auto box = user.BlackMarket().GetBmiBox(chest->Id);
        if (box) expiredCount += box->Count - user.BlackMarket().GetItemsCount(chest->Id);
    }
    if (expiredCount > 0)
        offers.Add({.Icon = icon,
                    .Name = Localized("forms-myItems-chests-expired", expiredCount),
                    .Use = [](int32_t) { New<RemoveAllExpiredItemsCmd>()->BlockUi()->Execute(); },
                    .UseText = Localized("forms-myItems-chests-remove")});
    if (!user.Alliance().HasAlliance()) offers.Add(ToAlliances(icon, "forms-myItems-chests-inMissions"));
    return offers;
}

String MarketOffers::GetLimit(const UserReadGuard& user, Categories category) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    const auto& market = user.BlackMarket();
    const auto getText = [&](int32_t remainingCount, const char* remainingKey, const char* waitingKey) {
        if (remainingCount > 0) return Localized(remainingKey, remainingCount);
        const auto tomorrow = AppModel::ServerTime().UtcNow().Date().AddDays(1);
        return Localized(waitingKey, TimeTo(user, tomorrow));
    };
    switch (category) {
    case Categories::StrategyTroops:
        return getText(data.StrategyTroopsPurchasesDailyLimit - market.StrategyTroopsPurchasesCount(),
                       "forms-blackMarket-strategyTroops-limit", "forms-blackMarket-strategyTroops-availableAfter");
    case Categories::InfantryTroops:
    case Categories::TechnicTroops:
        return getText(data.TroopsPurchasesDailyLimit - market.TroopsPurchasesCount(),
                       "forms-blackMarket-troops-limit", "forms-blackMarket-troops-availableAfter");
    case Categories::MoneyKits:
    case Categories::UraniumKits:
    case Categories::TitaniteKits:
    case Categories::FuturePlasmaKits: {
        const auto remainingCount = ItemChecks::GetKitsLeftToday(user);
        return remainingCount ? getText(*remainingCount, "forms-blackMarket-items-resKitLimit-buyingLimit",
                                        "forms-blackMarket-items-resKitLimit-buyingAvailableIn")
                              : String("");
    }
    default: return "";
    }
}

/// Returns all offers of a category. Most categories contain ordinary items. Skins, troops, chests and active effects
/// have their own functions. If `currency` is set, ordinary items that are sold for another currency are left out.
List<MarketOffer> MarketOffers::Get(const UserReadGuard& user, Categories category, MarketView view,
                                    std::optional<ResourceTypeId> currency) {
    const bool isOwn = view == MarketView::OwnItemsOnly;
    switch (category) {
    case Categories::Skins: return GetSkins(user, view);
    case Categories::StrategyTroops:
    case Categories::InfantryTroops:
    case Categories::TechnicTroops: return GetTroops(user, category);
    case Categories::Hospital: return GetLosses(user);
    case Categories::Artefacts: return GetArtefacts(user);
    case Categories::GachaChests: return GetGachaChests(user);
    case Categories::MissionChest: return GetMissionChests(user);
    case Categories::ActiveItems: return isOwn ? GetActive(user) : List<MarketOffer>::New();
    default: break;
    }
    return BlackMarketItemsProvider::GetItems(user, category, view, currency).Select([&](const MarketStock& stock) {
        return OfferOf(user, stock, view);
    });
}

std::optional<MarketOffer> MarketOffers::GetItem(const UserReadGuard& user, BlackMarketItemId id) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(id);
    if (!item) return std::nullopt;
    return OfferOf(user, {item, BlackMarketItemsProvider::GetOwn(user, *item).Count}, MarketView::AllItems);
}

List<MarketOffer> MarketOffers::GetImprovements(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    auto offers = List<MarketOffer>::New();
    const auto add = [&](const char* picture, const String& name, const char* description,
                         const Ref<const Resources>& price, const Action<>& purchase) {
        // Some improvements have a limit. If only 5 more contacts are allowed, for example, the offers for 5, 10 and 20
        // contacts all become "5 more contacts". Show only the first of them.
        if (offers.Any([&](const MarketOffer& offer) { return offer.Name == name; })) return;
        const auto buy = [price, purchase, name](int32_t) {
            MiniBankHelper::ValidatePurchase(
                {.Price = price->Clone(),
                 .OnOkCallback = purchase,
                 .DescriptionText = Localized("popup-purchaseConformation-item", 1, name)});
        };
        offers.Add({.Icon = TrophyItemData::WithPicture(picture),
                    .Name = name,
                    .Description = Localized(description),
                    .Price = price,
                    .Buy = buy});
    };
    if (data.SkillPointBlackCrystalPrice > 0) {
        const Ref<const Resources> price = Resources::FromBlackCrystals(data.SkillPointBlackCrystalPrice);
        add("Skill", Localized("forms-blackMarket-protoCrystals-skillPoint"),
            "forms-blackMarket-protoCrystals-skillPoint-description", price,
            [] { New<BuySkillPointsCmd>(1)->BlockUi()->Execute(); });
    }
    const auto moreLoad = StaticData::Current()->KnownUsersData->MaxCaravansCapacityBoost -
                          user.ConstructionData()->CaravanCapacityPercentBoost.value_or(0);
    if (data.CaravansCapacityBoosts && moreLoad > 0)
        for (const auto& boost : data.CaravansCapacityBoosts)
            add("MoreLoad",
                Localized("forms-blackMarket-protoCrystals-caravans", std::min(boost->BoostValue, moreLoad)),
                "forms-blackMarket-protoCrystals-caravans-description",
                boost->Price,
                [id = boost->TypeId] { New<BuyCaravansCapacityBoostCmd>(id)->BlockUi()->Execute(); });
    const auto& contacts = *Features()->UserContact;
    const auto moreContacts = contacts.Enabled ? contacts.MaxCellsLimit - user.Contacts().CurrentCellsLimit()
                                               : StaticData::Current()->KnownUsersData->MaxExtraFavoriteUsersLimit -
                                                     user.KnownUsers().ExtraFavoriteUsersCount();
    if (data.ExtraFavoriteUsersBoosts && moreContacts > 0)
        for (const auto& boost : data.ExtraFavoriteUsersBoosts)
            add("MoreContacts",
                Localized("forms-blackMarket-protoCrystals-contacts", std::min(boost->BoostValue, moreContacts)),
                "forms-blackMarket-protoCrystals-contacts-description",
                boost->Price,
                [id = boost->TypeId, isForContacts = contacts.Enabled] {
                    if (isForContacts)
                        New<BuyExtensionCellsCmd>(static_cast<int32_t>(id))->BlockUi()->Execute();
                    else
                        New<BuyExtraFavoriteUsersCmd>(id)->BlockUi()->Execute();
                });
    return offers;
}

}
