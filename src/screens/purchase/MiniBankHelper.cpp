#include "screens/purchase/MiniBankHelper.h"

#include <algorithm>

#include "base/Number.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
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

/// These popups stay open, because the player returns to them after the purchase.
static bool StaysOpen(PopupType popup) {
    return popup == PopupType::MissingResourcesAdvancedPopup || popup == PopupType::ChangeNamePopup;
}

/// Asks the player to confirm a purchase.
static void AskFor(const MiniBankHelper::Params& data, const String& text) {
    auto state = New<MiniBankState>();
    state->Price = data.Price ? data.Price->Clone()->Ceiling() : nullptr;
    state->OnOkCallback = data.OnOkCallback;
    state->Text = text;
    state->ButtonText = data.ButtonText;
    state->ClosingTime = data.Deadline;
    AppViewModel::Alerts()->Open(PopupType::PurchaseConfirmationPopup, state);
}

/// Returns how much of a resource pack wouldn't fit into the player's storage.
int64_t MiniBankHelper::GetLostResources(const UserReadGuard& user, const BlackMarketItem& pack, int32_t count) {
    const auto& resources = *pack.ResourcesData->Resources;
    const ResourceTypeId type{resources.ToResourcesType()};  // gold has priority
    if (type == ResourceTypeId::GoldMoney || type == ResourceTypeId::BlackCrystals ||
        type == ResourceTypeId::ConstructionItems || type == ResourceTypeId::Topazes)
        return 0;
    const auto& limit = user.Resources().ResourcesLimit;
    if (limit == Resources::Empty()) return 0;  // the limits are unknown before the first update of the player's state
    return std::max<int64_t>(
        0, ToInt64(resources.FromType(type) * count + user.Resources().Raw()->FromType(type) - limit->FromType(type)));
}

/// Shows a warning and returns true if the pack's resources don't fit into the stores.
static bool WarnOfLoss(const MiniBankHelper::Params& data) {
    if (!data.BuyingItem || !data.BuyingItem->ResourcesData || Features()->Resources->IncomingLimitDisabled)
        return false;
    const auto state = New<ResourcePackBuyingState>();
    state->Lost = MiniBankHelper::GetLostResources(AppModel::ReadUserOrUseCurrent(), *data.BuyingItem, data.Count);
    if (!state->Lost) return false;
    state->Item = data.BuyingItem;
    state->Price = data.IsBought ? nullptr : data.Price;
    state->OnOk = data.OnOkCallback;
    AppViewModel::Alerts()->Open(PopupType::ResourcePackBuyingPopup, state);
    return true;
}

/// Runs the checks before a purchase, and asks for a confirmation if it is expensive.
void MiniBankHelper::ValidatePurchase(const Params& data) {
    if (!data.OnOkCallback) return Log.Error("MiniBankHelper: Callback is null");
    const auto open = AppViewModel::Popups()->OpenedPopupType();
    if (open && !StaysOpen(*open)) AppViewModel::Popups()->CloseAllPopups();
    if (TryOpenMissingResourcesPopup(data.Price, MissingResourcesMode::VariaResourcesInfo) || WarnOfLoss(data)) return;
    if (data.AlwaysAsks) return AskFor(data, data.DescriptionText);
    if (data.Price && !data.IsAgreed) {
        const auto features = Features();
        const auto isMuch = [&](double amount, double threshold) {
            return amount > 0 && (data.ForceConfirmGoldMoney || amount >= threshold);
        };
        if (isMuch(data.Price->GoldMoney, features->NoConfirmationGoldMoneyThreshold))
            return AskFor(data, data.DescriptionText);
        if (isMuch(data.Price->Topazes, features->NoConfirmationTopazesThreshold))
            return AskFor(data, Localized("popup-purchaseConformation-topazDescription"));
    }
    data.OnOkCallback();
}

/// Returns what the player lacks to pay this price, or null if nothing is missing.
Ref<Resources> MiniBankHelper::GetMissingResources(const UserReadGuard& user, const Ref<const Resources>& cost) {
    if (!cost) return nullptr;
    const auto has = user.Resources().Raw()->Clone()->Floor(), asked = cost->Clone()->Ceiling();
    auto missing = New<Resources>();
    const auto take = [&](double Resources::* amount) {
        if ((*asked).*amount != 0) (*missing).*amount = (*asked).*amount - (*has).*amount;
    };
    for (const auto amount : {&Resources::GoldMoney, &Resources::Money, &Resources::Uranium, &Resources::Titanite,
                              &Resources::Biochips, &Resources::BlackCrystals, &Resources::ConstructionItems,
                              &Resources::Topazes, &Resources::FuturePlasma})
        take(amount);
    return missing->GreaterAny(0) ? missing : nullptr;
}

bool MiniBankHelper::TryOpenMissingResourcesPopup(const Ref<Resources>& cost, MissingResourcesMode mode,
                                                  Action<> onOkCallback) {
    if (!GetMissingResources(AppModel::ReadUserOrUseCurrent(), cost)) return false;
    OpenMissingResourcesPopup(cost, std::nullopt, mode, nullptr, std::move(onOkCallback));
    return true;
}

/// Shows what the player lacks, including the dragon's resources. Returns false if nothing is missing.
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

/// Shows what the player lacks, with ways to get it.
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
    if (cost && cost->GoldMoney > 0 && !cost->MoreThenOneResource())
        AppViewModel::Alerts()->Open(PopupType::MissingResourcesSimplePopup, state);
    else
        AppViewModel::Popups()->Open(PopupType::MissingResourcesAdvancedPopup, state);
}

}
