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

/// The screen of the logistics centre. If the device supports the social network, the player can invite friends here
/// and send them gifts.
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
    BoolProperty HasNetwork;
    /// True if the social network is available, or if friends have accepted the player's invitations.
    BoolProperty HasFriends;
    /// True if the player can earn or collect rewards for inviting friends.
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
