#include "screens/purchase/MiniBankHelper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "engine/input/TapGuard.h"
#include "model/config/BuildingTypeId.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/purchase/MiniBankContexts.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constinit Logger Log("MiniBankHelper");

/// Returns true for popups that the player still needs after a purchase, so they aren't closed.
static bool StaysOpen(PopupType popup) {
    return popup == PopupType::MissingResourcesAdvancedPopup || popup == PopupType::ChangeNamePopup ||
           popup == PopupType::ChangeDragonNamePopup;
}

/// Opens the popup in which the player confirms a purchase. The popup closes by itself at the deadline.
static void AskFor(const MiniBankHelper::Params& data, const String& text) {
    auto state = New<MiniBankState>();
    state->Price = data.Price ? data.Price->Clone()->Ceiling() : nullptr;
    state->OnOkCallback = data.OnOkCallback;
    state->Text = text;
    state->ButtonText = data.ButtonText;
    state->ClosingTime = data.Deadline;
    AppViewModel::Alerts()->Open(PopupType::PurchaseConfirmationPopup, state);
}

/// Returns the building that stores this resource. Call this only for resources that need a store. Gold, for example,
/// needs none.
const MiniBankHelper::Store& MiniBankHelper::GetStore(ResourceTypeId resource) {
    // The keys of the names are misleading: "meat" is money, "gold" is uranium and "steel" is titanite.
    static constexpr Store Stores[] = {
        {ResourceTypeId::Money, BuildingTypeId::BuildingIdBank, "forms-blackMarket-resourceKit-meat"},
        {ResourceTypeId::Uranium, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-gold"},
        {ResourceTypeId::Titanite, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-steel"},
        {ResourceTypeId::Biochips, BuildingTypeId::BuildingIdWarehouse, "forms-blackMarket-resourceKit-biochips"},
        {ResourceTypeId::FuturePlasma, BuildingTypeId::FuturePlasmaStorage,
         "forms-blackMarket-resourceKit-futurePlazma"},
    };
    return *std::ranges::find(Stores, resource, &Store::Resource);
}

/// Returns 0 for resources that need no store.
int64_t MiniBankHelper::GetLostResources(const UserReadGuard& user, const BlackMarketItem& pack, int32_t count) {
    const auto& resources = *pack.ResourcesData->Resources;
    const ResourceTypeId type{resources.ToResourcesType()};
    if (type == ResourceTypeId::GoldMoney || type == ResourceTypeId::BlackCrystals ||
        type == ResourceTypeId::ConstructionItems || type == ResourceTypeId::Topazes)
        return 0;
    const auto& limit = user.Resources().ResourcesLimit;
    if (limit == Resources::Empty()) return 0;  // the limits are unknown before the first update of the player's state
    const double newTotal = resources.FromType(type) * count + user.Resources().Raw()->FromType(type);
    return std::max<int64_t>(0, ToInt64(newTotal - limit->FromType(type)));
}

/// If part of a pack would be lost because the stores are full, shows a warning and returns true. In the popup, the
/// player can continue or cancel.
static bool WarnOfLoss(const MiniBankHelper::Params& data) {
    if (!data.BuyingItem || !data.BuyingItem->ResourcesData || Features()->Resources->IncomingLimitDisabled)
        return false;
    const auto lost = MiniBankHelper::GetLostResources(AppModel::ReadUser(), *data.BuyingItem, data.Count);
    if (lost == 0) return false;
    const auto state = New<ResourcePackBuyingState>();
    state->Lost = lost;
    state->Item = data.BuyingItem;
    state->Price = data.IsBought ? nullptr : data.Price;
    state->OnOk = data.OnOkCallback;
    AppViewModel::Alerts()->Open(state);
    return true;
}

/// Calls `OnOkCallback`, which runs the purchase, if the player has enough resources. Otherwise shows what is missing.
/// Asks for a confirmation first if part of the purchase would be lost, or if the price contains much gold, many
/// topazes or any black crystals. If `IsAgreed` is true, the player has already agreed to the price and isn't asked
/// again.
void MiniBankHelper::ValidatePurchase(const Params& data) {
    if (!data.OnOkCallback) return Log.Error("MiniBankHelper: Callback is null");
    // Close the popup in which the player has tapped the price, unless the player still needs it afterwards.
    const auto openedPopup = AppViewModel::Popups()->OpenedPopupType();
    if (openedPopup && !StaysOpen(*openedPopup)) AppViewModel::Popups()->CloseAllPopups();
    if (TryOpenMissingResourcesPopup(data.Price, MissingResourcesMode::VariaResourcesInfo) || WarnOfLoss(data)) return;
    if (data.AlwaysAsks) return AskFor(data, data.DescriptionText);
    if (data.Price && !data.IsAgreed) {
        const auto features = Features();
        const auto needsConfirmation = [&](double amount, double threshold) {
            return amount > 0 && (data.ForceConfirmGoldMoney || amount >= threshold);
        };
        if (needsConfirmation(data.Price->GoldMoney, features->NoConfirmationGoldMoneyThreshold) ||
            data.Price->BlackCrystals > 0)
            return AskFor(data, data.DescriptionText);
        if (needsConfirmation(data.Price->Topazes, features->NoConfirmationTopazesThreshold))
            return AskFor(data, Localized("popup-purchaseConformation-topazDescription"));
    }
    const auto& price = data.Price;
    if (price && (price->GoldMoney > 0 || price->Topazes > 0 || price->BlackCrystals > 0))
        TapGuard::IgnoreDoubleTap();  // would buy the same thing again
    data.OnOkCallback();
}

Ref<Resources> MiniBankHelper::GetMissingResources(const UserReadGuard& user, const Ref<const Resources>& cost) {
    if (!cost) return nullptr;
    // The server only accepts whole amounts, so round the player's resources down and the price up.
    const auto owned = user.Resources().Raw()->Clone()->Floor();
    const auto price = cost->Clone()->Ceiling();
    auto missing = New<Resources>();
    for (const auto resource : {&Resources::GoldMoney, &Resources::Money, &Resources::Uranium, &Resources::Titanite,
                                &Resources::Biochips, &Resources::BlackCrystals, &Resources::ConstructionItems,
                                &Resources::Topazes, &Resources::FuturePlasma})
        if ((*price).*resource != 0) (*missing).*resource = (*price).*resource - (*owned).*resource;
    return missing->GreaterAny(0) ? missing : nullptr;
}

bool MiniBankHelper::TryOpenMissingResourcesPopup(const Ref<Resources>& cost, MissingResourcesMode mode,
                                                  Action<> onOkCallback) {
    if (!GetMissingResources(AppModel::ReadUser(), cost)) return false;
    OpenMissingResourcesPopup(cost, std::nullopt, mode, nullptr, std::move(onOkCallback));
    return true;
}

bool MiniBankHelper::TryOpenMissingResourcesPopup(const Ref<Resources>& cost, const Ref<DragonResources>& missingGems,
                                                  int32_t missingDragonPoints) {
    if (!missingGems && missingDragonPoints <= 0)
        return TryOpenMissingResourcesPopup(cost, MissingResourcesMode::VariaResourcesInfo);
    auto state = New<MiniBankState>();
    state->Price = cost ? cost->Clone()->Ceiling() : nullptr;
    state->MissingGems = missingGems;
    state->MissingDragonPoints = missingDragonPoints;
    AppViewModel::Popups()->Open(PopupType::MissingResourcesAdvancedPopup, state);
    return true;
}

/// If the price consists only of gold, a smaller popup opens.
void MiniBankHelper::OpenMissingResourcesPopup(const Ref<Resources>& cost,
                                               const std::optional<AdditionalResources>& additional,
                                               MissingResourcesMode mode, const String& descriptionText,
                                               Action<> onOkCallback) {
    auto state = New<MiniBankState>();
    state->Price = cost ? cost->Clone()->Ceiling() : nullptr;
    state->AdditionalRes = additional;
    state->Mode = mode;
    state->Text = descriptionText;
    state->OnOkCallback = std::move(onOkCallback);
    const bool isOnlyGold = cost && cost->GoldMoney > 0 && !cost->MoreThenOneResource();
    if (isOnlyGold)
        AppViewModel::Alerts()->Open(PopupType::MissingResourcesSimplePopup, state);
    else
        AppViewModel::Popups()->Open(PopupType::MissingResourcesAdvancedPopup, state);
}

}
