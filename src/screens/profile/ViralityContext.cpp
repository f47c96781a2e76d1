#include "screens/profile/ViralityContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/ClientSettings.h"
#include "model/settings/FeatureSettings.h"
#include "screens/login/FacebookHelper.h"
#include "services/text/LocalizedText.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

VANTREL_TYPE(ViralityContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(ViralityInfo), FIELD(Sharing), FIELD(InvitedFriends), FIELD(Gifts), FIELD(Tabs),
    FIELD(HasBuilding), FIELD(HasNetwork), FIELD(HasFriends), FIELD(HasRewards), FIELD(GiftsCount), FIELD(RewardsCount))

static bool HasGifts(const UserReadGuard& user) {
    const auto& gifts = user.Stats().FreeGifts();
    return gifts && !gifts->Gifts.IsNullOrEmpty() && FacebookHelper::IsConnected();
}

/// Returns how many rewards for invited friends the player can collect now.
static int32_t CountRewards(const UserReadGuard& user) {
    const auto& achieved = user.Stats().Achievements();
    return achieved ? achieved.Count([](const Ref<Achievement>& each) {
        return each->IsPrizeAvailable && (each->TypeId == AchievementTypeId::FriendsRegistered ||
                                          each->TypeId == AchievementTypeId::FriendsReached15);
    })
                    : 0;
}

/// Returns the tab with gifts if the player can accept a gift, or can send one to a friend on Facebook. Each friend can
/// get one gift per day. Otherwise returns the tab with the rewards for invitations.
ViralityTab ViralityContext::GetDefaultTab(const UserReadGuard& user) {
    if (HasGifts(user)) return ViralityTab::Gifts;
    const auto friends = AppModel::Social().Facebook->IsLoggedIn() ? AppModel::Social().Facebook->Friends() : nullptr;
    const auto& gifts = user.Stats().FreeGifts();
    const auto canGetGift = [&](const Ref<const FacebookNote>& each) {
        const auto id = each->SocialId();
        return !String::IsNullOrEmpty(id) &&
               !(gifts && gifts->SentToSocialIdsToday && gifts->SentToSocialIdsToday.Contains(id));
    };
    return friends && friends.Any(canGetGift) ? ViralityTab::Gifts : ViralityTab::ViralityInfo;
}

/// Decides which tabs are visible, and opens one of them. This is the tab that the caller has requested in
/// `CurrentState`. Without a request, prefers a tab where the player can do something now, for example collect a
/// reward.
void ViralityContext::Initialize(const UserReadGuard& user) {
    const auto centre = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdLogisticsCenter, /*minLevel=*/0);
    if (centre) {
        TitleText.Set(LocalizedText::TextOf(centre->Type()->Name));
        BuildingInfo->Set(UserRef(user, centre));
    } else {
        TitleText.SetLocalizedValue("forms-settings-profile-invite");
    }
    HasBuilding.Set(centre != nullptr);
    HasNetwork.Set(FacebookHelper::CanUse() && Features()->FacebookInvitationsEnabled);
    HasFriends.Set(HasNetwork ||
                   (user.Invitation().HasData() && !user.Invitation().AcceptedInvitations().IsNullOrEmpty()));
    const bool canClaim = CountRewards(user) > 0;
    HasRewards.Set(HasFriends || canClaim || !String::IsNullOrEmpty(Features()->Share->Link()));
    Tabs->SetCallback(Gifts, {this, &ViralityContext::CheckPermissions});
    const auto getWantedTab = [&] {
        if (CurrentState) return CurrentState->TabToOpen;  // the caller has asked for this tab
        if (HasNetwork) return GetDefaultTab(user);
        return canClaim || !centre ? ViralityTab::ViralityInfo : ViralityTab::BuildingInfo;
    };
    const auto wantedTab = getWantedTab();
    // The tabs with friends and gifts are mainly for friends on Facebook. Without Facebook, open the tab with the
    // rewards instead, or the tab about the building if the rewards are hidden.
    const bool canOpenWantedTab = HasNetwork || wantedTab == ViralityTab::BuildingInfo;
    const auto otherTab = HasRewards ? ViralityTab::ViralityInfo : ViralityTab::BuildingInfo;
    const bool hasAnyTab = centre || HasRewards;
    if (hasAnyTab) Tabs->SetTab(canOpenWantedTab ? wantedTab : otherTab);
}

void ViralityContext::CheckPermissions() {
    Service<FacebookHelper>()->CheckFacebookPermissions({this, &ViralityContext::GoBack});
}

void ViralityContext::GoBack() {
    const bool wasFirst = Tabs->PreviousIndex == Tabs->Index();
    Tabs->SetTab(wasFirst ? static_cast<int32_t>(ViralityTab::ViralityInfo) : Tabs->PreviousIndex);
}

void ViralityContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Stats().OnFreeGiftsChanged);
    Subscriber.Enable(user.Stats().OnAchievementsChanged);
}

void ViralityContext::Refresh(const UserReadGuard& user) {
    GiftsCount.Set(HasGifts(user) ? user.Stats().FreeGifts()->Gifts.Count() : 0);
    RewardsCount.Set(CountRewards(user));
    if (RewardsCount > 0) HasRewards.Set(true);
}

}
