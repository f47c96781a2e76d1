#include "screens/bank/OfferPacksHelper.h"

#include "model/army/Troops.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPrizeOrder.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/player/InventoryDestroyerWrapper.h"
#include "model/player/ResearcherWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserRef.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/forms/BankStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

static bool AreEqual(const TemporarySkin& a, const TemporarySkin& b) {
    return a.SkinTypeId == b.SkinTypeId && a.SkinTemplateId == b.SkinTemplateId;
}

/// Returns the temporary skins that the player has for the base: the active one and the stored ones.
static List<Ref<const TemporarySkin>> GetUserSkins(const UserReadGuard& user) {
    auto skins = List<Ref<const TemporarySkin>>::New();
    const auto data = user.Sector().TempSkinData();
    if (data && data->CurrentActiveSkin) skins.Add(data->CurrentActiveSkin);
    if (const auto boxes = user.Sector().GetTemporarySkinBoxes())
        for (const auto& box : boxes)
            if (box->Skin) skins.Add(box->Skin);
    return skins;
}

OfferPacksHelper::Filter OfferPacksHelper::GetPromotionsFilter(const UserReadGuard& user,
                                                               std::optional<int32_t> tabIndex, const Filter& filter) {
    return [skins = GetUserSkins(user), tabIndex, filter](const UserPromotionOffer& offer) {
        if (tabIndex && UserPromotionOfferExtensions::GetTabIndex(offer) != *tabIndex) return false;
        const auto prize = offer.Prize ? offer.Prize->ToUserPrize() : nullptr;
        const bool sellsOwnedSkin =
            skins.Any([&](const auto& skin) { return GetTempSkinInPrizeCount(prize, skin.Get()) > 0; });
        return !sellsOwnedSkin && (!filter || filter(offer));
    };
}

/// Bought packs with daily rewards come last, and stay visible until the player has taken the last reward.
OfferPacksHelper::Offers OfferPacksHelper::GetFilteredPromotions(const UserReadGuard& user,
                                                                 std::optional<int32_t> tabIndex) {
    const auto filter = GetPromotionsFilter(user, tabIndex);
    auto offers = user.Promotions().GetActivePromotions(filter).OrderByDescending(&UserPromotionOffer::GivenTime);
    // GetActivePromotions() leaves out everything that the player has bought. But a bought pack with daily rewards must
    // stay visible, because the player takes the rewards there.
    offers.AddRange(user.Promotions().GetRetentionPromotions(filter).Where(
        [&](const auto& offer) { return !offers.Contains(offer); }));
    // Leave out free packs with daily rewards that the player hasn't accepted yet, because they have their own screen.
    return offers.Where([](const auto& offer) {
        const bool isUnacceptedFreePack =
            offer->RetentionData && !offer->PriceId && offer->StateId != PromotionOfferStateId::Bought;
        return !isUnacceptedFreePack;
    });
}

Ref<UserPromotionOffer> OfferPacksHelper::GetFilteredOfferWithBmi(const UserReadGuard& user,
                                                                  const List<int32_t>& itemIds, const Filter& filter) {
    return user.Promotions().GetOfferWithBmi(itemIds, GetPromotionsFilter(user, {}, filter));
}

Action<int32_t> OfferPacksHelper::Opening(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer) {
    return [offer = UserRef(user, offer)](int32_t) { AppViewModel::Forms()->Open(New<BankState>(offer)); };
}

int32_t OfferPacksHelper::GetTempSkinInPrizeCount(const Ref<const UserPrize>& prize, const TemporarySkin* skin) {
    if (!prize) return 0;
    const auto isCounted = [skin](const Ref<const TemporarySkin>& candidate) {
        return candidate && (!skin || AreEqual(*candidate, *skin));
    };
    int32_t count = prize->TemporarySkins ? prize->TemporarySkins.Count(isCounted) : 0;
    if (!prize->BlackMarketItems) return count;
    for (const auto& [id, number] : prize->BlackMarketItems) {
        const auto item = StaticData::Current()->BlackMarketData->GetType(id);
        if (item && isCounted(item->TemporarySkinData)) ++count;  // several copies of an item count as one skin
    }
    return count;
}

int32_t OfferPacksHelper::GetRetentionPackPrizeDay(const UserPromotionOffer& offer) {
    const auto& data = offer.RetentionData;
    return data && data->PrizeReceivedDates ? data->PrizeReceivedDates.Count() : 0;
}

Ref<UserPromotionOffer> OfferPacksHelper::GetOfferWithLatestDay(const Offers& offers) {
    return UserPromotionOfferExtensions::GetOrdered(offers).FindMax(
        [](const auto& offer) { return GetRetentionPackPrizeDay(*offer); });
}

/// A prize has two parts: the shop shows the items in `PrimaryPrize` in large, and those in `SecondaryPrize` in small.
/// If both contain the same item or the same troops, moves everything to `PrimaryPrize`, so that only one icon appears.
static void MoveCommonItemsToPrimary(UnitedPrize& prize) {
    const auto& [primary, secondary] = std::tie(prize.PrimaryPrize, prize.SecondaryPrize);
    if (!primary || !secondary) return;
    if (primary->BlackMarketItems && secondary->BlackMarketItems)
        for (auto& [id, count] : primary->BlackMarketItems) {
            count += secondary->BlackMarketItems.GetValueOrDefault(id);
            secondary->BlackMarketItems.Remove(id);
        }
    if (primary->Troops && secondary->Troops)
        for (auto& [id, count] : primary->Troops->CountByType) {
            count += secondary->Troops->CountByType.GetValueOrDefault(id);
            secondary->Troops->CountByType.Remove(id);
        }
}

