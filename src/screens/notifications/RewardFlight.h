#pragma once

#include <vector>

#include "engine/nodes/Component.h"
#include "view/binding/BooleanBinding.h"

namespace vantrel {

class Image;

/// An animation in which pieces of a reward fly from the tapped point to the player's total at the top of the screen.
/// The total changes when the first piece arrives. If the total isn't visible, there is no animation.
///
///     RewardFlight: {Picture: Picture, Flying: !template Rewards/Flying}
class RewardFlight : public Component {
    VANTREL_OBJECT(RewardFlight)
    /// The picture of the reward.
    Link<Image> Picture;
    /// The template of a flying piece.
    Link<SceneNode> Flying;
    /// The path of the scene node that contains the player's totals. Below this node, the pieces fly to the image with
    /// the same sprite as `Picture`.
    String TargetRoot = "Navigation/Resources/Main";
    int32_t Count = 4;
    /// The time that a piece flies, in seconds.
    float Duration = 0.5f;
    /// The delay before the next piece starts, in seconds.
    float Gap = 0.06f;
    /// If true, the pieces fly as soon as the node appears. If false, they wait until `Fly` is called.
    bool FliesAtOnce = true;

    void Fly();

protected:
    void WhenStarted() override;
    void WhenDisabled() override { Land(); }  // the routine stops then, and the pieces would stay in the air

private:
    Routine Run();
    Link<SceneNode> FindPlace() const;
    void Land();

    std::vector<Link<SceneNode>> _pieces;
    Link<SceneNode> _place;
};

/// Starts the `RewardFlight` of its node when the condition becomes true.
class RewardFlightBinding : public BooleanBinding {
    VANTREL_OBJECT(RewardFlightBinding)
protected:
    void ApplyNewValue(bool newValue) override;
};

}
