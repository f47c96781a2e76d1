#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/UserClanPurchaseData.h"
#include "model/market/VipWrapper.h"
#include "model/messages/GiftNotifications.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/RewardStates.h"
#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

/// \file
/// Banners about items that players buy, use and receive.

namespace vantrel {

/// The key of the text "Used: {0}". The key mentions only items that reset daily quests, but the text is used for all
/// kinds of items.
static constexpr const char* UsedText = "ui-notification-resetDailyItemActivated";

static NotificationBanner ItemText(const UserReadGuard& user, const char* key,
                                   const Ref<const BlackMarketItem>& item, int32_t count = 1) {
    if (!item) return {};
    const auto name = LocalizedText::TextOf(item->Name);
    return {.Text = Localized(key, count > 1 ? Format("{0} × {1}", count, name) : name),
            .Picture = Format("Pictures/Rewards/{0}", TrophyDataFactory::GetIcon(user, *item)->Picture)};
}

/// Returns true if the item only increases what the player has, for example resources. "Used" would sound as if the
/// player had spent them.
static bool IsOnlyReceived(const BlackMarketItem& item) {
    switch (item.ItemTypeId()) {
        using enum BlackMarketItemTypeId;
    case ResourceItems:
    case VipPointItems:
    case ConstructionPointItems:
    case ExternalBuildingScrews:
    case TroopsLevelUpPointsItems:
    case DustItems: return true;
    default: return false;
    }
}

template <class T>
static NotificationBanner ItemActivated(const UserReadGuard& user, const T& notification) {
    const auto& item = notification.Item;
    const bool isOnlyReceived = item && IsOnlyReceived(*item);
    return ItemText(user, isOnlyReceived ? "ui-notification-promoGiftRewardReceived" : UsedText, item,
                    notification.Count);
}

static NotificationBanner VipActivatorActivated(const UserReadGuard& user,
                                                const VipActivatorActivatedNotification& notification) {
    return ItemText(user, "ui-notification-vipActivatorApplied", notification.Item);
}

static NotificationBanner GemChestActivated(const UserReadGuard&, const GemChestActivatedNotification&) {
    return {.Text = Localized(UsedText, Localized("forms-blackMarket-items-vipTab-gemChest")),
            .Picture = "Pictures/Rewards/Chest"};
}

/// Tells the player that a resource pack has added resources. For a pack with gold, the text says how much gold was in
/// it.
static NotificationBanner ResourceItemActivated(const UserReadGuard& user,
                                                const ResourceItemActivatedNotification& notification) {
    const auto& item = notification.Item;
    if (!item || !item->ResourcesData) return {};
    const auto gold = item->ResourcesData->Resources->GoldMoney;
    if (gold <= 0) return ItemActivated(user, notification);
    return {.Text = Localized("ui-notification-crystallsCount", gold * notification.Count),
            .Picture = "Pictures/Rewards/GoldMoney"};
}

/// Tells the player that an item has started an effect. Most texts contain only the item's name. Some items have a text
/// that says more.
static NotificationBanner EffectItemActivated(const UserReadGuard& user,
                                              const EffectItemActivatedNotification& notification) {
    const auto& item = notification.Item;
    if (!item || !item->EffectData) return {};
    switch (BlackMarketItemId{item->Id}) {
        using enum BlackMarketItemId;
    case EffectAdditionalExternalSlots1C30D:
        return {.Text = Localized("ui-notification-AdditionalExternalSlotActivated"),
                .Picture = "Pictures/Places/Outside"};
    case GeneralXPBoost100PScroll1H:
    case GeneralXPBoost100PScroll4H: {
        const auto duration = FormatHelper::GetDateTimeString(TimeSpan::FromSeconds(item->EffectData->TimeSeconds),
                                                              DateFormatModes::Full,
                                                              {.LongNames = true, .IgnoreWeeks = true});
        return {.Text = Localized("ui-notification-expBoost", item->EffectData->Power.value_or(0), duration),
                .Picture = "Pictures/Rewards/Experience"};
    }
    default: return ItemText(user, UsedText, item);
    }
}

/// Shows the rewards of a mission chest in a popup, because there are too many of them for a banner.
class MissionChestKind final : public NotificationKind {
public:
    MissionChestKind() : NotificationKind(typeid(StaticBonusActivatedNotification)) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard&, const Ref<BaseNotification>&,
                                             const NotificationStatesHistory&,
                                             const NotificationScreen&) const override {
        return NotificationDisplayState::Now;
    }
    bool OpenView(const UserReadGuard&, const Ref<BaseNotification>& notification, Action<> onFinished) const override {
        const auto& opened = static_cast<const StaticBonusActivatedNotification&>(*notification);
        const auto& packs = StaticData::Current()->BlackMarketData->StaticBonusPacks;
        const auto pack = opened.Item ? packs.GetValueOrDefault(opened.Item->Id) : nullptr;
        if (!pack) return false;
        const auto chest = New<GachaChestItem>();
        chest->GachaChestId = BlackMarketItemId{opened.Item->Id};
        chest->Reward = opened.Room.Limit(*pack);
        chest->Reward->AllianceResources = nullptr;  // the alliance received them when it completed the mission's step
        PopupQueue::Instance().EnqueueOverForms(
            New<GachaChestActivityState>(GachaChestActivation::ActivateSingleChest, List{chest}),
            PopupQueueLayerId::Popups);
        onFinished();  // the popup queue shows several chests one after the other
        return true;
    }
};

