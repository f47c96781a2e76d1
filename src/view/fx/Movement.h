#pragma once

#include <functional>

#include "engine/graphics/Renderer.h"
#include "engine/input/PointerEvent.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Text;

/// Movement that only pleases. There is none of it while the player has switched animations off.
/// Buttons give way by themselves.
class Movement {
public:
    static bool IsOn();
    /// Whether something has just moved that will soon have come to its place.
    static bool IsUnderWay();
    /// Whatever moves tells it in each frame.
    static void Note();
};

/// Grows to its size each time it is shown, or comes to its place: AppearEffect: {Scale: 0.9}, {Offset: [0, -200]}.
class AppearEffect : public Component {
    VANTREL_OBJECT(AppearEffect)
    float Scale = 1;
    Vector2 Offset;
    float Duration = 0.12f;
    /// How much later than the one before it: children of a list come one after the other.
    float Step = 0;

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

/// Leads a number that a component shows to where it belongs, without a jump.
class Glide {
public:
    /// `show` is called until it is there, at least once.
    void GoTo(Component& owner, float from, float to, float seconds, std::function<void(float)> show);
    /// Its owner calls it when he is hidden: his routines end then, wherever they are.
    void Finish();

private:
    Routine _run;
    std::function<void()> _finish;
};

/// Lets the number in a text run to the next one, as that of the player's gold. `UUITextBinding` asks for it.
class CountEffect : public Component {
    VANTREL_OBJECT(CountEffect)
    float Duration = 0.3f;
    /// What comes in by itself, second by second, is less.
    int32_t LeastChange = 20;

    void Show(const Link<Text>& text, const String& value);

private:
    void WhenDisabled() override { _glide.Finish(); }

    Glide _glide;
};

}
