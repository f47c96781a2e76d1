#include "core/AppModel.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/SkinCommands.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/market/MarketOffers.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "screens/rewards/TrophyItemData.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

static String NameOfSkin(int32_t typeId) {
    const auto type = StaticData::GetSectorSkinType(typeId);
    return type ? LocalizedText::TextOf(type->NameLocalized) : String("");
}

/// Returns the defence bonus of the skin as text, or "".
static String DefenceOfSkin(int32_t typeId) {
    const auto type = StaticData::GetSectorSkinType(typeId);
    return type && type->DefenceBonusPoints
               ? Localized("forms-blackMarket-skin-defence",
                           DefenseCenterWrapper::ConvertDefenceBonusToPercentage(*type->DefenceBonusPoints))
               : String("");
}

/// Returns the skin's picture. `TrophyDataFactory` only has pictures of rewards, so this function creates a reward that
/// contains the skin.
template <class T>
static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, List<T> UserPrize::* skins, const T& skin) {
    const auto prize = New<UserPrize>();
    (*prize).*skins = List<T>{skin};
    return TrophyDataFactory::Get(user, prize, {.CountVisibilityThreshold = 1}).FirstOrDefault();
}

static void PutOnTemporarySkin(int32_t templateId) {
    const auto user = AppModel::ReadUser();
    if (!user.MapPos()) return ShowMessage("popup-tempSkin-userIsNotOnMap");
    if (user.Sector().HasActiveSkin()) return ShowMessage("popup-tempSkin-alreadyActivated");
    New<ActivateTemporarySkinCmd>(templateId)->BlockUi()->Execute();
}

/// Returns the row for a temporary skin, whose effect ends after some time. If the player owns the skin but hasn't used
/// it yet, the button puts it on. If an offer in the shop contains the skin, the button opens this offer. The active
/// skin has no button.
static MarketOffer OfferOf(const UserReadGuard& user, const TempSkin& skin) {
    const auto typeId = skin.Skin->SkinTypeId;
    MarketOffer offer{.Icon = GetIcon(user, &UserPrize::TemporarySkins, skin.Skin),
                      .Name = NameOfSkin(typeId),
                      .Description = DefenceOfSkin(typeId),
                      .Amount = skin.Count};
    if (skin.IsActive) {
        offer.Until = user.Sector().GetActiveTempSkinExpirationDate();
        // The bonus of a temporary skin stays active even if the player puts on another skin. The description says
        // whether the base shows the temporary skin now.
        offer.Description = user.Sector().GetSkinTypeId() == typeId
                                ? Format("{0}\n{1}", Localized("forms-blackMarket-skin-active"), offer.Description)
                                : Localized("forms-blackMarket-skin-covered");
    } else if (skin.Count > 0) {
        offer.Use = [id = skin.Skin->SkinTemplateId](int32_t) { PutOnTemporarySkin(id); };
    } else if (skin.HasBankOffer) {
        offer.Use = [typeId](int32_t) { TemporarySectorSkinHelper::OpenOffer(typeId); };
        offer.UseText = Localized("forms-temporarySkin-toOffer");
    } else {
        offer.Description = Format("{0}\n{1}", offer.Description, Localized("forms-temporarySkin-noOffer"));
    }
    return offer;
}

/// Returns an action that buys the skin after the player has confirmed the price, and then puts it on.
static Action<int32_t> BuyingSkin(const Ref<const SectorSkinType>& type, const Ref<const Resources>& price) {
    const Action<> buyAndPutOn = [type] {
        const auto putOn = [id = type->Id] { New<SelectSectorSkinCmd>(id)->Execute(); };
        New<BuySectorSkinCmd>(type)->BlockUi()->IfOk(putOn)->Execute();
    };
    const auto question = Localized("popup-purchaseConformation-item", 1, NameOfSkin(type->Id));
    return [buyAndPutOn, price, question, deadline = type->DateExpires](int32_t) {
        MiniBankHelper::ValidatePurchase({.Price = price->Clone(),
                                          .OnOkCallback = buyAndPutOn,
                                          .DescriptionText = question,
                                          .Deadline = deadline});
    };
}

