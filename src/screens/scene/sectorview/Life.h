#pragma once

#include "engine/graphics/Renderer.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

/// \file
/// What goes on in the base although nobody has asked for it. It stands still with the player's "Animations", and moves
/// a few times in a second only, which is enough for something small and leaves the rest of the screen as it is drawn.

namespace vantrel {

class IWaitCondition;

/// Nobody sees what lies below a form.
bool IsBaseSeen();

/// Until the next of the moments at which all move that do so every so many seconds: only then the screen is drawn
/// anew.
Ref<IWaitCondition> NextStep(float seconds);

/// Goes along a route, then waits out of sight and begins again: a car in the streets.
class Traveller : public Component {
    VANTREL_OBJECT(Traveller)
    /// Its children are the corners.
    Link<SceneNode> Route;
    /// Units in a second.
    float Speed = 2;
    /// Seconds, from the least to the most.
    Vector2 Pause{1, 8};
    /// It stays in sight, and goes back the way it came.
    bool GoesBack = false;

protected:
    void WhenEnabled() override;

private:
    Routine Run();
    void Show(bool isShown) const;
};

/// Its children rise from where they are, grow and fade, one after the other.
class Smoke : public Component {
    VANTREL_OBJECT(Smoke)
    // Of each, in units of its node and in seconds.
    Vector2 Way{0.12f, 0.5f};
    float Size = 0.25f;  // at first
    float Growth = 2.2f;
    float Seconds = 3;

protected:
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();
};

}
