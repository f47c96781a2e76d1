#include "screens/purchase/ItemPurchase.h"

#include "core/AppModel.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectCommands.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/alliance/AllianceCityHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/externalbuildings/AdditionalSlotsContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "screens/troops/CooperativeAttacksHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns how an item is used: at once when bought, one by one, several together, or on another screen.
ItemUse ItemPurchase::UseOf(const BlackMarketItem& item) {
    using enum BlackMarketItemTypeId;
    if (item.ActivateImmediately == true) return ItemUse::WhenBought;
    switch (item.ItemTypeId()) {
    case ResourceItems:
        return item.ResourcesData->Resources->ConstructionItems > 0 ? ItemUse::WhenBought : ItemUse::Together;
    case DustItems:
    case VipPointItems:
    case GemChestItems:
    case ExternalBuildingScrews: return ItemUse::Together;

    case UpgradePackItems:
    case InventoryChestItems:
    case VipActivatorItems:
    case ConstructionPointItems: return ItemUse::WhenBought;

    case BoostItems:
    case TowerBoostItems:
    case TroopsHiringBoostItems:
    case InventoryKeyItems:
    case GemRemovalItems:
    case SlotActivatorItems:
    case UpdateSectorItems:
    case DiscardSkillItems:
    case RedistributeTroopsTierUpgradePointsItems:
    case CooperativeAttackIncreasePowerItems:
    case CooperativeAttackSlotsOpener:
    case GeneralSkillImprovementItems:
    case GeneralUnfreezeItems:
    case AutoCompliteSpecialQuests: return ItemUse::Elsewhere;

    default: return ItemUse::Single;
    }
}

bool ItemPurchase::IsSoldTogether(const BlackMarketItem& item) {
    return item.ConstructionPointsData || item.ExternalBuildingPrizeData;
}

/// Shows the result of using an item if only the server could know it.
static void ShowContent(const Ref<ActivateBlackMarketItemCmd>& cmd, int32_t count) {
    const auto& output = cmd->Response()->Value;
    if (!output) return;
    if (const auto& chest = output->ChestActivationResult)
        AppViewModel::Popups()->Open(PopupType::OpenGemChestPopup, New<OpenGemChestState>(chest->Gems, count));
    if (const auto& scroll = output->GeneralScrollActivationResult; scroll && scroll->GeneralInfo)
        AppViewModel::Popups()->Open(PopupType::GeneralsActivityPopup,
                                     New<GeneralActivityState>(scroll->GeneralInfo->Id, GeneralInfoState::NewGeneral));
}

/// Uses items, and shows what was in them.
static void Activate(const BlackMarketItem& item, int32_t count) {
    if (item.EffectData && item.EffectData->TypeId == EffectTypeId::AdditionalExternalSlots)
        return AdditionalSlotsContext::Use(Ref(&item));
    if (item.EffectData) return New<ActivateEffectItemCmd>(item.Id, AppModel::UserId())->BlockUi()->Execute();
    MiniBankHelper::ValidatePurchase(
        {.OnOkCallback =
             [item = Ref(&item), count] {
                 const auto cmd =
                     New<ActivateBlackMarketItemCmd>(item->Id, count)
                         ->BlockUi()
                         ->IfOk([count](const Ref<ActivateBlackMarketItemCmd>& cmd) { ShowContent(cmd, count); });
                 if (item->ResetDaily) {
                     QuestsHelper::LockDailyUpdating(item->ResetDaily->DailyQuestKind);
                     cmd->IfOver(&QuestsHelper::UnlockDailyUpdating);
                 }
                 cmd->Execute();
             },
         .BuyingItem = Ref(&item),
         .Count = count,
         .IsBought = true});
}

static void ShowChests(GachaChestActivation type, const List<Ref<GachaChestItem>>& chests) {
    AppViewModel::Popups()->Open(PopupType::GachaChestActivityPopup, New<GachaChestActivityState>(type, chests));
}
/// Opens chests with unknown content. If the player's stores are full, asks for a confirmation first.
static void Open(const Ref<OpenGachaChestCmd>& cmd, GachaChestActivation type) {
    cmd->BlockUi()->IfOk([type](const Ref<OpenGachaChestCmd>& cmd) {
        const auto& output = cmd->Response()->Value;
        if (output && output->GachaChestActivationResult)
            ShowChests(type, output->GachaChestActivationResult->OpenedChests);
    });
    const auto full = ResourcesCapacityHelper::GetFullStores(AppModel::ReadUserOrUseCurrent());
    if (full == "") return cmd->Execute();
    Ask(Choice(Localized("popups-gachaChestActivityPopup-fullStores", full)), [cmd] { cmd->Execute(); });
}

void ItemPurchase::OpenAllGachaChests() { Open(New<OpenGachaChestCmd>(), GachaChestActivation::ActivateAllChests); }

void ItemPurchase::RemoveExpiredGachaChests() {
    const auto chests = AppModel::ReadUserOrUseCurrent().ClanPurchase().GetExpiredGachaChests();
    if (!chests.IsNullOrEmpty()) ShowChests(GachaChestActivation::ActivateAllExpiredChests, chests);
    New<RemoveExpiredGachaChestCmd>()->BlockUi()->Execute();
}

