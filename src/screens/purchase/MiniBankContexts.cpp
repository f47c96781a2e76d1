#include "screens/purchase/MiniBankContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/rules/DragonHelpers.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(MiniBankContext, PopupContextRefreshableBase, "Assets.Mobile.ViewModel.Base.Popups.MiniBankContext",
    FIELD(Resources), FIELD(Text), FIELD(ButtonText), METHOD(OnOkClick), METHOD(OnCancelClick), METHOD(OnClose))
VANTREL_TYPE(MiniBankPurchaseConfirmationContext, MiniBankContext, "Assets.Mobile.ViewModel.Base.Popups.MiniBankPurchaseConfirmationContext")
VANTREL_TYPE(MiniBankMissingResourcesContext, MiniBankContext, "Assets.Mobile.ViewModel.Base.Popups.MiniBankMissingResourcesContext",
    FIELD(ResourcePacksList), FIELD(DragonResources))
VANTREL_TYPE(ResourcePackBuyingContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.MiniBankBuyResPackContext",
    FIELD(Header), FIELD(Description), FIELD(CanKeep), METHOD(OnOkClick), METHOD(OnKeepClick))

static void Show(StringProperty& text, const String& own, const char* key) {
    if (String::IsNullOrEmpty(own))
        text.SetLocalizedValue(key);
    else
        text.Set(own);
}

void MiniBankPurchaseConfirmationContext::Refresh(const UserReadGuard&) {
    Resources->Set(CurrentState->Price);
    Show(Text, CurrentState->Text, "popup-purchaseConformation-generalDescription");
    Show(ButtonText, CurrentState->ButtonText, "popups-purchaseConformationPopup-button-confirm");
}

void MiniBankPurchaseConfirmationContext::OnOkClick() {
    const auto state = CurrentState;
    Close(true);
    // The player may have spent it meanwhile.
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo))
        state->OnOkCallback.SafeInvoke();
}

void MiniBankMissingResourcesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    if (CurrentState->Price) Subscriber.EnableOnNormalized(user);
}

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
    ShowPacks(user, missing);
    ShowTexts();
}

void MiniBankMissingResourcesContext::ShowPacks(const UserReadGuard& user, const Ref<vantrel::Resources>& missing) {
    auto packs = List<Ref<const BlackMarketItem>>::New();
    if (missing && CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers)
        packs = BuyAndUseItemParamsBuilder::FindItems(user, [&](const BlackMarketItem& item) {
            return item.ResourcesData && missing->FromType(item.ResourcesData->Resources->GetResourceTypeId()) > 0;
        });
    static const auto ForTheirUse = New<BuyAndUseItemState>();
    ResourcePacksList->Fill<BuyAndUseItemListItemContext>(
        packs, false, [&](auto& row, const auto& item) { row.Set(user, item, ForTheirUse, nullptr); });
}

void MiniBankMissingResourcesContext::ShowTexts() {
    const bool isShort = CurrentState->Mode == MissingResourcesMode::ResourcesPacksOffers;
    const auto show = [this](const char* description, const char* button) {
        Show(Text, CurrentState->Text, description);
        Show(ButtonText, CurrentState->ButtonText, button);
    };
    switch (_kind) {
        case KindIds::GoldMoney:
            return show("popups-MissingGoldMoneyPopup-notEnoughGoldMoney", "forms-common-buttonToBank");
        case KindIds::Topazes: return show("popups-miniBank-notEnoughTopazes", "forms-common-buttonToBank");
        case KindIds::BlackCrystals: return show("popups-MissingGoldMoneyPopup-notEnoughBlackCrystals", "global-app_ok");
        case KindIds::Biochips:
            return show("popups-MissingGoldMoneyPopup-notEnoughBiochips", "forms-common-buttonToBioreachtor");
        case KindIds::DragonResources:
            return show(CurrentState->MissingGems ? "popup-dragonAbilityInfo-notEnoughDragonResources" : "popup-dragonAbilityInfo-notEnoughPoints",
                        CurrentState->MissingDragonPoints > 0 ? "popup-dragonAbilityInfo-notEnoughPoints-goToBattles" : "global-app_ok");
        case KindIds::Unknown: return show("model-logic-errorManager-notEnoughResources", "global-app_ok");
        default:
            return show(isShort ? "popups-MissingGoldMoneyPopup-notEnoughResources-shortVariant"
                                : "popups-MissingGoldMoneyPopup-notEnoughResources",
                        "popups-MissingGoldMoneyPopup-buttonToBlackMarket");
    }
}

/// Where the market sells what is missing.
static Categories CategoryOf(const Ref<Resources>& price) {
    const auto missing = MiniBankHelper::GetMissingResources(AppModel::ReadUserOrUseCurrent(), price);
    if (!missing) return Categories::UpgradeItems;
    return missing->FuturePlasma > 0 ? Categories::FuturePlasmaKits
           : missing->Money > 0      ? Categories::MoneyKits
           : missing->Uranium > 0    ? Categories::UraniumKits
           : missing->Titanite > 0   ? Categories::TitaniteKits
                                     : Categories::ConstructionItems;
}

void MiniBankMissingResourcesContext::OnOkClick() {
    constexpr int32_t GoldTab = 3, TopazesTab = 4;
    const auto forms = AppViewModel::Forms();
    switch (_kind) {
        case KindIds::GoldMoney: forms->Open(FormType::BankForm, FormNavigation::OpenTab(GoldTab)); break;
        case KindIds::Topazes: forms->Open(FormType::BankForm, FormNavigation::OpenTab(TopazesTab)); break;
        case KindIds::Biochips: forms->Open(FormType::BioreactorForm); break;
        case KindIds::DragonResources:
            if (CurrentState->MissingDragonPoints > 0) DragonHelpers::OpenDragon(DragonTab::Battle);
            break;
        case KindIds::BlackCrystals:
        case KindIds::Unknown: break;
        default: forms->Open(FormType::BlackMarketForm, New<BlackMarketState>(CategoryOf(CurrentState->Price))); break;
    }
    Close(true);
    AppViewModel::Popups()->CloseAllPopups();
}

void ResourcePackBuyingContext::Set() {
    const auto& state = *CurrentState();
    Header.Set(LocalizedText::TextOf(state.Item->Name));
    if (state.Lost)
        Description.SetLocalizedValue("forms-blackMarket-resource-lossInfoAfterResourcePackWasBought", state.Lost);
    else
        Description.SetLocalizedValue("popups-resourcePackBuyingPopup-resourcePackBuyingInfo");
    CanKeep.Set(state.CanKeep);
}

void ResourcePackBuyingContext::Answer(bool useNow) {
    Close(true);
    // The player may have spent it meanwhile.
    const auto state = CurrentState();
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(state->Price, MissingResourcesMode::VariaResourcesInfo)) state->OnOk(useNow);
}

}
