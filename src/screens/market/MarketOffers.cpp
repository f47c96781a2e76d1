#include "screens/market/MarketOffers.h"

#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticKnownUsersData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ImprovementCommands.h"
#include "model/market/SkinCommands.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/ContactCommands.h"
#include "model/messages/UserContactWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rules/TemporarySectorSkinHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/settings/features/ShopSettings.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

template <class... Args>
static String Text(const char* key, const Args&... args) {
    return Localizer::Instance()->Localize(key, args...);
}

/// They only add something to what the player has, however many are used.
static bool IsUsedTogether(const BlackMarketItem& item) {
    return item.ResourcesData || item.DustBonusData || item.VipPointsData || item.ChestData || item.LevelUpPointsData;
}
/// What it does begins with the purchase, and so it can't be kept.
static bool IsUsedWhenBought(const BlackMarketItem& item) {
    return item.VipActivatorData || item.PackData || item.ConstructionPointsData;
}
/// Only good for something that the player does elsewhere.
static bool IsUsedElsewhere(const BlackMarketItem& item) {
    const auto type = item.ItemTypeId();
    return item.BoostData || item.BoostTowerUpgradeData || item.InventoryKeyData || item.GemRemovalData || item.SlotActivatorData ||
           item.UpdateSectorData || item.GeneralSkillImprovementData || item.GeneralReviveBoostData || item.CoopAttackSlotOpeningData ||
           type == BlackMarketItemTypeId::AutoCompliteSpecialQuests;
}

static MarketOffer OfferOf(const UserReadGuard& user, const MarketStock& stock, MarketView view) {
    const auto& item = stock.Item;
    const bool isOwn = view == MarketView::OwnItemsOnly;
    MarketOffer offer{.Icon = TrophyDataFactory::Get(user, {{item->Id, 1}}, {.CountVisibilityThreshold = 1}).FirstOrDefault(),
                      .Name = LocalizedText::TextOf(item->Name),
                      .Description = LocalizedText::TextOf(item->Description),
                      .Amount = stock.Count,
                      .MaxQuantity = IsUsedTogether(*item) ? std::max(stock.Count, 1) : 1,
                      .Until = stock.ExpireTime};
    if (!isOwn && item->CanBePurchased()) offer.Price = user.Shop().GetBlackMarketItemPrice(item);
    if (offer.Price) {
        if (item->OriginalPrice()->GetAny() > offer.Price->GetAny()) offer.OldPrice = item->OriginalPrice();
        const auto buy = [item](int32_t) { ItemPurchase::Buy(item, nullptr); };
        const auto buyAndUse = [item](int32_t) { ItemPurchase::BuyAndUse(item); };
        if (IsUsedWhenBought(*item)) {
            offer.BuyAndUse = buyAndUse;
        } else {
            offer.Buy = buy;
            if (!IsUsedElsewhere(*item)) offer.BuyAndUse = buyAndUse;
        }
    }
    if (stock.Count > 0 && !IsUsedElsewhere(*item)) {
        const auto own = StaticData::Current()->BlackMarketData->GetType(stock.ItemId);
        offer.Use = [own, until = stock.ExpireTime](int32_t count) { ItemPurchase::Use(own, count, until); };
    }
    return offer;
}

static String NameOfSkin(int32_t typeId) {
    const auto type = StaticData::GetSectorSkinType(typeId);
    return type ? LocalizedText::TextOf(type->NameLocalized) : String("");
}

/// That of a reward with only this skin.
template <class T>
static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, List<T> UserPrize::* skins, const T& skin) {
    const auto prize = New<UserPrize>();
    (*prize).*skins = List<T>{skin};
    return TrophyDataFactory::Get(user, prize, {.CountVisibilityThreshold = 1}).FirstOrDefault();
}

static void PutOnTemporarySkin(int32_t templateId) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (!user.MapPos()) return AppViewModel::Dialogs()->OpenMessageBox(Text("popup-tempSkin-userIsNotOnMap"));
    if (user.Sector().HasActiveSkin()) return AppViewModel::Dialogs()->OpenMessageBox(Text("popup-tempSkin-alreadyActivated"));
    New<ActivateTemporarySkinCmd>(templateId)->BlockUi()->Execute();
}

