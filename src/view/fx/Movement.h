#pragma once

#include "core/Vector3.h"
#include "engine/input/PointerEvent.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Movement that only pleases. There is none of it while the player has switched animations off.
class Movement {
public:
    static bool IsOn();
};

/// Comes to its place each time it is shown: from somewhere else, or from another size.
///
///     AppearEffect: {Offset: [0, -200, 0], Duration: 0.15}
class AppearEffect : public Component {
    VANTREL_OBJECT(AppearEffect)
    Vector3 Offset;
    float Scale = 1;
    float Duration = 0.12f;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    Routine Run();
    void Show(float progress);

    Vector3 _place;
    bool _isMoving = false;
};

/// Gives way under the finger.
class PressEffect : public Implements<Component, ITakesPointerDown, ITakesPointerUp> {
    VANTREL_OBJECT(PressEffect)
    float Scale = 0.95f;
    float Duration = 0.06f;

    void OnPointerDown(PointerEvent&) override { GoTo(Scale); }
    void OnPointerUp(PointerEvent&) override { GoTo(1); }

private:
    void WhenDisabled() override;
    void GoTo(float scale);
    Routine Run(float to);

    Routine _run;
};

}