Ref<UnitedPrize> OfferPacksHelper::MergeUnitedPrizes(const UserPromotionOffer& offer) {
    if (offer.Prizes.IsNullOrEmpty()) return nullptr;
    auto all = New<UnitedPrize>();
    for (const auto& prize : offer.Prizes) all = UnitedPrize::Merge(all, prize->Clone());
    MoveCommonItemsToPrimary(*all);
    if (all->PrimaryPrize) all->PrimaryPrize->Order = offer.TotalPrimaryPrizeOrder;
    if (all->SecondaryPrize) all->SecondaryPrize->Order = offer.TotalSecondaryPrizeOrder;
    return all;
}

static bool HasAnyItem(const UserReadGuard& user, std::initializer_list<BlackMarketItemId> ids) {
    return std::any_of(ids.begin(), ids.end(),
                       [&](BlackMarketItemId id) { return user.BlackMarket().HasItems(static_cast<int32_t>(id)); });
}

/// Returns true if the player doesn't need another temporary worker. This is the case if the player already has the
/// maximum number of workers, or an unused item that adds one. The server decides with its settings whether both
/// conditions count, only the second one, or none.
static bool HasEnoughWorkers(const UserReadGuard& user) {
    using enum BlackMarketItemId;
    const auto& settings = *Features()->BlackMarket;
    if (!settings.LimitAdditionalWorkerInRewards) return false;
    const bool countsActiveWorkers = !settings.LimitAdditionalWorkerInRewardsWithoutActive;
    if (countsActiveWorkers && user.Workers().MaxAdditionalWorkersCountReached()) return true;
    return HasAnyItem(user,
                      {AdditionalConstructionWorker, AdditionalConstructionWorker2D, AdditionalConstructionWorker30D});
}

/// Hides what the player already has enough of or couldn't use. Also hides the benefits of subscriptions, because the
/// shop shows them on their own tab.
bool OfferPacksHelper::ShopHides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                               int32_t count) {
    using enum BlackMarketItemId;
    static constexpr auto AttackAndDefenceItem = EffectUserAttackAndDefencePowerBonus50P7D;
    if (item && item->Id == static_cast<int32_t>(AttackAndDefenceItem)) {
        // A second item for more attack and defence would be useless. So hide the item if the player would then have
        // more than one. An item whose effect is active now counts too.
        const bool isActive = user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserAttackAndDefensePowerBonus,
                                                                         EffectSource::BlackMarketItem);
        return (isActive ? 1 : 0) + user.BlackMarket().GetItemsCount(item->Id) + count > 1;
    }
    switch (type) {
    case TrophyTypes::TemporaryWorker: return HasEnoughWorkers(user);
    case TrophyTypes::TemporaryResearcher:
        return user.Researchers().MaxAdditionalResearchersCountReached() ||
               HasAnyItem(user, {AdditionalResearcher1C3D, AdditionalResearcher1C7D});
    case TrophyTypes::TemporaryBreaker:
        return user.InventoryDestroyers().MaxAdditionalDestroyersCountReached() ||
               HasAnyItem(user, {AdditionalInventoryDestroyer1C3D, AdditionalInventoryDestroyer1C7D});
    case TrophyTypes::SectorSkin:
        return item && item->TemporarySkinData &&
               GetUserSkins(user).Any([&](const auto& skin) { return AreEqual(*skin, *item->TemporarySkinData); });
    default:
        return IsExternalSlotActivatorHidden(user, type, count) || IsWorkerHidden(user, type) ||
               IsSubscriptionBonus(type);
    }
}

bool OfferPacksHelper::IsExternalSlotActivatorHidden(const UserReadGuard& user, TrophyTypes type, int32_t count) {
    if (type != TrophyTypes::ExternalSlotActivator) return false;
    const int32_t activeSlots = user.ExternalBuildings().GetItemAdditionalSlotsCount();
    const int32_t ownedItems =
        user.BlackMarket().GetItemsCount(static_cast<int32_t>(BlackMarketItemId::AdditionalExternalSlot));
    return activeSlots + ownedItems + count > Features()->ExternalSlots->AdditionalSlotsCountLimit;
}

bool OfferPacksHelper::IsWorkerHidden(const UserReadGuard& user, TrophyTypes type) {
    if (type == TrophyTypes::Worker) return HasEnoughWorkers(user);
    return type == TrophyTypes::UpgradedWorker &&
           (!user.FutureCity().FutureCityAvailable() || user.Workers().MaxWorkersUpgradeCountReached());
}

bool OfferPacksHelper::IsSubscriptionBonus(TrophyTypes type) {
    return type == TrophyTypes::SubscriptionBonus || type == TrophyTypes::PrioritizedRobberyResourceItem ||
           type == TrophyTypes::AdditionalRobberiesItem;
}

}
