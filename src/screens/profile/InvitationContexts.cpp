/*
 * Fills the texts, counts, rewards and buttons for inviting friends and for a cross promotion with
 * another game. The tab's refresh reads the invitation data and hands each of its two blocks a
 * goal, and the block looks up the matching achievements itself to find out which reward to show
 * and whether it can be collected. The promotion popup and its button keep no copy of the
 * promotion beyond their properties: both read the shared `AppModel::CrossPromotion()` and
 * subscribe to its `InfoReceived` event. Clicks start a command, open a link or open the popup.
 */
#include "screens/profile/InvitationContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticData.h"
#include "model/messages/InvitationWrapper.h"
#include "model/payments/CrossPromotionManager.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/quests/QuestCommands.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "net/HttpGetCmd.h"
#include "platform/virality/ViralityWrapper.h"
#include "screens/notifications/ClipboardManager.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ViralityInfoBlockContext, Context,
    FIELD(BlockTitle), FIELD(PromoText), FIELD(TargetText), FIELD(RewardButtonText), FIELD(FriendsQuantity),
    FIELD(CanGetReward), FIELD(Reward), METHOD(OnGetRewardClick))
VANTREL_TYPE(CrossPromoPopupContext, PopupContextRefreshableBase,
    FIELD(IsActive), FIELD(ImageUrl), FIELD(Text), FIELD(Rewards), METHOD(OnClick), METHOD(ClosePopup))
VANTREL_TYPE(CrossPromoButtonContext, RefreshableContext, FIELD(IsActive), METHOD(OnClick))
VANTREL_TYPE(ViralityInfoTabContext, RefreshableContext,
    FIELD(FirstInfoBlock), FIELD(SecondInfoBlock), FIELD(CrossPromo))

static constexpr int32_t InvitedPlayerTargetLevel = 15;

/// Shows how many invited friends have reached a goal, for example have joined the game, and the reward for this. Each
/// goal has an achievement. The more friends reach the goal, the higher is the level of the achievement, and each level
/// has a reward. Shows the first reward that the player can collect now. If there is none, shows the one of the next
/// level.
void ViralityInfoBlockContext::Set(const UserReadGuard& user, const State& state) {
    _typeId = state.TypeId;
    BlockTitle.Set(state.Title);
    PromoText.Set(state.PromoText);
    TargetText.Set(state.TargetText);
    FriendsQuantity.Set(state.Quantity);
    // The list of achievements can be null. An empty list then takes its place, so that the steps
    // below need no further checks and end up at level 1.
    const auto& all = user.Stats().Achievements();
    const auto achieved = all ? all.Where([&](const auto& each) { return each->TypeId == _typeId; })
                              : List<Ref<Achievement>>::New();
    const auto unclaimed = achieved.Where(&Achievement::IsPrizeAvailable);
    const auto firstUnclaimed = unclaimed.FirstOrDefault();
    int32_t lastClaimedLevel = 0;
    // An achieved level without an available prize counts as claimed. Taking the maximum makes the
    // result independent of the order of the list, and it stays 0 if nothing has been claimed.
    for (const auto& each : achieved)
        if (!each->IsPrizeAvailable) lastClaimedLevel = std::max(lastClaimedLevel, each->Level);
    // Without an unclaimed level, the old value stays in `_levelToClaim`. `OnGetRewardClick`
    // therefore checks `CanGetReward` before using it.
    if (firstUnclaimed) _levelToClaim = firstUnclaimed->Level;
    CanGetReward.Set(firstUnclaimed != nullptr);
    const auto claim = Localized("forms-questInfo-claimReward");
    // The number appears only from two waiting rewards on, so three give the claim text followed
    // by "(3)".
    RewardButtonText.Set(unclaimed.Count() > 1 ? Format("{0} ({1})", claim, unclaimed.Count()) : claim);
    const auto& data = StaticData::Current()->AchievementData;
    const auto type = data ? data->GetAchievementType(static_cast<int32_t>(_typeId)) : nullptr;
    // If levels 1 and 2 are claimed and 3 and 4 are waiting, this is 3, and the reward index is 2.
    // If nothing is waiting after level 2, it is 3 as well, as the next goal.
    const int32_t shownLevel = firstUnclaimed ? firstUnclaimed->Level : lastClaimedLevel + 1;
    const int32_t rewardIndex = shownLevel - 1;  // levels start at 1, but indexes start at 0
    // False once all levels are claimed: with two levels, the index after the last one is 2, which
    // isn't below the count. It is also false if the static data has no such achievement type.
    const bool hasReward = type && rewardIndex < type->LevelsCount();
    Reward->Set(TrophyDataFactory::Get(user, hasReward ? type : nullptr, rewardIndex));
}

