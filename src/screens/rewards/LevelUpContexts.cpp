#include "screens/rewards/LevelUpContexts.h"

#include <algorithm>
#include <utility>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/ImprovementCommands.h"
#include "model/payments/BillingHelper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserPrize.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "platform/social/FacebookTrackingManager.h"
#include "screens/controls/PopupQueue.h"
#include "screens/features/OpenedFeatures.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "screens/login/GamesService.h"
#include "screens/profile/WisdomHelper.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(LevelUpContext, PopupContextBase,
    FIELD(Level), FIELD(Text), FIELD(Gifts), FIELD(OpenedFeatures), FIELD(MoreFeatures), FIELD(Sharing))
VANTREL_TYPE(LevelUpManagerContext, RefreshableContext)
VANTREL_TYPE(GeneralLevelUpManagerContext, RefreshableContext)
VANTREL_TYPE(PurchaseLevelUpPopupContext, PopupContextRefreshableBase,
    FIELD(Level), FIELD(TargetLevel), FIELD(Experience), FIELD(LevelProgress), FIELD(LimitProgress),
    FIELD(RequiredExperience), FIELD(ExperienceLimit), FIELD(LimitIsReached), FIELD(ResourceCount), METHOD(OnClick))

/// Returns the total experience that a player needs to reach this level.
static int64_t PointsBefore(int32_t level) {
    return level < 1 ? 0 : StaticData::Current()->UserLevelData->PointsForLevel[level - 1];
}

/// Returns the features and buildings that the levels after `oldLevel` up to `newLevel` have unlocked.
static List<OpenedFeature> GetUnlocked(const UserReadGuard& user, int32_t oldLevel, int32_t newLevel) {
    auto unlocked = List<OpenedFeature>::New();
    for (const auto& feature : OpenedFeature::GetAll()) {
        const bool isNew = feature.ByUserLevel > oldLevel && feature.ByUserLevel <= newLevel;
        if (!feature.ShowInLevelUp || !isNew) continue;
        // Some levels of the player unlock a new level of wisdom skills. Leave it out if the player already has a
        // wisdom skill of this level or of a higher one.
        if (feature.Kind == OpenedFeatureKindId::WisdomLevel &&
            !WisdomHelper::CanBeShownInLevelUp(user, feature.ByUserLevel))
            continue;
        // If several levels of a building are unlocked, show only the last one.
        unlocked = unlocked.Where(
            [&](const auto& other) { return other.Kind != feature.Kind || other.TypeId != feature.TypeId; });
        unlocked.Add(feature);
    }
    return unlocked;
}

/// Returns the rewards of all levels that the player has gained, including what the stores had no room for.
static Ref<UserPrize> GetReward(const LevelUpState& state) {
    return StaticData::Current()->UserLevelData->GetPrize(state.OldLevel + 1, state.NewLevel);
}

/// Shows the new level, its reward, and which features and buildings it unlocks. If the player has gained several
/// levels at once, this includes the rewards of all of them.
void LevelUpContext::Set() {
    const int32_t oldLevel = CurrentState()->OldLevel, newLevel = CurrentState()->NewLevel;
    Level.Set(newLevel);
    Sharing->SetLevel(newLevel);
    // The text is the experience that the player needed for this level.
    Text.Set(FormatHelper::Amount(PointsBefore(newLevel) - PointsBefore(newLevel - 1)));
    // Show only the resources for which the stores had room, because the player hasn't received the rest.
    const auto prize = CurrentState()->Room.Limit(*GetReward(*CurrentState()));
    const auto user = AppModel::ReadUser();
    Gifts->Set(TrophyDataFactory::Get(user, prize, {.ValueFormatRequired = true}));

    const auto unlocked = GetUnlocked(user, oldLevel, newLevel);
    constexpr int32_t MaxShown = 6;  // More lines would move the OK button off the screen.
    OpenedFeatures->Set(unlocked.Take(MaxShown));
    MoreFeatures.Set(std::max(unlocked.Count() - MaxShown, 0));
}