/// Looks of the base that last for a while, with effects. They come with offers of the bank.
static MarketOffer OfferOf(const UserReadGuard& user, const TempSkin& skin) {
    const auto typeId = skin.Skin->SkinTypeId;
    MarketOffer offer{.Icon = GetIcon(user, &UserPrize::TemporarySkins, skin.Skin), .Name = NameOfSkin(typeId), .Amount = skin.Count};
    if (skin.IsActive) {
        offer.Until = user.Sector().GetActiveTempSkinExpirationDate();
        offer.Description = Text("forms-blackMarket-skin-active");
    } else if (skin.Count > 0) {
        offer.Use = [id = skin.Skin->SkinTemplateId](int32_t) { PutOnTemporarySkin(id); };
    } else if (skin.HasBankOffer) {
        offer.Use = [typeId](int32_t) { TemporarySectorSkinHelper::OpenOffer(typeId); };
        offer.UseText = Text("forms-temporarySkin-toOffer");
    }
    return offer;
}

/// Those that are bought for good. The player can change between his as he likes.
static MarketOffer OfferOf(const UserReadGuard& user, const Ref<const SectorSkinType>& type) {
    const auto skins = user.Sector().SkinData();
    const bool isCurrent = skins && skins->CurrentSkinTypeId == type->Id;
    MarketOffer offer{.Icon = GetIcon(user, &UserPrize::SectorSkinTypes, type->Id), .Name = NameOfSkin(type->Id)};
    if (type->DefenceBonusPoints)
        offer.Description = Text("forms-blackMarket-skin-defence", DefenseCenterWrapperReadOnly::ConvertDefenseBonusToPercentage(*type->DefenceBonusPoints));
    if (isCurrent || user.Sector().HasSkin(type->Id)) {
        offer.Amount = 1;
        offer.UseText = Text(isCurrent ? "forms-blackMarket-sectorSkins-discard" : "forms-blackMarket-sectorSkins-apply");
        offer.Use = [id = isCurrent ? SectorSkinType::DefaultId : type->Id](int32_t) { New<SelectSectorSkinCmd>(id)->Execute(); };
        return offer;
    }
    offer.Price = user.Shop().GetSectorSkinPrice(*type);
    offer.BuyAndUse = [type, price = offer.Price](int32_t) {
        MiniBankHelper::ValidatePurchase({.Price = price->Clone(), .OnOkCallback = [type] {
            New<BuySectorSkinCmd>(type)->BlockUi()->IfOk([id = type->Id] { New<SelectSectorSkinCmd>(id)->Execute(); })->Execute();
        }});
    };
    return offer;
}

static bool IsForSale(const SectorSkinType& type, DateTime now) {
    const auto status = SectorSkinTypeStatuses{type.Status};
    return type.Price && type.DateExpires >= now && status != SectorSkinTypeStatuses::Invisible && status != SectorSkinTypeStatuses::ForceDisabled;
}

static List<MarketOffer> GetSkins(const UserReadGuard& user, MarketView view) {
    const bool isOwn = view == MarketView::OwnItemsOnly;
    auto offers = AppModel::Settings().Features()->BlackMarket->TemporarySkinsEnabled
                      ? (isOwn ? TemporarySectorSkinHelper::GetBoughtSkins(user) : TemporarySectorSkinHelper::GetSkins(user))
                            .Select([&](const TempSkin& skin) { return OfferOf(user, skin); })
                      : List<MarketOffer>::New();
    const auto types = StaticData::Current()->SectorSkinTypes;
    if (isOwn || !types) return offers;
    for (const auto& type : types)
        if (!type->IsTemporary && (user.Sector().HasSkin(type->Id) || IsForSale(*type, user.Normalization().Time()))) offers.Add(OfferOf(user, type));
    return offers;
}

