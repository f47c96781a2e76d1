#include "screens/market/MarketOffers.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "core/AppModel.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPowerParams.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemData.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"

namespace vantrel {

/// Returns true if the market shows this troop type in the category. Strategic troops, which make other troops
/// stronger, have a category of their own. All others are sorted by their group, such as infantry.
static bool IsOf(Categories category, const SceneObjectType& type) {
    const bool isStrategist = TroopsTypeIdExtensions::IsStrategyUnit(type.Id);
    if (isStrategist) return category == Categories::StrategyTroops;
    using enum TroopsGroupId;
    switch (type.TroopsInfo->GroupId) {
    case Infantry:
    case Infantry2:
    case Armoured:
    case Armoured2: return category == Categories::InfantryTroops;
    case Artillery:
    case Artillery2:
    case Aerospace:
    case Aerospace2:
    case Missile: return category == Categories::TechnicTroops;
    default: return false;
    }
}

static bool CanBuyToday(const UserReadGuard& user, int32_t typeId) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    const auto& market = user.BlackMarket();
    return TroopsTypeIdExtensions::IsStrategyUnit(typeId)
               ? market.StrategyTroopsPurchasesCount() < data.StrategyTroopsPurchasesDailyLimit
               : market.TroopsPurchasesCount() < data.TroopsPurchasesDailyLimit;
}

/// Returns a question such as "Buy 20 × “Trooper”?".
static String GetPurchaseQuestion(int32_t typeId, int32_t count) {
    return Localized("popup-purchaseConformation-item", count,
                     LocalizedText::TextOf(StaticData::GetObjectType(typeId)->Name));
}

/// Buys troops. If the player has already bought the allowed number today, shows a message instead. If the player's
/// income can't pay for the upkeep of the troops, asks for a confirmation first.
static void BuyTroops(int32_t typeId, int32_t count) {
    const auto user = AppModel::ReadUser();
    if (!CanBuyToday(user, typeId)) return ShowMessage("popups-unitInfoBlackMarketContext-errorMessage");
    const auto price = user.Shop().GetBlackMarketPrice(typeId, count);
    const bool isUpkeepSafe = user.Troops().IsOperationSafe(typeId, count);
    const String question = isUpkeepSafe ? nullptr : TroopsTexts::GetUpkeepQuestion(user, typeId, count);
    const auto buy = [=] {
        const auto order = New<BuyBlackMarketOfferInput>();
        order->TypeId = typeId;
        order->Number = count;
        New<BuyBlackMarketOfferCmd>(order)->BlockUi()->Execute();
    };
    const Action<> pay = [=] {
        MiniBankHelper::ValidatePurchase(
            {.Price = price, .OnOkCallback = buy, .DescriptionText = GetPurchaseQuestion(typeId, count)});
    };
    if (question.IsNull()) return pay();
    Ask(Choice(question), pay);
}

static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const SceneObjectType& troops) {
    const auto prize = New<UserPrize>();
    prize->Troops = New<Troops>(troops.Id, 1);
    const auto icon = TrophyDataFactory::Get(user, prize).FirstOrDefault();
    icon->BottomValue = "";  // these troops aren't sold separately
    return icon;
}

/// A strategist is a unit that makes other troops stronger. Returns its power as a range, for example "20–150". The
/// first number is the strategist's own power. The second number also contains the most power that it can add to other
/// troops.
static String RangeOf(const UserReadGuard& user, const SceneObjectType& strategist) {
    using enum TroopsGroupId;
    const auto& support = *strategist.TroopsInfo->SupportParameters;
    const auto format = [](double lowest, double highest) {
        return Format("{0}–{1}", static_cast<int64_t>(lowest), static_cast<int64_t>(highest));
    };
    switch (strategist.TroopsInfo->KindId) {
    case TroopsKindId::Attacking: {
        const double attack = user.Troops().GetAttackPower(strategist);
        return format(attack, attack + support.MaxAttack());
    }
    case TroopsKindId::Recon: {
        const double recon = user.Troops().GetReconPower(strategist);
        return format(recon, recon + support.MaxIntelligence());
    }
    default: {
        // The strategist defends better against some groups of attackers than against others. So the range begins
        // with the lowest defence and ends with the highest one.
        const auto defences = List<TroopsGroupId>{Infantry, Armoured, Artillery, Aerospace}.Select(
            [&](TroopsGroupId attackers) { return user.Troops().GetDefenderPower(strategist, attackers); });
        return format(*std::ranges::min_element(defences),
                      *std::ranges::max_element(defences) + support.MaxDefence());
    }
    }
}