/// Returns the row for a permanent skin. The button puts on a skin that the player owns, takes off the current one, or
/// buys and puts on a new one. If the player's level is too low, there is no button.
static MarketOffer OfferOf(const UserReadGuard& user, const Ref<const SectorSkinType>& type) {
    const auto skins = user.Sector().SkinData();
    const bool isCurrent = skins && skins->CurrentSkinTypeId == type->Id;
    MarketOffer offer{.Icon = GetIcon(user, &UserPrize::SectorSkinTypes, type->Id),
                      .Name = NameOfSkin(type->Id),
                      .Description = DefenceOfSkin(type->Id)};
    // If the player owns the skin, the button puts it on. If the base already wears it, the button takes it off by
    // selecting the default look.
    if (isCurrent || user.Sector().HasSkin(type->Id)) {
        offer.Amount = 1;
        offer.UseText =
            Localized(isCurrent ? "forms-blackMarket-sectorSkins-discard" : "forms-blackMarket-sectorSkins-apply");
        offer.Use = [id = isCurrent ? SectorSkinType::DefaultId : type->Id](int32_t) {
            New<SelectSectorSkinCmd>(id)->Execute();
        };
        return offer;
    }
    if (user.Experience().Level() < type->RequiredLevel) {
        offer.Description = Format("{0}\n{1}", offer.Description,
                                   Localized("forms-blackMarket-troops-requiredLevel", type->RequiredLevel));
        return offer;
    }
    offer.Price = user.Shop().GetSectorSkinPrice(*type);
    const bool hasDiscount = type->Price->GetAny() > offer.Price->GetAny();
    if (hasDiscount) offer.OldPrice = type->Price;
    offer.BuyAndUse = BuyingSkin(type, offer.Price);
    return offer;
}

static bool IsForSale(const SectorSkinType& type, DateTime now) {
    const auto status = SectorSkinTypeStatuses{type.Status};
    return type.Price && type.DateExpires >= now && status != SectorSkinTypeStatuses::Invisible &&
           status != SectorSkinTypeStatuses::ForceDisabled;
}

int32_t MarketOffers::CountSkinsForSale(const UserReadGuard& user) {
    const auto& types = StaticData::Current()->SectorSkinTypes;
    const auto now = user.Normalization().Time();
    return types ? types.Count([now](const auto& type) { return !type->IsTemporary && IsForSale(*type, now); }) : 0;
}

/// Returns the temporary skins for the list. If `isOwn` is true, returns only skins that the player owns but hasn't
/// used yet.
static List<TempSkin> GetTemporarySkins(const UserReadGuard& user, bool isOwn) {
    if (!Features()->BlackMarket->TemporarySkinsEnabled) return List<TempSkin>::New();
    return isOwn ? TemporarySectorSkinHelper::GetBoughtSkins(user) : TemporarySectorSkinHelper::GetSkins(user);
}

/// Returns the skins for the player's base (`Sector` in the code). The page with own items shows only temporary skins.
/// The market also shows permanent skins that are for sale or that the player has bought.
List<MarketOffer> MarketOffers::GetSkins(const UserReadGuard& user, MarketView view) {
    const bool isOwn = view == MarketView::OwnItemsOnly;
    auto offers =
        GetTemporarySkins(user, isOwn).Select([&](const TempSkin& skin) { return OfferOf(user, skin); });
    const auto types = StaticData::Current()->SectorSkinTypes;
    if (isOwn || !types) return offers;
    for (const auto& type : types)
        if (!type->IsTemporary && (user.Sector().HasSkin(type->Id) || IsForSale(*type, user.Normalization().Time())))
            offers.Add(OfferOf(user, type));
    return offers;
}

}
