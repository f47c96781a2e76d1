#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SocialInvitation;

/// The list of invited friends, and the number of the player's construction blocks. The player needs these blocks
/// to build and upgrade the logistics centre.
class InvitationWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Returns true if the player's state contains data about invitations. The functions that return lists of
    /// invitations throw an exception without this data, so call HasData() first.
    bool HasData() const;
    const List<Ref<SocialInvitation>>& AcceptedInvitations() const;
    const List<Ref<SocialInvitation>>& ReachedLevelInvitations() const;
    const List<Ref<SocialInvitation>>& SentInvitations() const;

    /// Returns how many construction blocks the player has. They pay for the levels of the logistics centre.
    int32_t ConstructionBlocks() const;
    static int32_t GetMaxConstructionBlocks();
    /// Returns the number of blocks that the player has or has already spent on the logistics centre.
    int32_t GetAllConstructionBlocks() const;
    /// Returns how many more blocks the player needs to pay for all levels of the logistics centre.
    int32_t GetLeftConstructionBlocks() const;
    bool CanUseMoreConstructionBlocks() const;

    void SetConstructionBlocks(int32_t count);
};

}
