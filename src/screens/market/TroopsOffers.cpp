#include "screens/market/MarketOffers.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/map/TroopsPowerParams.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/LossesType.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsTypeIdExtensions.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemData.h"
#include "screens/troops/TroopsHelper.h"
#include "screens/troops/training/TroopsTexts.h"
#include "screens/troops/training/TroopsTexts.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"

namespace vantrel {

/// Returns true if the market shows this troop type in the category.
static bool IsOf(Categories category, const SceneObjectType& type) {
    const bool isStrategic = TroopsTypeIdExtensions::IsStrategyUnit(type.Id);
    if (category == Categories::StrategyTroops || isStrategic)
        return isStrategic && category == Categories::StrategyTroops;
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

/// Buys troops. Asks first if the player's income can't support them.
static void BuyTroops(int32_t typeId, int32_t count) {
    Ref<Resources> price;
    String question;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        if (!CanBuyToday(user, typeId)) return ShowMessage("popups-unitInfoBlackMarketContext-errorMessage");
        price = user.Shop().GetBlackMarketPrice(typeId, count);
        if (!user.Troops().IsOperationSafe(typeId, count))
            question = TroopsTexts::GetUpkeepQuestion(user, typeId, count);
    }
    const Action<> buy = [=] {
        MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = [=] {
            const auto order = New<BuyBlackMarketOfferInput>();
            order->TypeId = typeId;
            order->Number = count;
            New<BuyBlackMarketOfferCmd>(order)->BlockUi()->Execute();
        }});
    };
    if (question.IsNull()) return buy();
    Ask(Choice(question), buy);
}

static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const SceneObjectType& troops) {
    const auto prize = New<UserPrize>();
    prize->Troops = New<Troops>(troops.Id, 1);
    const auto icon = TrophyDataFactory::Get(user, prize).FirstOrDefault();
    icon->BottomValue = "";  // these troops aren't sold separately
    return icon;
}

/// Returns the power of a strategist as a range. The first number is without other troops and the second one is with
/// the largest number of troops that a strategist can lead.
static String RangeOf(const UserReadGuard& user, const SceneObjectType& strategist) {
    using enum TroopsGroupId;
    const auto& support = *strategist.TroopsInfo->SupportParameters;
    const auto tell = [](double least, double most) {
        return Format("{0}–{1}", static_cast<int64_t>(least), static_cast<int64_t>(most));
    };
    const auto with = [&](double own, double more) { return tell(own, own + more); };
    switch (strategist.TroopsInfo->KindId) {
        case TroopsKindId::Attacking: return with(user.Troops().GetAttackPower(strategist), support.MaxAttack());
        case TroopsKindId::Recon: return with(user.Troops().GetReconPower(strategist), support.MaxIntelligence());
        default: {
            const auto powers = List<TroopsGroupId>{Infantry, Armoured, Artillery, Aerospace}.Select(
                [&](TroopsGroupId against) { return user.Troops().GetDefenderPower(strategist, against); });
            return tell(*std::ranges::min_element(powers), *std::ranges::max_element(powers) + support.MaxDefence());
        }
    }
}

static int32_t GetRequiredLevel(const SceneObjectType& type) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    if (TroopsTypeIdExtensions::IsStrategyUnit(type.Id)) return data.StrategyTroopsMinimalUserLevel;
    return std::max(data.TroopsMinimalUserLevel,
                    type.TroopsInfo->GroupId == TroopsGroupId::Missile ? data.MissilesMinimalUserLevel : 0);
}

