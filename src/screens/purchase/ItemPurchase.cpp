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
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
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
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

/// Returns how the player uses an item: automatically when it is bought, one at a time, several together, or on another
/// screen.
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

/// Shows the gems or the general that the server has chosen when the player opened a chest or a scroll. Does nothing
/// for other items.
static void ShowContent(const Ref<ActivateBlackMarketItemCmd>& cmd, int32_t count) {
    const auto& output = cmd->Response()->Value;
    if (!output) return;
    if (const auto& chest = output->ChestActivationResult)
        AppViewModel::Popups()->Open(New<OpenGemChestState>(chest->Gems, count));
    if (const auto& scroll = output->GeneralScrollActivationResult; scroll && scroll->GeneralInfo)
        AppViewModel::Popups()->Open(New<GeneralActivityState>(scroll->GeneralInfo->Id, GeneralInfoState::NewGeneral));
}

/// Uses `count` items that the player owns. An item that starts an effect is always used alone, so `count` is ignored
/// for it. If the content of the items doesn't fit into the stores, asks the player first. If the items contained gems
/// or a general, shows them afterwards.
static void Activate(const BlackMarketItem& item, int32_t count) {
    if (item.EffectData && item.EffectData->TypeId == EffectTypeId::AdditionalExternalSlots)
        return AdditionalSlotsContext::Use(Ref(&item));
    if (item.EffectData) return New<ActivateEffectItemCmd>(item.Id, AppModel::UserId())->BlockUi()->Execute();

    const auto activate = [item = Ref(&item), count] {
        const auto cmd = New<ActivateBlackMarketItemCmd>(item->Id, count)
                             ->BlockUi()
                             ->IfOk([count](const Ref<ActivateBlackMarketItemCmd>& cmd) { ShowContent(cmd, count); });
        if (item->ResetDaily) {
            // The item brings new daily quests of one kind. Don't let the player use another such item until the server
            // has answered.
            QuestsHelper::LockDailyUpdating(item->ResetDaily->DailyQuestKind);
            cmd->IfOver(&QuestsHelper::UnlockDailyUpdating);
        }
        cmd->Execute();
    };
    MiniBankHelper::ValidatePurchase(
        {.OnOkCallback = activate, .BuyingItem = Ref(&item), .Count = count, .IsBought = true});
}

static void ShowChests(GachaChestActivation type, const List<Ref<GachaChestItem>>& chests) {
    AppViewModel::Popups()->Open(New<GachaChestActivityState>(type, chests));
}

/// Opens chests with random content ("gacha chests") and shows what was in them. Resources that don't fit into the
/// player's stores are lost. So if some stores are full, asks for a confirmation first, and reports the loss
/// afterwards.
static void Open(const Ref<OpenGachaChestCmd>& cmd, GachaChestActivation type) {
    const auto freeStorageBefore = AppModel::ReadUser().Resources().GetRoom();
    cmd->BlockUi()->IfOk([type, freeStorageBefore](const Ref<OpenGachaChestCmd>& cmd) {
        const auto& output = cmd->Response()->Value;
        if (!output || !output->GachaChestActivationResult) return;
        const auto& chests = output->GachaChestActivationResult->OpenedChests;
        ShowChests(type, chests);
        auto total = New<UserPrize>();
        for (const auto& chest : chests) total = total->Merge(chest->Reward);
        ResourcesCapacityHelper::ReportLoss(freeStorageBefore, total);
    });
    const auto full = ResourcesCapacityHelper::GetFullStores(AppModel::ReadUser());
    if (full == "") return cmd->Execute();
    Ask(Choice(Localized("popups-gachaChestActivityPopup-fullStores", full)), [cmd] { cmd->Execute(); });
}

void ItemPurchase::OpenAllGachaChests() { Open(New<OpenGachaChestCmd>(), GachaChestActivation::ActivateAllChests); }

void ItemPurchase::RemoveExpiredGachaChests() {
    const auto chests = AppModel::ReadUser().ClanPurchase().GetExpiredGachaChests();
    if (!chests.IsNullOrEmpty()) ShowChests(GachaChestActivation::ActivateAllExpiredChests, chests);
    New<RemoveExpiredGachaChestCmd>()->BlockUi()->Execute();
}

/// Opens a chest from the event "Blue Light" and shows what was in it. In this event, players earn chests when they pay
/// real money in the shop.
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

/// Uses the items. If the player has to choose something first, such as a march or a new position for the base, opens
/// the screen for this instead.
static void Start(const Ref<const BlackMarketItem>& item, int32_t count, std::optional<DateTime> expires) {
    if (item->CancelUnitData)
        return AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    if (item->SectorTeleportData)
        return item->SectorTeleportData->Random ? AppViewModel::Popups()->Open(New<TeleportActionState>())
                                                : AppViewModel::Popups()->Open(PopupType::TeleportInfoPopup);
    if (item->AllianceCityTeleportData) return AllianceCityHelper::UseCityTeleport(&AllianceCityPlacesContext::Choose);
    if (item->GachaChestData)
        return Open(New<OpenGachaChestCmd>(item->Id, expires), GachaChestActivation::ActivateSingleChest);
    if (item->BluelightBonusData) return OpenBlueLightChest(item->Id);
    if (item->EffectData && item->EffectData->TypeId == EffectTypeId::CooperativeAttackOffenceBonus)
        return CooperativeAttacksHelper::ActivateContinuousItem(item);
    if (!item->VipActivatorData) return Activate(*item, count);
    // The server accepts only one VIP item at a time, so send a separate command for each item.
    for (int32_t i = 0; i < count; ++i) Activate(*item, /*count=*/1);
}

