#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SocialInvitation;

/// The friends whom the player invited, and the construction blocks, which pay for the logistics centre.
class InvitationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Without it there are no lists of invitations to ask for.
    bool HasData() const;
    const List<Ref<SocialInvitation>>& AcceptedInvitations() const;
    const List<Ref<SocialInvitation>>& ReachedLevelInvitations() const;
    const List<Ref<SocialInvitation>>& SentInvitations() const;

    /// That the player holds.
    int32_t ConstructionBlocks() const;
    static int32_t GetMaxConstructionBlocks();
    /// With those that have gone into the logistics centre.
    int32_t GetAllConstructionBlocks() const;
    /// That the player can still use.
    int32_t GetLeftConstructionBlocks() const;
    /// True as long as the player can use more.
    bool IsMaxConstructionBlocks() const;
};

class InvitationWrapper : public InvitationWrapperReadOnly {
public:
    using InvitationWrapperReadOnly::InvitationWrapperReadOnly;

    void SetConstructionBlocks(int32_t count);
};

}
