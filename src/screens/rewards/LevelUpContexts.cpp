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
#include "screens/rewards/TrophyDataFactory.h"
#include "services/accounts/AuthManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(LevelUpContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.LevelUpContext",
    FIELD(Level), FIELD(Text), FIELD(Gifts), FIELD(OpenedFeatures), FIELD(MoreFeatures), FIELD(Sharing))
VANTREL_TYPE(LevelUpManagerContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.LevelUpManagerContext")
VANTREL_TYPE(GeneralLevelUpManagerContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.GeneralLevelUpManagerContext")
VANTREL_TYPE(PurchaseLevelUpPopupContext, PopupContextRefreshableBase,
    "Assets.Mobile.ViewModel.Base.Popups.PurchaseLevelUpPopupContext",
    FIELD(Level), FIELD(TargetLevel), FIELD(Experience), FIELD(LevelProgress), FIELD(LimitProgress),
    FIELD(RequiredExperience), FIELD(ExperienceLimit), FIELD(LimitIsReached), FIELD(ResourceCount), METHOD(OnClick))

/// What the levels before that one take together.
static int64_t PointsBefore(int32_t level) {
    return level < 1 ? 0 : StaticData::Current()->UserLevelData->PointsForLevel[level - 1];
}

void LevelUpContext::Set() {
    const auto& [oldLevel, newLevel] = std::pair(CurrentState()->OldLevel, CurrentState()->NewLevel);
    Level.Set(newLevel);
    Sharing->SetLevel(newLevel);
    Text.Set(PointsBefore(newLevel) - PointsBefore(newLevel - 1));
    const auto prize =
        CurrentState()->Room.Limit(*StaticData::Current()->UserLevelData->GetPrize(oldLevel + 1, newLevel));
    const auto user = AppModel::ReadUserOrUseCurrent();
    Gifts->Set(TrophyDataFactory::Get(user, prize, {.ValueFormatRequired = true}));
    auto opened = List<OpenedFeature>::New();
    for (const auto& feature : OpenedFeature::GetAll()) {
        if (!feature.ShowInLevelUp || feature.ByUserLevel <= oldLevel || feature.ByUserLevel > newLevel) continue;
        if (feature.Kind == OpenedFeatureKindId::WisdomLevel &&
            !WisdomHelper::CanBeShownInLevelUp(user, feature.ByUserLevel))
            continue;
        // Of a building's levels, the last one.
        opened = opened.Where(
            [&](const auto& other) { return other.Kind != feature.Kind || other.TypeId != feature.TypeId; });
        opened.Add(feature);
    }
    constexpr int32_t Fitting = 12;
    OpenedFeatures->Set(opened.Take(Fitting));
    MoreFeatures.Set(std::max(opened.Count() - Fitting, 0));
}

void LevelUpContext::OnClosed() {
    if (!AppModel::IsActive()) return;
    CurrentState()->Callback.SafeInvoke();
    const int32_t level = CurrentState()->NewLevel;
    // He may have risen by several levels on one screen.
    const bool opensAlliances = OpenedFeature::GetAll().Any([&](const auto& feature) {
        return feature.ByUserLevel > CurrentState()->OldLevel && feature.ByUserLevel <= level &&
               feature.TypeId == BuildingTypeId::BuildingIdConsulate && feature.ObjectLevel == 1;
    });
    if (opensAlliances && !AppModel::ReadUserOrUseCurrent().Alliance().UserInAlliance())
        PopupQueue::Instance().FollowUp(PopupType::IntroductionClanPopup, PopupQueueLayerId::Popups);
    else if (OpenedFeature::GetForPopup(level))
        PopupQueue::Instance().FollowUp(PopupType::OpenedFeaturePopup, PopupQueueLayerId::Alerts,
                                        New<OpenedFeatureState>(level));
}

/// Of this player on this device; 0 for a new one. So he learns of those that he has reached while he was away. One who
/// has begun anew may have the same id.
static String LastAnnouncedLevel(DateTime registration) {
    return Format("LastAnnouncedLevel-{0}-{1}", AppModel::Auth().GetPlayerKey(), registration.Ticks());
}

static void AnnounceLevel() {
    auto& settings = AppModel::Settings().Local;
    String key;
    int32_t level;
    std::optional<int32_t> risenFrom;  // absent: he has reached it elsewhere, and been counted there
    RewardRoom room;
    {
        auto user = AppModel::EditUserOrUseCurrent();
        key = LastAnnouncedLevel(user.Stats().RegistrationTime());
        level = user.Experience().Level();
        risenFrom = std::exchange(user.Experience().OldLevel, std::nullopt);
        if (risenFrom) room = user.Experience().OldRoom;
    }
    const int32_t lastLevel = settings.GetInt(key);
    if (level != lastLevel) {
        settings.SetInt(key, level);
        settings.Save();
    }
    int32_t oldLevel = risenFrom.value_or(lastLevel > 0 ? lastLevel : level);
    if (oldLevel >= level) return;
    if (risenFrom) {
        FacebookTrackingManager::LogLevelAchieved(level, BillingHelper::UserSocialId());
        AppModel::Advertising().TryReportReachesLevel(level);
        AppModel::Advertising().FirebaseLevelUp(level);
    }
    // He is told of all that he has reached on one screen together.
    auto& queue = PopupQueue::Instance();
    queue.Withdraw(PopupType::LevelUpPopup, [&](const Object& state) {
        const auto& waiting = static_cast<const LevelUpState&>(state);
        oldLevel = std::min(oldLevel, waiting.OldLevel);
        room = waiting.Room;
        return true;
    });
    queue.Enqueue(PopupType::LevelUpPopup, PopupQueueLayerId::ModalPopups,
                  New<LevelUpState>(oldLevel, level, room, &GamesService::OfferLogin));
}

void LevelUpManagerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

void LevelUpManagerContext::Refresh(const UserReadGuard& user) {
    GamesService::LoginQuietly(user.Experience().Level());
    if (user.Experience().OldLevel ||
        AppModel::Settings().Local.GetInt(LastAnnouncedLevel(user.Stats().RegistrationTime())) !=
            user.Experience().Level())
        AppViewModel::CallOnNextFrame(&AnnounceLevel, "LevelUp");
}

void GeneralLevelUpManagerContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
}

void GeneralLevelUpManagerContext::Refresh(const UserReadGuard& user) {
    for (const auto& general : user.Generals().GeneralsCollection()) {
        if (general->OldLevel() >= general->Level) continue;
        auto& queue = PopupQueue::Instance();
        queue.Withdraw(PopupType::GeneralsActivityPopup, [&](const Object& state) {
            return static_cast<const GeneralActivityState&>(state).GeneralId == general->Id;
        });
        queue.Enqueue(PopupType::GeneralsActivityPopup, PopupQueueLayerId::Popups,
                      New<GeneralActivityState>(general->Id, GeneralInfoState::Feeding), [id = general->Id] {
                          return AppModel::ReadUserOrUseCurrent().Generals().Get(id) != nullptr;
                      });
        general->SetOldLevel(general->Level);
    }
}

void PurchaseLevelUpPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Experience().OnChanged);
}

