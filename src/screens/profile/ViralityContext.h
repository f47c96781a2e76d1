#pragma once

#include "screens/buildings/BuildingInfoContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/profile/FriendGiftsContexts.h"
#include "screens/profile/InvitationContexts.h"
#include "screens/profile/InvitedFriendsContexts.h"
#include "screens/profile/ViralitySharingContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// The screen of the logistics centre. If Facebook is available, the player can invite friends here and send them
/// gifts.
class ViralityContext : public FormContext<ViralityState> {
    VANTREL_OBJECT(ViralityContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<ViralityInfoTabContext> ViralityInfo{true};
    Child<ViralitySharingContext> Sharing{FormType::ViralityForm};
    Child<InvitedFriendsTabContext> InvitedFriends;
    Child<ViralityGiftsTabContext> Gifts;
    /// The tabs in the order of the enum `ViralityTab`.
    Child<TabsContextExtended> Tabs{
        std::initializer_list<Ref<Context>>{BuildingInfo, ViralityInfo, InvitedFriends, Gifts}};
    /// False if the player hasn't built the logistics centre yet.
    BoolProperty HasBuilding;
    /// True if the player can invite friends on Facebook.
    BoolProperty HasNetwork;
    /// True if the tab with friends is visible. It is hidden if Facebook isn't available and no friend has accepted an
    /// invitation.
    BoolProperty HasFriends;
    /// True if the tab with rewards for invitations is visible. It is hidden if the player can't invite anybody and has
    /// no reward to collect.
    BoolProperty HasRewards;
    /// The number of gifts that the player can accept.
    IntProperty GiftsCount;
    /// The number of rewards that the player can collect.
    IntProperty RewardsCount;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    static ViralityTab GetDefaultTab(const UserReadGuard& user);
    void CheckPermissions();
    void GoBack();
};

}
