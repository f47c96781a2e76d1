#include <algorithm>

#include "model/config/SceneObjectType.h"
#include "model/config/StaticBonusData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramDay.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/PromotionCommands.h"
#include "model/market/RemoveBlueLightBonusCmd.h"
#include "model/market/SessionChestCommands.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserDailyRewardData.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/messages/ResourcesLostNotification.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/forms/VipStates.h"
#include "screens/notifications/RewardBanner.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

/// \file
/// Banners about offers, subscriptions, daily rewards and other things that aren't items of the black market.

namespace vantrel {

/// Returns a banner with the name of a type and a number. If the type is unknown, the banner is empty. This happens if
/// the server's data is newer than the client's.
static NotificationBanner TypeText(const char* key, int32_t typeId, int64_t number) {
    const auto type = StaticData::GetObjectType(typeId);
    return {.Text = type ? Localized(key, LocalizedText::TextOf(type->Name), number) : String()};
}

static NotificationBanner TroopsBought(const UserReadGuard&, const BlackMarketTroopsBoughtNotification& notification) {
    auto banner = TypeText("ui-notification-BlackMarketUnitBought", notification.TypeId, notification.Count);
    banner.Picture = Format("Pictures/Troops/{0}", notification.TypeId);
    return banner;
}

static NotificationBanner DrawingBought(const UserReadGuard&,
                                        const BlackMarketDrawingBoughtNotification& notification) {
    auto banner = TypeText("ui-notification-BlackMarketDrawingBought", notification.TypeId, notification.Number + 1);
    banner.Picture = "Pictures/Rewards/Folder";
    return banner;
}

static NotificationBanner PointsAdded(const UserReadGuard&, const BluelightAddedNotification& notification) {
    if (notification.GoldMoney < 1)
        return {.Text = Localized("ui-notification-specialOfferWithBluelight", notification.Points)};
    return {
        .Text = Localized("ui-notification-crystallsCountWithBluelight", notification.GoldMoney, notification.Points),
        .Picture = "Pictures/Rewards/GoldMoney"};
}

/// There are several programmes of daily rewards. Returns the reward that the player's programme gives on this day, or
/// null if there is none. The first day is 1.
static Ref<const UserPrize> PrizeOf(const UserReadGuard& user, int32_t day) {
    const auto data = StaticData::Current();
    const auto program = user.DailyReward().GetDailyRewardProgramType();
    List<Ref<const LoyaltyProgramDay>> days;
    if (program == DailyRewardProgramType::OldLoyaltyProgram && data->LoyaltyProgramData)
        days = data->LoyaltyProgramData->LoyaltyProgramDays;
    else if (program == DailyRewardProgramType::Novice && data->DailyRewardData)
        days = data->DailyRewardData->NoviceProgramPrizeByDay;
    else if (program == DailyRewardProgramType::Novice2 && data->DailyRewardData)
        days = data->DailyRewardData->NoviceProgramPrizeByDay2;
    return days && day >= 1 && day <= days.Count() ? days[day - 1]->Prize : nullptr;
}

/// Tells the player about the daily reward. If the `LoyaltyProgram` is enabled, the player must claim each reward, so
/// the banner says that a reward is ready. Returns an empty banner if the player has already claimed it. In the other
/// programmes, the player has received the reward automatically, and the banner shows it.
static NotificationBanner DailyPrizeObtained(const UserReadGuard& user, const LoyaltyPrizeObtainedNotification&) {
    const auto& calendar = user.LoyaltyProgram();
    const bool mustClaim = calendar.Enabled();
    const int32_t day = mustClaim ? calendar.CurrentDay() : user.DailyReward().GetCurrentDay();
    if (mustClaim && !calendar.DayWithPrize(day)) return {};
    const auto openRewards = [] { AppViewModel::Forms()->Open(New<VipStatusState>(VipStatusTab::DailyLoyalty)); };
    if (mustClaim)
        return {.Text = Localized("ui-notification-dailyLoyaltyProgramRewardReady", day), .OnClick = openRewards};
    const auto prize = PrizeOf(user, day);
    return {.Text = Localized("ui-notification-dailyLoyaltyProgramRewardReceived", day),
            .OnClick = openRewards,
            .Rewards = prize ? TrophyDataFactory::Get(user, prize) : nullptr};
}

/// Shows what was in a free offer that the player has collected.
static NotificationBanner GiftReceived(const UserReadGuard& user,
                                       const PromoGiftRewardReceivedNotification& notification) {
    const auto& offer = notification.Offer.Get(user);
    if (!offer) return {};
    return RewardBanner::Get(
        user, notification,
        {.Text = Localized("ui-notification-promoGiftRewardReceived", OfferTexts::GetTitle(*offer))},
        Ref<const UserPrize>(offer->Prize ? offer->Prize->ToUserPrize() : nullptr));
}

/// Shows what the player has received today from a retention pack, which gives a reward each day. Leaves out what the
/// player can't use, such as another worker when there are already enough.
static NotificationBanner DayOfPackTaken(const UserReadGuard& user,
                                         const RetentionPackRewardReceivedNotification& notification) {
    const auto& offer = notification.Offer.Get(user);
    if (!offer) return {};
    // The player gets one reward each day, so the number of rewards is also the number of the day.
    const int32_t day = std::max(OfferPacksHelper::GetRetentionPackPrizeDay(*offer), 1);
    const auto isHidden = [&](TrophyTypes type, const auto&, int32_t count) {
        return OfferPacksHelper::IsWorkerHidden(user, type) ||
               OfferPacksHelper::IsExternalSlotActivatorHidden(user, type, count) ||
               OfferPacksHelper::IsSubscriptionBonus(type);
    };
    const int32_t dayIndex = day - 1;
    return RewardBanner::Get(
        user, notification, {.Text = Localized("ui-notification-retentionRewardReceived", day)},
        Ref<const UserPrize>(UserPromotionWrapper::GetRetentionPackCustomDayPrize(*offer, dayIndex)),
        {.Excludes = isHidden});
}

static NotificationBanner SessionChestReceived(const UserReadGuard& user,
                                               const SessionChestReceivedNotification& notification) {
    return RewardBanner::Get(user, notification, {.Text = Localized("ui-notification-rewardReceived")},
                             notification.Prize);
}

/// Lists the resources that the player has lost, for example "840 Credits, 200 Uranium".
static NotificationBanner ResourcesLost(const UserReadGuard&, const ResourcesLostNotification& notification) {
    const auto lost = ResourcesCapacityHelper::GetAmountTexts(*notification.Lost->Clone()->Floor());
    if (lost.IsNullOrEmpty()) return {};
    return {.Text = Localized("ui-notification-resourcesLost", String::Join(", ", lost)),
            .Picture = "Pictures/Stats/Load"};
}

static NotificationBanner BonusPackReceived(const UserReadGuard&, const StaticBonusItemReceivedNotification&) {
    return {.Text = Localized("ui-notification-staticBonusItemReceived"), .OnClick = [] {
                AppViewModel::Forms()->Open(FormType::MyItemsForm, New<BlackMarketState>(Categories::MissionChest));
            }};
}

/// Shows the gifts that the player gets from a subscription. They have a popup of their own instead of a banner.
class SubscriptionGiftKind final : public NotificationKind {
public:
    SubscriptionGiftKind() : NotificationKind(typeid(SubscriptionGiftReceivedNotification)) {}