/// Returns the offer for a troop type. Players of a low level see only which level they need.
static MarketOffer OfferOf(const UserReadGuard& user, const BlackMarketTroopsType& sold, const SceneObjectType& type) {
    const bool isRecon = type.TroopsInfo->KindId == TroopsKindId::Recon,
               isDefensive = type.TroopsInfo->KindId == TroopsKindId::Defensive;
    const TroopsPowerParams withGenerals{.BonusType = TroopsBonusType::ActiveGeneralsBonus};
    const auto power = type.TroopsInfo->SupportParameters ? RangeOf(user, type)
                       : isRecon     ? TroopsTexts::GetReconString(user, type, TroopsOwnerType::Own, withGenerals)
                       : isDefensive ? TroopsTexts::GetDefenderString(user, type, TroopsOwnerType::Own, withGenerals)
                                     : TroopsTexts::GetAttackString(user, type, TroopsOwnerType::Own, {});
    MarketOffer offer{.Icon = GetIcon(user, type),
                      .Name = TroopsHelper::GetTroopNameString(user, type),
                      .Description = Localized(isRecon       ? "forms-blackMarket-troops-recon"
                                          : isDefensive ? "forms-blackMarket-troops-defence"
                                                        : "forms-blackMarket-troops-attack",
                                          power),
                      .Price = user.Shop().GetBlackMarketPrice(type.Id, 1)};
    offer.Icon->IsOnMarket = true;
    const int32_t level = GetRequiredLevel(type);
    if (user.Experience().Level() < level) {
        offer.Description = Localized("forms-blackMarket-troops-requiredLevel", level);
        return offer;
    }
    offer.PriceOf = [id = type.Id](int32_t count) {
        return AppModel::ReadUserOrUseCurrent().Shop().GetBlackMarketPrice(id, count);
    };
    if (user.GlobalEvents().StaticDiscounts->BlackMarket() > 0) offer.OldPrice = sold.Price;
    offer.MinQuantity = sold.LeastCount();
    offer.MaxQuantity = std::max(static_cast<int32_t>(sold.MaxCount), offer.MinQuantity);
    offer.Purchases = user.BlackMarket().TroopsPurchasesCount() + user.BlackMarket().StrategyTroopsPurchasesCount();
    offer.Buy = [id = type.Id](int32_t count) { BuyTroops(id, count); };
    return offer;
}

/// Returns the sort key of a troop type. It compares the troops group first, then the purpose and then the power.
static std::tuple<int32_t, bool, double, double> StrengthOf(const UserReadGuard& user, const SceneObjectType& type) {
    const auto& info = *type.TroopsInfo;
    const double defence = user.Troops().GetAverageDefenderPower(type);
    if (info.KindId == TroopsKindId::Recon) return {0, false, defence, 0};
    const auto weight = [](TroopsGroupId group) {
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
    }(info.GroupId);
    if (info.KindId != TroopsKindId::Attacking) return {weight, false, defence, 0};
    return {weight, true, info.GetLevelInfo(1)->AttackPoints, user.Shop().GetBlackMarketPrice(type.Id, 1)->GoldMoney};
}

/// Returns the troops that the market sells in a category, the strongest first.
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
    return all.OrderByDescending([&](const Sold& sold) { return StrengthOf(user, *sold.Type); })
        .Select([&](const Sold& sold) { return OfferOf(user, *sold.Offer, *sold.Type); });
}

static Ref<Resources> GetPriceOfLosses(int32_t typeId, int32_t count) {
    return AppModel::ReadUserOrUseCurrent().Shop().GetResurrectionPrice(*New<Troops>(typeId, count), LossesType::Paid,
                                                                        false);
}

static void BuyLosses(int32_t typeId, int32_t count) {
    const auto troops = New<Troops>(typeId, count);
    MiniBankHelper::ValidatePurchase({.Price = GetPriceOfLosses(typeId, count), .OnOkCallback = [troops] {
        New<BuyResurrectionTypeCmd>(troops, LossesType::Paid, false, std::nullopt)->BlockUi()->Execute();
    }});
}

/// Returns lost troops that the player can get back.
List<MarketOffer> MarketOffers::GetLosses(const UserReadGuard& user) {
    auto offers = List<MarketOffer>::New();
    const auto losses = user.Resurrection().GetLossesByType(LossesType::Paid);
    if (!losses) return offers;
    const auto& shop = user.Shop();
    const auto isCheaper = [&](int32_t typeId, int64_t count) {
        const auto price = [&](bool withDiscount) {
            return shop.GetResurrectionPrice(*Troops::From(typeId, count), LossesType::Paid, false, withDiscount);
        };
        return price(true)->GoldMoney < price(false)->GoldMoney;
    };
    for (const auto& [typeId, count] : losses->CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            offers.Add(
                {.Icon = GetIcon(user, *type),
                 .Name = TroopsHelper::GetTroopNameString(user, *type),
                 .Description = Localized("forms-blackMarket-hospitalInfo"),
                 .OldPrice = isCheaper(typeId, count) ? shop.GetPureResurrectionPrice(typeId) : nullptr,
                 .PriceOf = [id = typeId](int32_t wanted) { return GetPriceOfLosses(id, wanted); },
                 .Purchases = count,
                 .MaxQuantity = static_cast<int32_t>(std::min<int64_t>(count, std::numeric_limits<int32_t>::max())),
                 .Until = user.Resurrection().GetMinExripationTime(LossesType::Paid, SceneLayer::All),
                 .Buy = [id = typeId](int32_t wanted) { BuyLosses(id, wanted); }});
    return offers;
}

}
