#pragma once

#include <optional>
#include <vector>

#include "base/List.h"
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

/// Moves its node in the gusts that pass over the base from left to right, for example a tree or a flag. Gusts are
/// stronger and faster in the rain.
class Sway : public Component {
    VANTREL_OBJECT(Sway)
    /// The angle by which the node leans in a strong gust without rain, in degrees.
    float Angle = 0;
    /// The pictures of one wave of a flag. The node shows one after the other.
    List<Link<Sprite>> Waves = List<Link<Sprite>>::New();

protected:
    void WhenCreated() override;
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();

    Vector3 _calmAngles;  // the angles of the node without wind
};

/// Lets the wind carry the children of its node away, for example smoke or waves. The children appear one after the
/// other, move, grow and fade out again and again.
class Drift : public Component {
    VANTREL_OBJECT(Drift)
    /// The distance by which a child moves within `Seconds`.
    Vector2 Way{0.12f, 0.5f};
    /// The size of a child when it appears. It then grows to `Size * Growth`.
    float Size = 0.25f;
    float Growth = 2.2f;
    /// The time from the appearance of a child until it is invisible again.
    float Seconds = 3;
    /// The highest opacity of a child, from 0 to 1.
    float Opacity = 0.95f;
    /// The time between two updates of the positions, in seconds. Slow or large things need fewer updates.
    float Step = 0.2f;
    /// The children appear at random points of an ellipse around the node. These are its extents to the right and
    /// upwards.
    Vector2 Field;

protected:
    void WhenEnabled() override { StartRoutine(Run()); }
    /// Returns the local position where the next child appears. If there is no such place, returns null. The child then
    /// stays invisible for `Seconds`.
    virtual std::optional<Vector3> FindStart();

private:
    Routine Run();
};

}
