#pragma once

#include "engine/graphics/Renderer.h"
#include "engine/input/PointerEvent.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Movement that only pleases. There is none of it while the player has switched animations off.
class Movement {
public:
    static bool IsOn();
};

/// Grows to its size each time it is shown, or comes to its place: AppearEffect: {Scale: 0.9}, {Offset: [0, -200]}.
class AppearEffect : public Component {
    VANTREL_OBJECT(AppearEffect)
    float Scale = 1;
    Vector2 Offset;
    float Duration = 0.12f;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    Routine Run();
    void Show(float progress);

    Vector2 _place;
};

/// Darkens what is in the world, with all below, while it is pressed.
class PressShade : public Implements<Component, ITakesPointerDown, ITakesPointerUp> {
    VANTREL_OBJECT(PressShade)
    /// What is left of the light.
    float Part = 0.75f;

    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override { Restore(); }

private:
    void WhenDisabled() override { Restore(); }
    void Restore();

    std::vector<std::pair<Link<SpriteRenderer>, Color>> _colors;  // as they were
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
