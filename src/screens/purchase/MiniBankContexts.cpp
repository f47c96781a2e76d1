#include "screens/purchase/MiniBankContexts.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/dragon/DragonHelpers.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MiniBankContext, PopupContextRefreshableBase, "Assets.Mobile.ViewModel.Base.Popups.MiniBankContext",
    FIELD(Resources), FIELD(Text), FIELD(ButtonText), FIELD(OnlyTells), METHOD(OnOkClick), METHOD(OnCancelClick),
    METHOD(OnClose))
VANTREL_TYPE(MiniBankPurchaseConfirmationContext, MiniBankContext,
    "Assets.Mobile.ViewModel.Base.Popups.MiniBankPurchaseConfirmationContext")
VANTREL_TYPE(MiniBankMissingResourcesContext, MiniBankContext,
    "Assets.Mobile.ViewModel.Base.Popups.MiniBankMissingResourcesContext",
    FIELD(ResourcePacksList), FIELD(DragonResources))
VANTREL_TYPE(ResourcePackBuyingContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Base.Popups.MiniBankBuyResPackContext",
    FIELD(Header), FIELD(Description), FIELD(Price), METHOD(OnOkClick))

static void Show(StringProperty& text, const String& own, const char* key) {
    if (String::IsNullOrEmpty(own))
        text.SetLocalizedValue(key);
    else
        text.Set(own);
}

void MiniBankPurchaseConfirmationContext::Refresh(const UserReadGuard&) {
    Resources->SetPrice(CurrentState->Price);
    Show(Text, CurrentState->Text, "popup-purchaseConformation-generalDescription");
    Show(ButtonText, CurrentState->ButtonText, "popups-purchaseConformationPopup-button-confirm");
}

void MiniBankPurchaseConfirmationContext::OnOkClick() {
    const auto state = CurrentState;
    Close(true);
    // The player may have spent the resources in the meantime.
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnOkCallback.SafeInvoke();
}

void MiniBankMissingResourcesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState->Price) Subscriber.EnableOnNormalized(user);
}

/// Returns which kind of resource is missing. If there are several kinds, returns the most important one.
MiniBankMissingResourcesContext::KindIds MiniBankMissingResourcesContext::KindOf(
    const Ref<vantrel::Resources>& missing) const {
    const auto& m = missing ? *missing : *vantrel::Resources::Empty();
    if (m.FuturePlasma > 0 || m.Money > 0 || m.Uranium > 0 || m.Titanite > 0 || m.ConstructionItems > 0)
        return KindIds::Resources;
    if (m.GoldMoney > 0) return KindIds::GoldMoney;
    if (m.BlackCrystals > 0) return KindIds::BlackCrystals;
    if (m.Biochips > 0) return KindIds::Biochips;
    if (m.Topazes > 0) return KindIds::Topazes;
    if (CurrentState->MissingGems || CurrentState->MissingDragonPoints > 0) return KindIds::DragonResources;
    const auto& more = CurrentState->AdditionalRes;
    if (!more || !more->Any()) return KindIds::Unknown;
    return more->ConstructionBlocks > 0 ? KindIds::ConstructionBlocks : KindIds::UpgradeItems;
}

/// Shows what the player lacks and how to get it. Continues at once if nothing is missing any more.
void MiniBankMissingResourcesContext::Refresh(const UserReadGuard& user) {
    const auto missing = MiniBankHelper::GetMissingResources(user, CurrentState->Price);
    _kind = KindOf(missing);
    if (_kind == KindIds::Unknown && CurrentState->Price) {
        const auto state = CurrentState;
        ClosePopup();
        return state->OnOkCallback.SafeInvoke();
    }
    Resources->Set(user, missing, {}, CurrentState->AdditionalRes.value_or(AdditionalResources()));
    DragonResources->Set(CurrentState->MissingGems, {.Points = static_cast<double>(CurrentState->MissingDragonPoints)});
    const auto categories = CategoriesOf(missing);
    const bool isSold = _kind != KindIds::GoldMoney && _kind != KindIds::Topazes && _kind != KindIds::DragonResources &&
                        _kind != KindIds::Unknown;
    const auto owned = categories.Where(
        [&](Categories each) { return isSold && BlackMarketItemsProvider::ItemsCountByCategories(user, each) > 0; });
    _hasItems = owned.Count() > 0;
    _category = _hasItems ? owned[0] : categories[0];
    _offer.Set(user, FindOffer(user));
    ShowPacks(user, missing);
    ShowTexts();
}