void PurchaseLevelUpPopupContext::Refresh(const UserReadGuard& user) {
    if (!user.Shop().IsExperienceForSale()) return ClosePopup();
    const auto level = user.Experience().Level();
    const auto span = PointsBefore(level + 1) - PointsBefore(level);
    const auto gained = user.Experience().Experience() - PointsBefore(level);
    const auto required = span - gained;
    const int64_t limit = Features()->BlackMarket->SaleableExperienceMaxCount;
    Level.Set(level);
    TargetLevel.Set(level + 1);
    Experience.SetFormat("{0}/{1}", FormatHelper::Amount(gained), FormatHelper::Amount(span));
    LevelProgress.Set(static_cast<float>(gained) / static_cast<float>(span));
    LimitProgress.Set(static_cast<float>(std::min(limit, required) + gained) / static_cast<float>(span));
    RequiredExperience.Set(required);
    ExperienceLimit.Set(static_cast<int32_t>(limit));
    LimitIsReached.Set(required > limit);
    _price = user.Shop().GetExperiencePrice();
    ResourceCount.Set(static_cast<int64_t>(_price->GoldMoney));
}

void PurchaseLevelUpPopupContext::OnClick() {
    ClosePopup();
    MiniBankHelper::ValidatePurchase(
        {.Price = _price, .OnOkCallback = Agreed(New<BuyExperienceCmd>()), .IsAgreed = true});
}

}