    NotificationDisplayState GetDisplayState(const UserReadGuard&, const Ref<BaseNotification>&,
                                             const NotificationStatesHistory&,
                                             const NotificationScreen&) const override {
        return NotificationDisplayState::Now;
    }
    bool OpenView(const UserReadGuard&, const Ref<BaseNotification>& notification, Action<> onFinished) const override {
        const auto& prize = static_cast<const SubscriptionGiftReceivedNotification&>(*notification).Prize;
        PopupQueue::Instance().EnqueueOverForms(New<SubscriptionGiftState>(prize, onFinished),
                                                PopupQueueLayerId::ModalPopups);
        return true;
    }
};

/// Registers the notifications about purchases and rewards. Each entry contains a function that creates the banner, and
/// a set of screens. While one of these screens is open, the banner isn't shown. An entry without a set uses
/// `Forms::Common`.
static void MakeKinds() {
    using Forms = ForbiddenForms;
    static const BannerKind banners[] = {
        {TroopsBought, {Forms::BlackMarket}},
        {DrawingBought, {.Forbidden = Forms::BlackMarket, .WaitsWhileBusy = true, .WaitsForForm = true}},
        BannerKind::Text<BlackMarketSkinBoughtNotification>("ui-notification-BlackMarketSkinWasBought",
                                                            "Pictures/Rewards/Sector", {Forms::BlackMarket}),
        {PointsAdded, {.WaitsForForm = true}},
        {DailyPrizeObtained, {.Forbidden = {}, .WaitsWhileBusy = true}},
        {GiftReceived, {.WaitsWhileBusy = true, .WaitsForForm = true}},
        {DayOfPackTaken, {.WaitsWhileBusy = true, .WaitsForForm = true}},
        SessionChestReceived,
        BonusPackReceived,
        {ResourcesLost, {.Forbidden = {}, .WaitsWhileBusy = true}},
    };
    static const SubscriptionGiftKind subscriptionGift;
}
VANTREL_NOTIFICATION_KINDS(MakeKinds)

}