/// Shows one pack for each missing resource. Prefers packs that the player owns. Among them, the smallest sufficient
/// pack is chosen, or the largest if none is sufficient.
void MiniBankMissingResourcesContext::ShowPacks(const UserReadGuard& user, const Ref<vantrel::Resources>& missing) {
    auto packs = List<Ref<const BlackMarketItem>>::New();
    const auto add = [&](ResourceTypeId type) {
        const double needed = missing->FromType(type);
        if (needed <= 0) return;
        const auto amountOf = [type](const auto& item) { return item->ResourcesData->Resources->FromType(type); };
        const auto all = BuyAndUseItemParamsBuilder::FindItems(user, [type](const BlackMarketItem& item) {
            return item.ResourcesData && item.ResourcesData->Resources->FromType(type) > 0;
        }).OrderBy(amountOf);
        const auto own = all.Where([&](const auto& item) { return user.BlackMarket().HasItems(item->Id); });
        const auto& choice = own.Count() > 0 ? own : all;
        if (choice.Count() == 0) return;
        const auto enough = choice.FirstOrDefault([&](const auto& item) { return amountOf(item) >= needed; });
        packs.Add(enough ? enough : choice.Last());
    };
    if (missing && CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers)
        for (const auto type :
             {ResourceTypeId::Uranium, ResourceTypeId::Titanite, ResourceTypeId::Money, ResourceTypeId::FuturePlasma})
            add(type);
    static const auto ForTheirUse = New<BuyAndUseItemState>();
    ResourcePacksList->Fill<BuyAndUseItemListItemContext>(packs, false, [&](auto& row, const auto& item) {
        row.Set(user, {item, user.BlackMarket().GetItemsCount(item->Id)}, ForTheirUse, nullptr);
    });
}

/// Returns the market's categories that sell the missing resources.
List<Categories> MiniBankMissingResourcesContext::CategoriesOf(const Ref<vantrel::Resources>& missing) const {
    using enum Categories;
    const auto& m = missing ? *missing : *vantrel::Resources::Empty();
    auto categories = List<Categories>::New();
    for (const auto& [amount, category] :
         {std::pair(m.FuturePlasma, FuturePlasmaKits), std::pair(m.Money, MoneyKits), std::pair(m.Uranium, UraniumKits),
          std::pair(m.Titanite, TitaniteKits), std::pair(m.Biochips, ResourceItems),
          std::pair(m.ConstructionItems, ConstructionItems), std::pair(m.BlackCrystals, BlackCrystalPack)})
        if (amount > 0) categories.Add(category);
    if (categories.Count() > 0) return categories;
    const auto& more = CurrentState->AdditionalRes;
    return {more && more->ConstructionBlocks > 0 ? ConstructionBlocks : UpgradeItems};
}

/// Returns an offer of the bank that contains the missing resource, or null.
Ref<UserPromotionOffer> MiniBankMissingResourcesContext::FindOffer(const UserReadGuard& user) const {
    if (_kind == KindIds::BlackCrystals) {
        const auto packs = StaticData::Current()->BlackMarketData->Items.Where([](const auto& item) {
            return item->ResourcesData && item->ResourcesData->Resources->BlackCrystals > 0;
        });
        return OfferPacksHelper::GetFilteredOfferWithBmi(user, packs.Select(&BlackMarketItem::Id));
    }
    if (_kind != KindIds::GoldMoney) return nullptr;
    return OfferPacksHelper::GetFilteredPromotions(user).FirstOrDefault([](const auto& offer) {
        const auto prize = offer->PriceId && offer->Prize ? offer->Prize->ToUserPrize() : nullptr;
        return prize && prize->Resources && prize->Resources->GoldMoney > 0;
    });
}