static int32_t GetRequiredLevel(const SceneObjectType& type) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    if (TroopsTypeIdExtensions::IsStrategyUnit(type.Id)) return data.StrategyTroopsMinimalUserLevel;
    return std::max(data.TroopsMinimalUserLevel,
                    type.TroopsInfo->GroupId == TroopsGroupId::Missile ? data.MissilesMinimalUserLevel : 0);
}

/// Returns the text with the power of troops: the reconnaissance of scouts, the defence of defensive troops, and the
/// attack of all others.
static String DescribePower(const UserReadGuard& user, const SceneObjectType& type) {
    const bool isStrategist = static_cast<bool>(type.TroopsInfo->SupportParameters);
    // Generals who are active in the base help defenders and scouts. Attackers are only helped by generals who travel
    // with them, so their power is shown without generals.
    const TroopsPowerParams withGenerals{.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    switch (type.TroopsInfo->KindId) {
    case TroopsKindId::Recon:
        return Localized("forms-blackMarket-troops-recon",
                         isStrategist
                             ? RangeOf(user, type)
                             : TroopsTexts::GetReconString(user, type, TroopsOwnerType::Own, withGenerals));
    case TroopsKindId::Defensive:
        return Localized("forms-blackMarket-troops-defence",
                         isStrategist
                             ? RangeOf(user, type)
                             : TroopsTexts::GetDefenderString(user, type, TroopsOwnerType::Own, withGenerals));
    default:
        return Localized("forms-blackMarket-troops-attack",
                         isStrategist ? RangeOf(user, type)
                                      : TroopsTexts::GetAttackString(user, type, TroopsOwnerType::Own, {}));
    }
}

/// Returns the offer for a troop type. If the player's level is too low, the offer has no button and says which level
/// is needed.
static MarketOffer OfferOf(const UserReadGuard& user, const BlackMarketTroopsType& sold, const SceneObjectType& type) {
    MarketOffer offer{.Icon = GetIcon(user, type),
                      .Name = TroopsHelper::GetTroopNameString(user, type),
                      .Description = DescribePower(user, type),
                      .Price = user.Shop().GetBlackMarketPrice(type.Id, 1)};
    offer.Icon->IsOnMarket = true;
    const int32_t requiredLevel = GetRequiredLevel(type);
    if (user.Experience().Level() < requiredLevel) {
        offer.Description = Localized("forms-blackMarket-troops-requiredLevel", requiredLevel);
        return offer;
    }
    offer.PriceOf = [id = type.Id](int32_t count) {
        return AppModel::ReadUser().Shop().GetBlackMarketPrice(id, count);
    };
    const bool hasDiscount = user.GlobalEvents().StaticDiscounts->BlackMarket() > 0;
    if (hasDiscount) offer.OldPrice = sold.Price;
    offer.MinQuantity = sold.LeastCount();
    offer.MaxQuantity = std::max(static_cast<int32_t>(sold.MaxCount), offer.MinQuantity);
    // The market notices a purchase by a change of `Purchases`. It then resets the selected quantity, so that another
    // tap doesn't buy as many troops again.
    offer.Purchases = user.BlackMarket().TroopsPurchasesCount() + user.BlackMarket().StrategyTroopsPurchasesCount();
    offer.Buy = [id = type.Id](int32_t count) { BuyTroops(id, count); };
    return offer;
}

/// Returns the rank of a group of troops in the market's list. The list begins with the highest rank.
static int32_t GetWeight(TroopsGroupId group) {
    using enum TroopsGroupId;
    switch (group) {
    case Missile: return 5;
    case Aerospace:
    case Aerospace2: return 4;
    case Artillery:
    case Artillery2: return 3;
    case Armoured:
    case Armoured2: return 2;
    default: return 1;
    }
}

/// Returns the key by which the market sorts troops. The greatest key comes first. Scouts come last, and all others are
/// sorted by the rank of their group. In each group, attacking troops come before defenders, and strong troops before
/// weak ones. If two types of attackers are equally strong, the more expensive one comes first.
static std::tuple<int32_t, bool, double, double> SortKeyOf(const UserReadGuard& user, const SceneObjectType& type) {
    const auto& info = *type.TroopsInfo;
    const double defence = user.Troops().GetAverageDefenderPower(type);
    if (info.KindId == TroopsKindId::Recon) return {0, false, defence, 0};
    const int32_t weight = GetWeight(info.GroupId);
    if (info.KindId != TroopsKindId::Attacking) return {weight, false, defence, 0};
    const double attack = info.Stats()->AttackPoints;
    return {weight, true, attack, user.Shop().GetBlackMarketPrice(type.Id, 1)->GoldMoney};
}

/// Returns the troops that the market sells in a category, sorted by `SortKeyOf`. Troops whose sale has ended are left
/// out.
List<MarketOffer> MarketOffers::GetTroops(const UserReadGuard& user, Categories category) {
    struct Sold {
        Ref<const BlackMarketTroopsType> Offer;
        Ref<const SceneObjectType> Type;
    };
    auto all = List<Sold>::New();
    const auto now = user.Normalization().Time();
    for (const auto& sold : StaticData::Current()->BlackMarketData->AvailableTroopsTypes()) {
        const auto type = StaticData::GetObjectType(static_cast<int32_t>(sold->TroopsTypeId));
        const bool isOver = sold->SaleToDateTime && *sold->SaleToDateTime < now;
        if (!isOver && type && type->TroopsInfo && type->SaleableInfo && IsOf(category, *type)) all.Add({sold, type});
    }
    return all.OrderByDescending([&](const Sold& sold) { return SortKeyOf(user, *sold.Type); })
        .Select([&](const Sold& sold) { return OfferOf(user, *sold.Offer, *sold.Type); });
}

static Ref<Resources> GetPriceOfLosses(int32_t typeId, int32_t count) {
    return AppModel::ReadUser().Shop().GetResurrectionPrice(*New<Troops>(typeId, count), LossesType::Paid);
}

/// Buys back lost troops for gold. If the price is high, the player must confirm it first.
static void BuyLosses(int32_t typeId, int32_t count) {
    const auto troops = New<Troops>(typeId, count);
    const auto buy = [troops] {
        New<BuyResurrectionTypeCmd>(troops, LossesType::Paid, /*useDiscount=*/false, /*useInsurance=*/std::nullopt)
            ->BlockUi()
            ->Execute();
    };
    MiniBankHelper::ValidatePurchase({.Price = GetPriceOfLosses(typeId, count),
                                      .OnOkCallback = buy,
                                      .DescriptionText = GetPurchaseQuestion(typeId, count)});
}

/// Returns when the player's first losses of this type expire.
static std::optional<DateTime> GetExpirationOfLosses(const UserReadGuard& user, int32_t typeId) {
    const auto first = user.Hospital()
                           .GetResurrectionKitsByType(LossesType::Paid)
                           .Where([=](const auto& kit) { return kit->Losses->CountByType.ContainsKey(typeId); })
                           .FindMin(&ResurrectionKit::ExpirationDate);
    return first ? std::optional(first->ExpirationDate) : std::nullopt;
}

/// Each type of troops is a separate offer, which shows when the first losses of this type expire.
List<MarketOffer> MarketOffers::GetLosses(const UserReadGuard& user) {
    auto offers = List<MarketOffer>::New();
    const auto losses = user.Hospital().GetLossesByType(LossesType::Paid);
    if (!losses) return offers;
    const auto& shop = user.Shop();
    const auto hasDiscount = [&](int32_t typeId, int64_t count) {
        const auto getGold = [&](bool withDiscount) {
            const auto troops = Troops::From(typeId, count);
            return shop.GetResurrectionPrice(*troops, LossesType::Paid, /*useInsurance=*/false, withDiscount)
                ->GoldMoney;
        };
        return getGold(/*withDiscount=*/true) < getGold(/*withDiscount=*/false);
    };
    for (const auto& [typeId, count] : losses->CountByType) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) continue;
        // The market notices a purchase by a change of `Purchases`, and then resets the selected quantity. Each
        // purchase reduces the number of lost troops, so this number can be used.
        offers.Add({.Icon = GetIcon(user, *type),
                    .Name = TroopsHelper::GetTroopNameString(user, *type),
                    .Description = Localized("forms-blackMarket-hospitalInfo"),
                    .OldPrice = hasDiscount(typeId, count) ? shop.GetPureResurrectionPrice(typeId) : nullptr,
                    .PriceOf = [id = typeId](int32_t wantedCount) { return GetPriceOfLosses(id, wantedCount); },
                    .Purchases = count,
                    .MaxQuantity = static_cast<int32_t>(std::min<int64_t>(count, std::numeric_limits<int32_t>::max())),
                    .Until = GetExpirationOfLosses(user, typeId),
                    .Buy = [id = typeId](int32_t wantedCount) { BuyLosses(id, wantedCount); }});
    }
    return offers;
}

}
