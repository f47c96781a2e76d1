#pragma once

#include <vector>

#include "engine/nodes/Component.h"

namespace vantrel {

class Image;

/// Lets a reward fly from where the player took it to its place among what he has, as long as that is to be seen:
///
///     RewardFlight: {Picture: Picture, Flying: !template Rewards/Flying}
class RewardFlight : public Component {
    VANTREL_OBJECT(RewardFlight)
    /// Its own.
    Link<Image> Picture;
    /// What flies.
    Link<SceneNode> Flying;
    /// Of these the one with the same picture is its place.
    String Places = "Navigation/Resources/Main";
    int32_t Count = 4;
    // Seconds.
    float Duration = 0.5f;
    float Gap = 0.06f;

protected:
    void WhenStarted() override { StartRoutine(Run()); }
    void WhenDisabled() override { Land(); }  // else they would hang in the air

private:
    Routine Run();
    Link<SceneNode> FindPlace() const;
    void Land();

    std::vector<Link<SceneNode>> _pieces;
};

}
