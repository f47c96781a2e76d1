#pragma once

#include <vector>

#include "engine/nodes/Component.h"

namespace vantrel {

class Image;

/// Animates a reward that flies to its place on the main screen after the player has collected it. Does nothing if this
/// place isn't visible.
///
///     RewardFlight: {Picture: Picture, Flying: !template Rewards/Flying}
class RewardFlight : public Component {
    VANTREL_OBJECT(RewardFlight)
    /// The picture of the reward.
    Link<Image> Picture;
    /// The template of the flying pieces.
    Link<SceneNode> Flying;
    /// The path of the node that contains the targets. The reward flies to the target with the same picture.
    String Places = "Navigation/Resources/Main";
    int32_t Count = 4;
    // In seconds.
    float Duration = 0.5f;
    float Gap = 0.06f;

protected:
    void WhenStarted() override { StartRoutine(Run()); }
    void WhenDisabled() override { Land(); }  // removes pieces that are still flying

private:
    Routine Run();
    Link<SceneNode> FindPlace() const;
    void Land();

    std::vector<Link<SceneNode>> _pieces;
};

}