/// Opens a chest from a special offer.
static void OpenBlueLightChest(int32_t id) {
    New<ActivateBlackMarketItemCmd>(id, 1)
        ->BlockUi()
        ->IfOk([id](const auto&) {
            const auto state = New<BlueLightState>(id);
            state->IsOpened = true;
            AppViewModel::Popups()->Open(PopupType::BlueLightPopup, state);
        })
        ->Execute();
}

/// Uses the items, or opens the screen where they can be used.
static void Start(const Ref<const BlackMarketItem>& item, int32_t count, std::optional<DateTime> expires) {
    if (item->CancelUnitData)
        return AppViewModel::Forms()->Open(FormType::CommandCenter,
                                           New<CommandCenterState>(CommandCenterTab::MovingUnits));
    if (item->SectorTeleportData)
        return item->SectorTeleportData->Random
                   ? AppViewModel::Popups()->Open(PopupType::TeleportActionPopup, New<TeleportActionState>())
                   : AppViewModel::Popups()->Open(PopupType::TeleportInfoPopup);
    if (item->AllianceCityTeleportData) return AllianceCityHelper::UseCityTeleport(&AllianceCityPlacesContext::Choose);
    if (item->GachaChestData)
        return Open(New<OpenGachaChestCmd>(item->Id, expires), GachaChestActivation::ActivateSingleChest);
    if (item->BluelightBonusData) return OpenBlueLightChest(item->Id);
    if (item->EffectData && item->EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus)
        return CooperativeAttacksHelper::UseContinuousItem(item);
    // VIP items must be used one by one. Other items can be used with a single command.
    const int32_t times = item->VipActivatorData ? count : 1;
    for (int32_t i = 0; i < times; ++i) Activate(*item, count / times);
}

void ItemPurchase::Use(const Ref<const BlackMarketItem>& item, int32_t count, std::optional<DateTime> expires) {
    ItemChecks::BeforeUse(item, count, [=] { Start(item, count, expires); });
}

/// Tells the player that the purchased item has already been used.
static void TellOfUse(const BlackMarketItem& item) {
    const char* key = item.ResourcesData && item.ResourcesData->Resources->ConstructionItems > 0
                          ? "forms-blackMarket-constructionItems-afterBuyingMessage"
                      : item.PackData || item.LevelUpPointsData || item.ActivateImmediately == true
                          ? "forms-formBlackMarket_itemWillBeAppliedRightAfterBuying"
                          : nullptr;
    if (key) ShowMessage(key);
}

/// Buys items. Also uses them if `activates` is true. `question` is shown together with the price.
static void Pay(const Ref<const BlackMarketItem>& item, bool activates, Action<> onBought, int32_t count,
                std::optional<DateTime> deadline, const String& question = nullptr) {
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetBlackMarketItemPrice(item->Id);
    const auto buy = [item, activates, onBought, count] {
        const auto cmd = New<BuyBlackMarketItemCmd>(item->Id, activates, count);
        (onBought ? cmd->ForUse() : cmd)
            ->BlockUi()
            ->IfOk([item, onBought] {
                TellOfUse(*item);
                onBought.SafeInvoke();
            })
            ->Execute();
    };
    MiniBankHelper::ValidatePurchase({.Price = price->Scale(count),
                                      .OnOkCallback = buy,
                                      .DescriptionText = question,
                                      .AlwaysAsks = !question.IsNull(),
                                      .BuyingItem = activates ? item : nullptr,
                                      .Count = count,
                                      .Deadline = deadline});
}

/// Buys items after all checks.
void ItemPurchase::Buy(const Ref<const BlackMarketItem>& item, Action<> onBought, int32_t count,
                       std::optional<DateTime> deadline, const String& question) {
    if (!ItemChecks::CanBuy(*item)) return;
    // The server uses packs and chests immediately without this flag.
    const bool activates = UseOf(*item) == ItemUse::WhenBought && !item->PackData && !item->IsInventoryChestItem() &&
                           item->ActivateImmediately != true;
    Pay(item, activates, std::move(onBought), count, deadline, question);
}

/// Buys an item and uses it at once.
void ItemPurchase::BuyAndUse(const Ref<const BlackMarketItem>& item, Action<> use, std::optional<DateTime> deadline) {
    // Don't sell another slot if the player already has an item for one.
    const bool opensPlace = item->EffectData && item->EffectData->TypeId == EffectTypeId::AdditionalExternalSlots;
    if (opensPlace && !use && AppModel::ReadUserOrUseCurrent().BlackMarket().HasItems(item->Id)) return Use(item);
    if (!ItemChecks::CanBuy(*item)) return;
    if (UseOf(*item) == ItemUse::WhenBought)
        return ItemChecks::BeforeUse(item, 1, [=] { Buy(item, use, 1, deadline); });
    if (use) return Buy(item, use, 1, deadline);
    if (item->ResourcesData) return Pay(item, true, nullptr, 1, deadline);
    const Action<> start = [item] { Start(item, 1, {}); };
    if (const auto question = ItemChecks::FindQuestion(*item); question != "")
        return Pay(item, false, start, 1, deadline, question);
    ItemChecks::BeforeUse(item, 1, [=] { Buy(item, start, 1, deadline); });
}

}