void ViralityInfoBlockContext::OnGetRewardClick() {
    // Sends the level that the last `Set` stored, which is the one whose reward the block shows.
    if (CanGetReward) Do(New<ReadAchievementCmd>(_typeId, _levelToClaim)->BlockUi());
}

void ViralityInfoTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Stats().OnAchievementsChanged);
}

/// Shows the rewards for two goals: invited friends join the game, and they reach level 15. `_isForm` is true on the
/// screen for inviting friends, which has room for long titles. The settings show the same rewards with short titles.
void ViralityInfoTabContext::Refresh(const UserReadGuard& user) {
    const auto text = [](const char* key, const auto&... args) { return Localized(key, args...); };
    const auto& invitations = user.Invitation();
    // A missing list counts as 0 friends.
    const auto count = [](const auto& list) { return list ? list.Count() : 0; };
    // Checked before each list is read, so both blocks show 0 while there is no invitation data.
    const bool hasInvitations = invitations.HasData();
    FirstInfoBlock->Set(
        user,
        {AchievementTypeId::FriendsRegistered,
         text(_isForm ? "forms-viralityForm-joinFriendsToGame" : "controls-viralityControl-joinFriendsToGameTitle"),
         text("forms-viralityForm-friendsStarPlayYouGerReward"), text("forms-viralityForm-friendStartedPlay"),
         hasInvitations ? count(invitations.AcceptedInvitations()) : 0});
    SecondInfoBlock->Set(user,
                         {AchievementTypeId::FriendsReached15,
                          text(_isForm ? "forms-viralityForm-playTogether" : "controls-viralityControl-playTogether"),
                          text("forms-viralityForm-friendsReachedTargetLevelReward", InvitedPlayerTargetLevel),
                          text("forms-viralityForm-friendsReachedTargetLevel", InvitedPlayerTargetLevel),
                          hasInvitations ? count(invitations.ReachedLevelInvitations()) : 0});
}

void CrossPromoPopupContext::Initialize(const UserReadGuard&) {
    const auto& promotion = AppModel::CrossPromotion();
    // Requests the link once when the popup is set up, not on each refresh, and only for an active
    // promotion. The response isn't used here.
    if (promotion.IsActive()) New<HttpGetCmd>(promotion.OpenEventLink())->Execute();
}

void CrossPromoPopupContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(AppModel::CrossPromotion().InfoReceived);
}

void CrossPromoPopupContext::Refresh(const UserReadGuard& user) {
    const auto& promotion = AppModel::CrossPromotion();
    IsActive.Set(promotion.IsActive());
    ImageUrl.Set(promotion.ImageUrl());
    Text.Set(promotion.Text());
    Rewards->Set(TrophyDataFactory::Get(user, StaticData::Current()->CrossPromoPrize));
}

void CrossPromoPopupContext::OnClick() {
    const auto& promotion = AppModel::CrossPromotion();
    // Asks the promotion itself again instead of relying on the `IsActive` property, which holds
    // the state of the last refresh.
    if (promotion.IsActive()) AppViewModel::AppView()->OpenUrl(promotion.RedirectUrl());
}

void CrossPromoButtonContext::Subscribe(const UserReadGuard&) {
    Subscriber.Enable(AppModel::CrossPromotion().InfoReceived);
}
void CrossPromoButtonContext::Refresh(const UserReadGuard&) { IsActive.Set(AppModel::CrossPromotion().IsActive()); }
void CrossPromoButtonContext::OnClick() { AppViewModel::Popups()->Open(PopupType::CrossPromoPopup); }

}