/// After a purchase, tells the player where the item is: in the list "My items" or in the hero's storage. If the item
/// was used immediately, the text says this instead.
static NotificationBanner ItemBought(const UserReadGuard&, const BlackMarketItemBoughtNotification& notification) {
    const auto& item = notification.BlackMarketItem;
    // The server uses some items as soon as they are bought, for example packs. `item` is null if the player has bought
    // an improvement, such as more room for contacts. Improvements also take effect immediately.
    const bool isUsedAutomatically = !item || item->PackData || item->ActivateImmediately == true;
    const char* key = "ui-notification-BlackMarketItemWasBought";
    if (isUsedAutomatically)
        key = "ui-notification-BlackMarketItemIsInUse";
    else if (item->IsInventoryChestItem())
        key = "ui-notification-BlackMarketItemIsWithHero";
    return {.Text = Localized(key), .Picture = "Pictures/Places/Market"};
}

/// Tells the player that an effect or the VIP time has ended. Returns an empty banner for effects that didn't protect
/// the base or the troops, and if the player has renewed the effect while the banner was waiting.
static NotificationBanner EffectExpired(const UserReadGuard& user, const EffectExpiredNotification& notification) {
    const auto& item = notification.BlackMarketItem;
    if (item && item->VipActivatorData)
        return user.Vip().ActiveState() ? NotificationBanner() : ItemText(user, "ui-notification-expiredEffect", item);
    const auto type = item && item->EffectData ? item->EffectData->TypeId : EffectTypeId::None;
    if (user.Effect().IsActiveEffectForCurrentUser(type)) return {};
    switch (type) {
        using enum EffectTypeId;
    case UserAutoMoveTroopsBunker:
        return {.Text = Localized("ui-notification-expiredEffect-autoMoveTroopsBunker"),
                .Picture = "Pictures/Rewards/Bunker"};
    case UserFullProtection:
    case UserProtectionIntelligence:
    case UserFakeArmy:
    case BunkerTroopsCapacity: return ItemText(user, "ui-notification-expiredEffect", item);
    default: return {};
    }
}

/// Registers the notifications about items. Each entry contains a function that creates the banner, and a set of
/// screens. While one of these screens is open, the banner isn't shown. An entry without a set uses `Forms::Common`.
static void MakeKinds() {
    using Forms = ForbiddenForms;
    static const BannerKind banners[] = {
        {ItemActivated<BlackMarketItemActivatedNotification>, {Forms::Light}},
        {ItemActivated<ResetDailyItemActivatedNotification>, {Forms::Light}},
        {VipActivatorActivated, {Forms::Light}},
        GemChestActivated,
        {ResourceItemActivated, {Forms::BlackMarket}},
        EffectItemActivated,
        {EffectExpired, {.WaitsWhileBusy = true, .WaitsForForm = true}},
        {ItemBought, {Forms::BlackMarket}},
        BannerKind::Text<FreeGiftSentNotification>("forms-viralityForm-giftsSentMessage", "Pictures/Rewards/Gift"),
    };
    static const MissionChestKind missionChest;
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