/// Explains what is missing, and names the screen to which the button leads.
void MiniBankMissingResourcesContext::ShowTexts() {
    const bool isShort = CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers;
    const auto show = [this](const char* description, const char* wayOut) {
        OnlyTells.Set(!wayOut);
        Show(Text, CurrentState->Text, description);
        Show(ButtonText, CurrentState->ButtonText, wayOut ? wayOut : "global-app_ok");
    };
    if (_hasItems)
        return show(_kind == KindIds::BlackCrystals ? "popups-MissingGoldMoneyPopup-notEnoughBlackCrystals-usePack"
                    : isShort ? "popups-purchaseConfirmationContext-notEnoughResourcesGoToMyitems-shortVariant"
                              : "popups-purchaseConfirmationContext-notEnoughResourcesGoToMyitems",
                    "popups-purchaseConfirmationContext-goToMyitems");
    switch (_kind) {
        case KindIds::GoldMoney:
            return show("popups-MissingGoldMoneyPopup-notEnoughGoldMoney", "forms-common-buttonToBank");
        case KindIds::Topazes: return show("popups-miniBank-notEnoughTopazes", "forms-common-buttonToBank");
        case KindIds::BlackCrystals:
            return show("popups-MissingGoldMoneyPopup-notEnoughBlackCrystals",
                        _offer.IsNull() ? nullptr : "forms-common-buttonToBank");
        case KindIds::Biochips:
            return show("popups-MissingGoldMoneyPopup-notEnoughBiochips", "forms-common-buttonToBioreachtor");
        case KindIds::DragonResources:
            return show(CurrentState->MissingGems ? "popup-dragonAbilityInfo-notEnoughDragonResources"
                                                  : "popup-dragonAbilityInfo-notEnoughPoints",
                        CurrentState->MissingDragonPoints > 0 ? "popup-dragonAbilityInfo-notEnoughPoints-goToBattles"
                                                              : nullptr);
        case KindIds::Unknown: return show("model-logic-errorManager-notEnoughResources", nullptr);
        default:
            return show(isShort ? "popups-MissingGoldMoneyPopup-notEnoughResources-shortVariant"
                                : "popups-MissingGoldMoneyPopup-notEnoughResources",
                        "popups-MissingGoldMoneyPopup-buttonToBlackMarket");
    }
}

/// Opens the screen on which the player can get the missing resources.
void MiniBankMissingResourcesContext::OnOkClick() {
    constexpr int32_t GoldTab = 3, TopazesTab = 4;
    const auto forms = AppViewModel::Forms();
    Close(true);
    AppViewModel::Popups()->CloseAllPopups();
    if (_hasItems) return forms->Open(FormType::MyItemsForm, New<BlackMarketState>(_category));
    switch (_kind) {
        case KindIds::GoldMoney:
        case KindIds::BlackCrystals:
            if (!_offer.IsNull())
                return FormManagerExtensions::OpenBank(FormNavigation::OpenWithState(New<BankState>(_offer)));
            if (_kind == KindIds::GoldMoney) FormManagerExtensions::OpenBank(FormNavigation::OpenTab(GoldTab));
            return;
        case KindIds::Topazes: return FormManagerExtensions::OpenBank(FormNavigation::OpenTab(TopazesTab));
        case KindIds::Biochips:
            return FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdBioreactor, FormType::BioreactorForm,
                                                      nullptr);
        case KindIds::DragonResources:
            if (CurrentState->MissingDragonPoints > 0) DragonHelpers::OpenDragon(DragonTab::Battle);
            return;
        case KindIds::Unknown: return;
        default: return forms->Open(FormType::BlackMarketForm, New<BlackMarketState>(_category));
    }
}

/// Warns that part of a resource pack won't fit into the storage.
void ResourcePackBuyingContext::Set() {
    struct Store {
        ResourceTypeId Resource;
        int32_t BuildingId;
        const char* Key;
    };
    static constexpr Store Stores[] = {
        {ResourceTypeId::Money, BuildingTypeId::BuildingIdBank, "forms-blackMarket-resourceKit-meat"},
        {ResourceTypeId::Uranium, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-gold"},
        {ResourceTypeId::Titanite, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-steel"},
        {ResourceTypeId::Biochips, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-biochips"},
        {ResourceTypeId::FuturePlasma, BuildingTypeId::FuturePlasmaStorage,
         "forms-blackMarket-resourceKit-futurePlazma"},
    };
    const auto& state = *CurrentState();
    Header.Set(LocalizedText::TextOf(state.Item->Name));
    Price->SetPrice(state.Price);
    const auto* store = std::ranges::find(
        Stores, ResourceTypeId{state.Item->ResourcesData->Resources->ToResourcesType()}, &Store::Resource);
    const auto building = StaticData::GetObjectType(store->BuildingId);
    Description.SetLocalizedValue("forms-blackMarket-resource-lossInfoAfterResourcePackWasBought", state.Lost,
                                  Localized(store->Key), building ? LocalizedText::TextOf(building->Name) : String(""));
}

void ResourcePackBuyingContext::OnOkClick() {
    Close(true);
    // The player may have spent the resources in the meantime.
    const auto state = CurrentState();
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnOk();
}

}
