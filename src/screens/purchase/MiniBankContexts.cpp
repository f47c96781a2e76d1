#include "screens/purchase/MiniBankContexts.h"

#include <algorithm>
#include <cmath>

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
#include "model/player/ResourceWrapper.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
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

VANTREL_TYPE(MiniBankContext, PopupContextRefreshableBase,
    FIELD(Resources), FIELD(Text), FIELD(ButtonText), FIELD(OnlyTells), METHOD(OnOkClick), METHOD(OnCancelClick),
    METHOD(OnClose))
VANTREL_TYPE(MiniBankPurchaseConfirmationContext, MiniBankContext)
VANTREL_TYPE(MiniBankMissingResourcesContext, MiniBankContext, FIELD(ResourcePacksList), FIELD(DragonResources))
VANTREL_TYPE(ResourcePackBuyingContext, PopupContextBase,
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
    CloseImmediately();
    // The player may have spent the resources while the popup was open, so check the price again.
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnOkCallback.SafeInvoke();
}

void MiniBankMissingResourcesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState->Price) Subscriber.EnableOnNormalized(user);
}

/// Returns the kind of resource that is missing. The popup explains only one kind, so if several are missing, returns
/// the first one in the order of this function. Returns `Unknown` if nothing is missing.
MiniBankMissingResourcesContext::KindIds MiniBankMissingResourcesContext::KindOf(
    const Ref<vantrel::Resources>& missing) const {
    const auto& amounts = missing ? *missing : *vantrel::Resources::Empty();
    if (amounts.FuturePlasma > 0 || amounts.Money > 0 || amounts.Uranium > 0 || amounts.Titanite > 0 ||
        amounts.ConstructionItems > 0)
        return KindIds::Resources;
    if (amounts.GoldMoney > 0) return KindIds::GoldMoney;
    if (amounts.BlackCrystals > 0) return KindIds::BlackCrystals;
    if (amounts.Biochips > 0) return KindIds::Biochips;
    if (amounts.Topazes > 0) return KindIds::Topazes;
    if (CurrentState->MissingGems || CurrentState->MissingDragonPoints > 0) return KindIds::DragonResources;
    const auto& missingItems = CurrentState->AdditionalRes;
    if (!missingItems || !missingItems->Any()) return KindIds::Unknown;
    return missingItems->ConstructionBlocks > 0 ? KindIds::ConstructionBlocks : KindIds::UpgradeItems;
}

/// Shows what the player lacks and how to get it. As soon as the player has enough, closes the popup and continues with
/// the purchase.
void MiniBankMissingResourcesContext::Refresh(const UserReadGuard& user) {
    const auto missing = MiniBankHelper::GetMissingResources(user, CurrentState->Price);
    _kind = KindOf(missing);
    const bool isNothingMissing = _kind == KindIds::Unknown;
    // Without a price, the popup only lists missing items. There is no purchase to continue.
    if (isNothingMissing && CurrentState->Price) {
        const auto state = CurrentState;
        ClosePopup();
        return state->OnOkCallback.SafeInvoke();
    }
    Resources->Set(user, missing, {}, CurrentState->AdditionalRes.value_or(AdditionalResources()));
    DragonResources->Set(CurrentState->MissingGems, {.Points = static_cast<double>(CurrentState->MissingDragonPoints)});

    // No items contain gold, topazes or what the dragon needs.
    const bool canBeInItems = _kind != KindIds::GoldMoney && _kind != KindIds::Topazes &&
                              _kind != KindIds::DragonResources && _kind != KindIds::Unknown;
    const auto categories = CategoriesOf(missing);
    const auto ownedCategories = categories.Where([&](Categories category) {
        return canBeInItems && BlackMarketItemsProvider::ItemsCountByCategories(user, category) > 0;
    });
    _hasItems = ownedCategories.Count() > 0;
    _category = _hasItems ? ownedCategories[0] : categories[0];
    _offer.Set(user, FindOffer(user));
    ShowPacks(user, missing);
    ShowTexts(user, missing);
}

/// Returns the smallest pack that contains this amount, or the largest one if none is sufficient. If the player owns
/// packs of this resource, chooses one of these. Returns null if there is no pack.
static Ref<const BlackMarketItem> FindPack(const UserReadGuard& user, ResourceTypeId type, double amount) {
    const auto getContent = [type](const auto& item) { return item->ResourcesData->Resources->FromType(type); };
    const auto smallestFirst = BuyAndUseItemParamsBuilder::FindItems(user, [type](const BlackMarketItem& item) {
        return item.ResourcesData && item.ResourcesData->Resources->FromType(type) > 0;
    }).OrderBy(getContent);
    const auto owned = smallestFirst.Where([&](const auto& item) { return user.BlackMarket().HasItems(item->Id); });
    const auto& choice = owned.Count() > 0 ? owned : smallestFirst;
    if (choice.Count() == 0) return nullptr;
    const auto sufficient = choice.FirstOrDefault([&](const auto& item) { return getContent(item) >= amount; });
    return sufficient ? sufficient : choice.Last();
}