void ItemPurchase::Use(const Ref<const BlackMarketItem>& item, int32_t count, std::optional<DateTime> expires) {
    ItemChecks::BeforeUse(item, count, [=] { Start(item, count, expires); });
}

/// Shows a message if the purchased item was used automatically. Otherwise the player would look for it among the
/// unused items.
static void TellOfUse(const BlackMarketItem& item) {
    const bool isConstructionItems = item.ResourcesData && item.ResourcesData->Resources->ConstructionItems > 0;
    const bool isUsedAutomatically = item.PackData || item.LevelUpPointsData || item.ActivateImmediately == true;
    if (isConstructionItems)
        ShowMessage("forms-blackMarket-constructionItems-afterBuyingMessage");
    else if (isUsedAutomatically)
        ShowMessage("forms-formBlackMarket_itemWillBeAppliedRightAfterBuying");
}

/// `Keep`: the server only sells the items. `Use`: the server also uses them immediately.
enum class AfterPurchase { Keep, Use };

/// Buys items without calling `ItemChecks`. If `afterPurchase` is `Use`, the server also uses them. `onBought` is
/// called when the player has the items. The player must confirm a high price. If `question` is set, the player must
/// confirm any price, and the popup shows `question`.
static void Pay(const Ref<const BlackMarketItem>& item, AfterPurchase afterPurchase, Action<> onBought, int32_t count,
                std::optional<DateTime> deadline, const String& question = nullptr) {
    const auto price = AppModel::ReadUser().Shop().GetBlackMarketItemPrice(item->Id);
    const bool mustUse = afterPurchase == AfterPurchase::Use;
    const auto buy = [item, mustUse, onBought, count] {
        const auto cmd = New<BuyBlackMarketItemCmd>(item->Id, mustUse, count);
        if (onBought) cmd->ForUse();  // the items are used at once, so show no notification about the purchase
        cmd->BlockUi()
            ->IfOk([item, onBought] {
                TellOfUse(*item);
                onBought.SafeInvoke();
            })
            ->Execute();
    };
    const auto usualQuestion =
        Localized("popup-purchaseConformation-item", count, LocalizedText::TextOf(item->Name));
    MiniBankHelper::ValidatePurchase({.Price = price->Scale(count),
                                      .OnOkCallback = buy,
                                      .DescriptionText = question.IsNull() ? usualQuestion : question,
                                      .AlwaysAsks = !question.IsNull(),
                                      .BuyingItem = mustUse ? item : nullptr,  // warns if its resources don't fit
                                      .Count = count,
                                      .Deadline = deadline});
}

void ItemPurchase::Buy(const Ref<const BlackMarketItem>& item, Action<> onBought, int32_t count,
                       std::optional<DateTime> deadline, const String& question) {
    if (!ItemChecks::CanBuy(*item)) return;
    // The server uses upgrade kits (`PackData`), chests with equipment and some other items as soon as they are bought.
    // So the client must not tell the server to use them.
    const bool isUsedByServer = item->PackData || item->IsInventoryChestItem() || item->ActivateImmediately == true;
    const bool mustUse = UseOf(*item) == ItemUse::WhenBought && !isUsedByServer;
    Pay(item, mustUse ? AfterPurchase::Use : AfterPurchase::Keep, std::move(onBought), count, deadline, question);
}

/// First checks whether the player can use the item, so that nobody pays for an item that is useless now. If `use` is
/// set, most items are bought without these checks.
void ItemPurchase::BuyAndUse(const Ref<const BlackMarketItem>& item, Action<> use, std::optional<DateTime> deadline) {
    constexpr int32_t One = 1;
    // If the player already owns an item that adds a slot for an outpost, use this item instead of selling another one.
    const bool addsSlot = item->EffectData && item->EffectData->TypeId == EffectTypeId::AdditionalExternalSlots;
    if (addsSlot && !use && AppModel::ReadUser().BlackMarket().HasItems(item->Id)) return Use(item);
    if (!ItemChecks::CanBuy(*item)) return;
    if (UseOf(*item) == ItemUse::WhenBought)
        return ItemChecks::BeforeUse(item, One, [=] { Buy(item, use, One, deadline); });
    if (use) return Buy(item, use, One, deadline);
    // For packs of resources, one command is enough: the server sells the pack and uses it.
    if (item->ResourcesData) return Pay(item, AfterPurchase::Use, nullptr, One, deadline);

    const Action<> start = [item] { Start(item, One, {}); };
    // If using the item needs a confirmation, show this question together with the price.
    if (const auto question = ItemChecks::FindQuestion(*item); question != "")
        return Pay(item, AfterPurchase::Keep, start, One, deadline, question);
    ItemChecks::BeforeUse(item, One, [=] { Buy(item, start, One, deadline); });
}

}
