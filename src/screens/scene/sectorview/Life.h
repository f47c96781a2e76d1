#pragma once

#include <vector>

#include "engine/graphics/Renderer.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

/// \file
/// Decorative movements in the base and on the map, such as cars and smoke. The player's option "Animations" stops
/// them. They move only a few times per second, because each movement redraws the screen.

namespace vantrel {

class IWaitCondition;

/// Returns true if no other screen covers the base.
bool IsBaseSeen();

/// Decorative objects move only a few times per second, and all of them at the same moments. So the screen is redrawn
/// less often. Waits until the next of these moments. `seconds` is the time between two moments.
Ref<IWaitCondition> NextStep(float seconds);

/// Moves its node along a route, for example a car on a street. At the end it fades out, and after a while it starts
/// again.
class Traveller : public Component {
    VANTREL_OBJECT(Traveller)
    /// The node whose children are the corners of the route.
    Link<SceneNode> Route;
    /// The speed in units per second.
    float Speed = 2;
    /// The first journey starts at a random point between the first two corners of the route, so that not all objects
    /// start together. These are the limits of its position, from 0 to 1.
    Vector2 Start{0.15f, 0.85f};
    /// The shortest and the longest pause between two journeys, in seconds.
    Vector2 Pause{1, 8};
    /// If true, the node stays visible at the end and returns on the same route.
    bool GoesBack = false;
    /// The height by which walking people rise at every second step.
    float Hop = 0;

protected:
    void WhenEnabled() override;
    /// Returns the corners of the route for the next journey. If there are fewer than two corners, the node doesn't
    /// move. It waits for the time of a pause and then calls this function again.
    virtual std::vector<Vector3> FindRoute();

private:
    Routine Run();
    void Show(bool isShown) const;
    void FadeNearEnds(float travelled, float routeLength) const;
};

/// Lets the graphic of its node fade out and in again and again, so that the player notices a danger.
class Pulse : public Component {
    VANTREL_OBJECT(Pulse)
    /// The lowest opacity, from 0 to 1.
    float Low = 0.2f;
    /// The time from one maximum to the next.
    float Seconds = 1.2f;

protected:
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();
};

/// Smoke. The children of its node rise one after the other, grow and fade out.
class Smoke : public Component {
    VANTREL_OBJECT(Smoke)
    // Each child is a puff of smoke, which rises and fades within `Seconds`. In this time it moves by `Way`, and its
    // size grows from `Size` to `Size * Growth`.
    Vector2 Way{0.12f, 0.5f};
    float Size = 0.25f;  // at the start
    float Growth = 2.2f;
    float Seconds = 3;

protected:
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();
};

}