List<MarketOffer> MarketOffers::Get(const UserReadGuard& user, Categories category, MarketView view, std::optional<ResourceTypeId> currency) {
    if (category == Categories::Skins) return GetSkins(user, view);
    return BlackMarketItemsProvider::GetItems(user, category, view, currency).Select([&](const MarketStock& stock) { return OfferOf(user, stock, view); });
}

std::optional<MarketOffer> MarketOffers::GetItem(const UserReadGuard& user, BlackMarketItemId id) {
    const auto item = StaticData::Current()->BlackMarketData->GetType(id);
    if (!item) return std::nullopt;
    return OfferOf(user, {item, user.BlackMarket().GetItemsCount(item->Id), item->Id}, MarketView::AllItems);
}

/// Executes the command once the player has agreed to pay.
template <class TMake>
static Action<int32_t> BuyFor(const Ref<const Resources>& price, TMake make) {
    return [price, make](int32_t) {
        MiniBankHelper::ValidatePurchase({.Price = price->Clone(), .OnOkCallback = [make] { make()->BlockUi()->Execute(); }, .ForceConfirmGoldMoney = true});
    };
}

List<MarketOffer> MarketOffers::GetImprovements(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->BlackMarketData;
    auto offers = List<MarketOffer>::New();
    const auto add = [&](String name, const Ref<const Resources>& price, Action<int32_t> buy) {
        offers.Add({.Name = std::move(name), .Price = price, .Buy = std::move(buy)});
    };
    if (data.SkillPointBlackCrystalPrice > 0) {
        const Ref<const Resources> price = Resources::FromBlackCrystals(data.SkillPointBlackCrystalPrice);
        add(Text("forms-blackMarket-protoCrystals-skillPoint"), price, BuyFor(price, [] { return New<BuySkillPointsCmd>(1); }));
    }
    const auto caravans = user.ConstructionData()->CaravanCapacityPercentBoost.value_or(0);
    if (data.CaravansCapacityBoosts && caravans < StaticData::Current()->KnownUsersData->MaxCaravansCapacityBoost)
        for (const auto& boost : data.CaravansCapacityBoosts)
            add(Text("forms-blackMarket-protoCrystals-caravans", boost->BoostValue), boost->Price,
                BuyFor(boost->Price, [id = boost->TypeId] { return New<BuyCaravansCapacityBoostCmd>(id); }));
    const auto& contacts = *AppModel::Settings().Features()->UserContact;
    if (data.ExtraFavoriteUsersBoosts && contacts.Enabled && user.Contacts().CurrentCellsLimit() < contacts.MaxCellsLimit)
        for (const auto& boost : data.ExtraFavoriteUsersBoosts)
            add(Text("forms-blackMarket-protoCrystals-contacts", boost->BoostValue), boost->Price,
                BuyFor(boost->Price, [id = static_cast<int32_t>(boost->TypeId)] { return New<BuyExtensionCellsCmd>(id); }));
    return offers;
}

List<MarketOffer> MarketOffers::GetActive(const UserReadGuard& user) {
    auto offers = List<MarketOffer>::New();
    if (const auto vip = user.Vip().ActiveState())
        offers.Add({.Name = Text("forms-myItems-vip"), .Until = vip->EndTime});
    for (const auto& effect : user.Effect().GetAllActiveEffects(false, true)) {
        const auto& state = effect->ActiveState;
        if (!state || effect->TypeId == EffectTypeId::WisdomPointsBonus || state->UsageLeft.value_or(1) <= 0) continue;
        MarketOffer offer{.Icon = TrophyDataFactory::Get(user, List<Ref<EffectItem>>{effect}).FirstOrDefault(),
                          .Name = Text(String(Format("controls-EffectType-{0}", effect->TypeId)).View().data()),
                          .Until = state->Until};
        if (const auto longer = BuyAndUseItemParamsBuilder::Build(effect->TypeId))
            offer.Use = [longer](int32_t) { AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, longer); };
        offers.Add(std::move(offer));
    }
    return offers;
}

}