/// After the popup about the new level, informs the player about rewards that the stores had no room for. A player
/// without an alliance gets an introduction to alliances when they are unlocked.
void LevelUpContext::OnClosed() {
    if (!AppModel::IsActive()) return;  // no player is logged in any more
    CurrentState()->Callback.SafeInvoke();  // offers to sign in to the games service of the device
    const auto reward = GetReward(*CurrentState());
    // `Limit` returns what the player has received, which is as much as the stores had room for.
    ResourcesCapacityHelper::ReportLoss(CurrentState()->Room.Limit(*reward)->Resources, reward);
    const bool isInAlliance = AppModel::ReadUser().Alliance().UserInAlliance();
    // The first level of the consulate unlocks alliances.
    const auto unlocksAlliances = [](int32_t level) {
        return OpenedFeature::GetAll().Any([=](const auto& feature) {
            return feature.ByUserLevel == level && feature.TypeId == BuildingTypeId::BuildingIdConsulate &&
                   feature.ObjectLevel == 1;
        });
    };
    // `FollowUp` puts a popup before those that already wait. So add the highest level first, because its popup must
    // open last.
    auto& queue = PopupQueue::Instance();
    for (int32_t level = CurrentState()->NewLevel; level > CurrentState()->OldLevel; --level)
        if (!isInAlliance && unlocksAlliances(level))
            queue.FollowUp(PopupType::IntroductionClanPopup, PopupQueueLayerId::Popups);
        else if (OpenedFeature::GetForPopup(level))
            queue.FollowUp(New<OpenedFeatureState>(level), PopupQueueLayerId::Alerts);
}

/// Returns the key under which this device stores the last announced level. A player who starts again from the
/// beginning can keep the same id, so the key also contains the time of registration.
static String GetAnnouncedLevelKey(const UserReadGuard& user) {
    return Format("LastAnnouncedLevel-{0}-{1}", AppModel::Auth().GetPlayerKey(),
                  user.Stats().RegistrationTime().Ticks());
}

/// Returns the last level for which this device has shown the popup about new levels, or 0 if it hasn't shown any.
static int32_t GetAnnouncedLevel(const String& key) { return AppModel::Settings().Local.GetInt(key); }

static void SaveAnnouncedLevel(const String& key, int32_t level) {
    auto& settings = AppModel::Settings().Local;
    settings.SetInt(key, level);
    settings.Save();
}

static void ReportLevelToAnalytics(int32_t level) {
    FacebookTrackingManager::LogLevelAchieved(level, BillingHelper::UserSocialId());
    AppModel::Advertising().TryReportReachesLevel(level);
    AppModel::Advertising().FirebaseLevelUp(level);
}

/// Adds the popup for the levels after `announcedLevel` up to `level`. Replaces a popup for a lower level that is still
/// waiting. `room` says how much room the stores had for the reward. `key` is the setting that stores the last
/// announced level. This setting changes only when the popup opens.
static void EnqueueLevelPopup(const String& key, int32_t announcedLevel, int32_t level, RewardRoom room) {
    auto& queue = PopupQueue::Instance();
    queue.Withdraw(PopupType::LevelUpPopup, [&](const Object& state) {
        // The new popup also shows the rewards of the replaced popup. So it needs the room that the stores had before
        // these rewards.
        room = static_cast<const LevelUpState&>(state).Room;
        constexpr bool IsReplaced = true;
        return IsReplaced;
    });
    // If the server refuses the action that has raised the level, the popup doesn't open.
    const auto isStillReached = [level] { return AppModel::ReadUser().Experience().Level() >= level; };
    const auto saveIfOpened = [=](bool hasOpened) {
        if (hasOpened) SaveAnnouncedLevel(key, level);
    };
    const Action<> afterwards = &GamesService::OfferLogin;  // called when the popup closes
    queue.Enqueue(New<LevelUpState>(announcedLevel, level, room, afterwards), PopupQueueLayerId::ModalPopups,
                  isStillReached, saveIfOpened);
}

