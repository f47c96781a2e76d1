#include "screens/purchase/ItemPurchase.h"

#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/GachaChestCommands.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/externalbuildings/AdditionalSlotsContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/AllianceCityHelper.h"
#include "screens/rules/ShieldHelper.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

static void ShowGems(const Ref<ActivateBlackMarketItemCmd>& cmd) {
    const auto& output = cmd->Response()->Value;
    if (const auto& chest = output ? output->ChestActivationResult : nullptr)
        AppViewModel::Popups()->Open(PopupType::OpenGemChestPopup, New<OpenGemChestState>(chest->Gems));
}

static void Activate(const BlackMarketItem& item, int32_t count) {
    if (item.EffectData && item.EffectData->TypeId == EffectTypeId::AdditionalExternalSlots) return AdditionalSlotsContext::Use(Ref(&item));
    if (item.EffectData) return New<ActivateEffectItemCmd>(item.Id, AppModel::UserId())->BlockUi()->Execute();
    MiniBankHelper::ValidatePurchase(
        {.OnOkCallback =
             [id = item.Id, count] {
                 New<ActivateBlackMarketItemCmd>(id, count)->BlockUi()->IfOk(&ShowGems)->Execute();
             },
         .BuyingItem = Ref(&item),
         .Count = count,
         .IsBought = true});
}

/// Shows the player what was in it.
static void OpenGachaChest(int32_t id, std::optional<DateTime> expires) {
    New<OpenGachaChestCmd>(id, expires)
        ->BlockUi()
        ->IfOk([](const Ref<OpenGachaChestCmd>& cmd) {
            const auto& output = cmd->Response()->Value;
            if (!output || !output->GachaChestActivationResult) return;
            AppViewModel::Popups()->Open(PopupType::GachaChestActivityPopup,
                                         New<GachaChestActivityState>(GachaChestActivation::ActivateSingleChest, output->GachaChestActivationResult->OpenedChests));
        })
        ->Execute();
}

static void OpenBlueLightChest(int32_t id) {
    New<ActivateBlackMarketItemCmd>(id, 1)
        ->BlockUi()
        ->IfOk([id](const auto&) { AppViewModel::Popups()->Open(PopupType::BlueLightPopup, New<BlueLightState>(id)); })
        ->Execute();
}

/// Asks whether to move the player's base to a random place, if it can move now.
static void Evacuate() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    if (TeleportHelper::CheckTeleportationAvailability(user) && TeleportHelper::CheckTeleportTimeLimitAvailability(user, false))
        AppViewModel::Popups()->Open(PopupType::TeleportActionPopup, New<TeleportActionState>());
}

void ItemPurchase::Use(const Ref<const BlackMarketItem>& item, int32_t count, std::optional<DateTime> expires) {
    if (item->CancelUnitData)
        return AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(CommandCenterTab::MovingUnits));
    if (item->SectorTeleportData) return item->SectorTeleportData->Random ? Evacuate() : AppViewModel::Popups()->Open(PopupType::TeleportInfoPopup);
    if (item->Id == static_cast<int32_t>(BlackMarketItemId::AllianceCityTeleport))
        return AllianceCityHelper::UseCityTeleport(&AllianceCityPlacesContext::Choose);
    if (item->GachaChestData) return OpenGachaChest(item->Id, expires);
    if (item->BluelightBonusData) return OpenBlueLightChest(item->Id);
    ItemChecks::BeforeUse(item, [item, count] { Activate(*item, count); });
}

void ItemPurchase::Buy(const Ref<const BlackMarketItem>& item, Action<> onBought) {
    if (!ItemChecks::CanBuy(*item)) return;
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetBlackMarketItemPrice(item->Id);
    MiniBankHelper::ValidatePurchase({.Price = price,
                                      .OnOkCallback = [id = item->Id, onBought] {
                                          New<BuyBlackMarketItemCmd>(id, false, 1)->BlockUi()->IfOk(onBought)->Execute();
                                      },
                                      .ForceConfirmGoldMoney = true});
}

void ItemPurchase::BuyAndUse(const Ref<const BlackMarketItem>& item) {
    ItemChecks::BeforeUse(item, [item] { Buy(item, [item] { Activate(*item, 1); }); });
}

}
