#pragma once

#include <vector>

#include "engine/nodes/Component.h"
#include "view/binding/families/BooleanBinding.h"

namespace vantrel {

class Image;

/// Shows pieces of a reward that fly from the tapped point to the player's total at the top of the screen. Does nothing
/// while the total isn't visible. The total changes when the first piece arrives.
///
///     RewardFlight: {Picture: Picture, Flying: !template Rewards/Flying}
class RewardFlight : public Component {
    VANTREL_OBJECT(RewardFlight)
    /// shows the reward
    Link<Image> Picture;
    /// the template of a flying piece
    Link<SceneNode> Flying;
    /// The pieces fly to an image below this node in the scene tree: the one with the same sprite as `Picture`.
    String TargetRoot = "Navigation/Resources/Main";
    int32_t Count = 4;
    // in seconds
    float Duration = 0.5f;
    float Gap = 0.06f;
    /// If false, the pieces fly only after a call of `Fly`.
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