/// Each device stores the last level that it has announced to the player. If the player has reached a higher level,
/// adds one popup for all new levels. Some of them may have been reached on another device.
static void AnnounceLevel() {
    String key;
    int32_t level;
    std::optional<int32_t> levelBefore;  // null if the level hasn't changed in this session
    RewardRoom room;
    {  // release the player's state before the level is saved and reported
        const auto user = AppModel::EditUser();
        key = GetAnnouncedLevelKey(user);
        level = user.Experience().Level();
        levelBefore = std::exchange(user.Experience().OldLevel, std::nullopt);
        if (levelBefore) room = user.Experience().OldRoom;
    }
    int32_t announcedLevel = GetAnnouncedLevel(key);
    // `announcedLevel` is 0 on a new device. It can also be too high, for example if the server has undone an increase.
    // In both cases, start from the level before the current change.
    if (announcedLevel == 0 || announcedLevel > level) {
        announcedLevel = std::min(levelBefore.value_or(level), level);
        SaveAnnouncedLevel(key, announcedLevel);
    }
    if (levelBefore && *levelBefore < level) ReportLevelToAnalytics(level);
    if (announcedLevel < level) EnqueueLevelPopup(key, announcedLevel, level, room);
}

void LevelUpManagerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

void LevelUpManagerContext::Refresh(const UserReadGuard& user) {
    GamesService::LoginQuietly(user.Experience().Level());
    if (user.Experience().OldLevel || GetAnnouncedLevel(GetAnnouncedLevelKey(user)) != user.Experience().Level())
        AppViewModel::CallOnNextFrame(&AnnounceLevel, "LevelUp");
}

void GeneralLevelUpManagerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
}

/// Adds a popup for each general who has reached a new level.
void GeneralLevelUpManagerContext::Refresh(const UserReadGuard&) {
    const auto user = AppModel::EditUser();
    for (const auto& general : user.Generals().GeneralsCollection()) {
        if (general->OldLevel() >= general->Level) continue;
        general->SetOldLevel(general->Level);
        // If the server refuses the action that has raised the level, the popup doesn't open.
        const auto isStillReached = [id = general->Id, level = general->Level] {
            const auto now = AppModel::ReadUser().Generals().Get(id);
            return now && now->Level >= level;
        };
        auto& queue = PopupQueue::Instance();
        // If a popup for a lower level of the same general is still waiting, the new popup replaces it.
        queue.Withdraw(PopupType::GeneralsActivityPopup, [&](const Object& state) {
            return static_cast<const GeneralActivityState&>(state).GeneralId == general->Id;
        });
        // In spite of its name, `Feeding` announces that the general has reached a new level.
        queue.Enqueue(New<GeneralActivityState>(general->Id, GeneralInfoState::Feeding), PopupQueueLayerId::Popups,
                      isStillReached);
    }
}

void PurchaseLevelUpPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnChanged);
}

/// Shows how much experience is missing for the next level, what it costs, and the progress after the purchase. The
/// server limits how much experience one purchase can bring, so the player may need several purchases for the level.
void PurchaseLevelUpPopupContext::Refresh(const UserReadGuard& user) {
    if (!user.Shop().IsExperienceForSale()) return ClosePopup();
    const auto level = user.Experience().Level();
    const auto levelSize = PointsBefore(level + 1) - PointsBefore(level);
    const auto gained = user.Experience().Experience() - PointsBefore(level);
    const auto missing = levelSize - gained;
    const int64_t limit = Features()->BlackMarket->SaleableExperienceMaxCount;
    Level.Set(level);
    TargetLevel.Set(level + 1);
    Experience.SetFormat("{0}/{1}", FormatHelper::Amount(gained), FormatHelper::Amount(levelSize));
    LevelProgress.Set(static_cast<float>(gained) / static_cast<float>(levelSize));
    // `LimitProgress` shows how far the player gets with one purchase.
    LimitProgress.Set(static_cast<float>(std::min(limit, missing) + gained) / static_cast<float>(levelSize));
    RequiredExperience.Set(missing);
    ExperienceLimit.Set(static_cast<int32_t>(limit));
    LimitIsReached.Set(missing > limit);
    _price = user.Shop().GetExperiencePrice();
    ResourceCount.Set(static_cast<int64_t>(_price->GoldMoney));
}

void PurchaseLevelUpPopupContext::OnClick() {
    ClosePopup();
    const auto buy = New<BuyExperienceCmd>();
    // The popup about the new level waits until no screen is open.
    if (!LimitIsReached) buy->IfStarting([] { AppViewModel::Forms()->Leave(); });
    MiniBankHelper::ValidatePurchase({.Price = _price, .OnOkCallback = DoLater(buy), .IsAgreed = true});
}

}