/// Shows one pack for each missing resource. One tap uses as many owned packs as the player needs. Otherwise players
/// would tap several times, and the last tap could hit the button that buys a pack.
void MiniBankMissingResourcesContext::ShowPacks(const UserReadGuard& user, const Ref<vantrel::Resources>& missing) {
    auto packs = List<Ref<const BlackMarketItem>>::New();
    if (missing && CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers)
        for (const auto type :
             {ResourceTypeId::Uranium, ResourceTypeId::Titanite, ResourceTypeId::Money, ResourceTypeId::FuturePlasma}) {
            const double amount = missing->FromType(type);
            const auto pack = amount > 0 ? FindPack(user, type, amount) : nullptr;
            if (pack) packs.Add(pack);
        }
    static const auto NormalUse = New<BuyAndUseItemState>();  // empty parameters: the packs are used as usual
    ResourcePacksList->Fill<BuyAndUseItemListItemContext>(packs, [&](auto& row, const auto& item) {
        const auto owned = user.BlackMarket().GetItemsCount(item->Id);
        const auto& content = *item->ResourcesData->Resources;
        const ResourceTypeId type{content.ToResourcesType()};
        const double amount = missing->FromType(type), size = content.FromType(type);
        double needed = std::ceil(amount / size);
        // If a smaller pack contains the rest, don't open another large one. The popup then offers the smaller pack.
        if (needed > 1 && FindPack(user, type, amount - (needed - 1) * size) != item) --needed;
        // Open only packs that still fit into the storage. If none does, the game warns the player after the tap.
        if (const auto room = user.Resources().GetRoom())
            needed = std::min(needed, std::floor(room->FromType(type) / size));
        const auto useCount = static_cast<int32_t>(std::clamp<double>(needed, 1, std::max(owned, 1)));
        row.Set(user, {item, owned}, NormalUse, nullptr, useCount);
    });
}

/// If no resource is missing, the player lacks construction blocks or items for an upgrade. Then returns the category
/// of those items.
List<Categories> MiniBankMissingResourcesContext::CategoriesOf(const Ref<vantrel::Resources>& missing) const {
    using enum Categories;
    const auto& amounts = missing ? *missing : *vantrel::Resources::Empty();
    auto categories = List<Categories>::New();
    for (const auto& [amount, category] :
         {std::pair(amounts.FuturePlasma, FuturePlasmaKits), std::pair(amounts.Money, MoneyKits),
          std::pair(amounts.Uranium, UraniumKits), std::pair(amounts.Titanite, TitaniteKits),
          std::pair(amounts.Biochips, ResourceItems), std::pair(amounts.ConstructionItems, ConstructionItems),
          std::pair(amounts.BlackCrystals, BlackCrystalPack)})
        if (amount > 0) categories.Add(category);
    if (categories.Count() > 0) return categories;
    const auto& missingItems = CurrentState->AdditionalRes;
    return {missingItems && missingItems->ConstructionBlocks > 0 ? ConstructionBlocks : UpgradeItems};
}

/// If gold or black crystals are missing, returns an offer of the bank that contains them. Free gifts with gold don't
/// count as offers. Returns null if there is no such offer, or if another resource is missing.
Ref<UserPromotionOffer> MiniBankMissingResourcesContext::FindOffer(const UserReadGuard& user) const {
    if (_kind == KindIds::BlackCrystals) {
        const auto packs = StaticData::Current()->BlackMarketData->Items.Where([](const auto& item) {
            return item->ResourcesData && item->ResourcesData->Resources->BlackCrystals > 0;
        });
        return OfferPacksHelper::GetFilteredOfferWithBmi(user, packs.Select(&BlackMarketItem::Id));
    }
    if (_kind != KindIds::GoldMoney) return nullptr;
    return OfferPacksHelper::GetFilteredPromotions(user).FirstOrDefault([](const auto& offer) {
        const bool isFree = !offer->PriceId;
        const auto prize = !isFree && offer->Prize ? offer->Prize->ToUserPrize() : nullptr;
        return prize && prize->Resources && prize->Resources->GoldMoney > 0;
    });
}

/// Returns a text that names the storage buildings to upgrade, or null if all are large enough for the price. If one is
/// too small, waiting doesn't help, because production stops when the storage is full. Names only the storage of
/// missing resources.
static String GetStorageText(const UserReadGuard& user, const Resources& price, const Resources& missing) {
    const auto& limit = user.Resources().ResourcesLimit;
    if (limit == Resources::Empty()) return nullptr;  // the limits are unknown before the first update
    auto stores = List<String>::New();
    for (const auto type : {ResourceTypeId::Money, ResourceTypeId::Uranium, ResourceTypeId::Titanite,
                            ResourceTypeId::Biochips, ResourceTypeId::FuturePlasma}) {
        if (missing.FromType(type) <= 0 || price.FromType(type) <= limit->FromType(type)) continue;
        const auto building = StaticData::GetObjectType(MiniBankHelper::GetStore(type).BuildingId);
        if (!building) continue;
        const auto name = LocalizedText::TextOf(building->Name);
        if (!stores.Contains(name)) stores.Add(name);
    }
    if (stores.Count() == 0) return nullptr;
    // On some servers, packs can't fill the storage above its limit either.
    const bool canPacksHelp = Features()->Resources->IncomingLimitDisabled;
    return Localized(canPacksHelp ? "popups-miniBank-storageTooSmall" : "popups-miniBank-storageTooSmall-upgrade",
                     String::Join(", ", stores));
}

