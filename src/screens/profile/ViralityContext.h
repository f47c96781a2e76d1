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

/// The logistics centre. Where the device has the social network, friends are invited here and sent gifts.
class ViralityContext : public FormContext<ViralityState> {
    VANTREL_OBJECT(ViralityContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<ViralityInfoTabContext> ViralityInfo{true};
    Child<ViralitySharingContext> Sharing{FormType::ViralityForm};
    Child<InvitedFriendsTabContext> InvitedFriends;
    Child<ViralityGiftsTabContext> Gifts;
    /// In the order of `ViralityTab`.
    Child<TabsContextExtended> Tabs{
        std::initializer_list<Ref<Context>>{BuildingInfo, ViralityInfo, InvitedFriends, Gifts}};
    /// The player may come here before he has built it.
    BoolProperty HasBuilding;
    BoolProperty HasNetwork;
    /// There, or who came by the player's link.
    BoolProperty HasFriends;
    /// There are any to earn, or to claim.
    BoolProperty HasRewards;
    /// That wait to be accepted.
    IntProperty GiftsCount;
    /// That can be claimed.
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