/// Returns true if the player's packs contain everything that is missing.
static bool ArePacksEnough(const UserReadGuard& user, const Resources& missing) {
    const auto owned = New<Resources>();
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        if (item->ResourcesData)
            owned->Add(*(item->ResourcesData->Resources * user.BlackMarket().GetItemsCount(item->Id)));
    return owned->GreaterOrEquals(missing);
}

/// Explains what is missing, and labels the button with the screen on which the player can get it. If there is no such
/// screen, the button only closes the popup. Texts in `CurrentState` replace the texts that are chosen here.
void MiniBankMissingResourcesContext::ShowTexts(const UserReadGuard& user, const Ref<vantrel::Resources>& missing) {
    // If the popup also lists packs, there is only room for a short text.
    const bool showsPacks = CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers;
    auto text = CurrentState->Text;
    if (text.IsNull() && showsPacks && missing) text = GetStorageText(user, *CurrentState->Price, *missing);
    const auto show = [&](const char* description, const char* buttonText) {
        // If the button doesn't lead to another screen, the popup needs only one button.
        OnlyTells.Set(!buttonText);
        Show(Text, text, description);
        Show(ButtonText, CurrentState->ButtonText, buttonText ? buttonText : "global-app_ok");
    };
    if (_hasItems) {
        const char* description = "popups-purchaseConfirmationContext-notEnoughResourcesGoToMyitems";
        if (_kind == KindIds::BlackCrystals)
            description = "popups-MissingGoldMoneyPopup-notEnoughBlackCrystals-usePack";
        else if (showsPacks && missing && !ArePacksEnough(user, *missing))
            description = "popups-purchaseConfirmationContext-notEnoughPacks";
        else if (showsPacks)
            description = "popups-purchaseConfirmationContext-notEnoughResourcesGoToMyitems-shortVariant";
        return show(description, "popups-purchaseConfirmationContext-goToMyitems");
    }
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
        return show(showsPacks ? "popups-MissingGoldMoneyPopup-notEnoughResources-shortVariant"
                               : "popups-MissingGoldMoneyPopup-notEnoughResources",
                    "popups-MissingGoldMoneyPopup-buttonToBlackMarket");
    }
}

/// Opens the screen on which the player can get the missing resources: the player's items, the bank, the bioreactor,
/// the dragon's battles or the black market. If there is no such screen, only closes the popup.
void MiniBankMissingResourcesContext::OnOkClick() {
    const auto forms = AppViewModel::Forms();
    CloseImmediately();
    AppViewModel::Popups()->CloseAllPopups();
    if (_hasItems) return forms->Open(FormType::MyItemsForm, New<BlackMarketState>(_category));
    const auto openBankTab = [](BankTabType tab) { FormManagerExtensions::OpenBank(FormNavigation::OpenTab(tab)); };
    switch (_kind) {
    case KindIds::GoldMoney:
    case KindIds::BlackCrystals:
        if (!_offer.IsNull()) return FormManagerExtensions::OpenBank(New<BankState>(_offer));
        // Gold is always for sale. Black crystals are only sold in offers, so without an offer there is no screen
        // to open.
        if (_kind == KindIds::GoldMoney) openBankTab(BankTabType::Packages);
        return;
    case KindIds::Topazes: return openBankTab(BankTabType::Topazes);
    case KindIds::Biochips:
        return FormManagerExtensions::OpenIfBuilt(BuildingTypeId::BuildingIdBioreactor, FormType::BioreactorForm);
    case KindIds::DragonResources:
        if (CurrentState->MissingDragonPoints > 0) DragonHelpers::OpenDragon(DragonTab::Battle);
        return;
    case KindIds::Unknown: return;
    default: return forms->Open(FormType::BlackMarketForm, New<BlackMarketState>(_category));
    }
}

/// Warns the player that part of a resource pack doesn't fit into the stores, and names the building that is too small.
void ResourcePackBuyingContext::Set() {
    const auto& state = *CurrentState();
    Header.Set(LocalizedText::TextOf(state.Item->Name));
    Price->SetPrice(state.Price);
    const auto& store =
        MiniBankHelper::GetStore(ResourceTypeId{state.Item->ResourcesData->Resources->ToResourcesType()});
    const auto building = StaticData::GetObjectType(store.BuildingId);
    Description.SetLocalizedValue("forms-blackMarket-resource-lossInfoAfterResourcePackWasBought", state.Lost,
                                  Localized(store.NameKey),
                                  building ? LocalizedText::TextOf(building->Name) : String(""));
}

void ResourcePackBuyingContext::OnOkClick() {
    CloseImmediately();
    // The player may have spent the resources while the popup was open, so check the price again.
    const auto state = CurrentState();
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnOk();
}

}
