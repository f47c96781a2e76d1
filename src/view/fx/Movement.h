#pragma once

#include <functional>
#include <optional>

#include "base/List.h"
#include "engine/graphics/Renderer.h"
#include "engine/input/PointerEvent.h"
#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class Text;

/// Decides whether decorative animations are shown. The player can turn them off in the settings.
class Movement {
public:
    static bool IsOn();
    /// Returns true if an animation was running in this frame or the last one. Tests use this to wait until the screen
    /// no longer changes.
    static bool IsAnimating();
    /// Animations must call this in each frame while they run, so that `IsAnimating` returns true.
    static void ReportAnimation();
    /// Makes everything that the player sees now fade out. Call this before a screen or a popup closes, so that it
    /// doesn't disappear suddenly.
    static void FadeScreen();
};

/// Makes its node grow or move to its final position each time it is shown, for example with `AppearEffect: {Scale:
/// 0.9}` or `{Offset: [0, -200]}`.
class AppearEffect : public Component {
    VANTREL_OBJECT(AppearEffect)
    float Scale = 1;
    /// If this is larger than 1, the node grows to this size and then back to its normal size.
    float Peak = 1;
    /// The node turns by this angle while it appears, in degrees.
    float Turn = 0;
    Vector2 Offset;
    float Duration = 0.12f;
    /// The delay between neighbouring items of a list, in seconds.
    float Step = 0;

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    Routine Run();
    void Show(float progress);

    Vector2 _finalPosition;
};

/// Makes nodes jump when its own node is shown: they grow from the size `From` to the size `Peak` and back to their
/// normal size. An example is a building that has just been finished.
class JumpEffect : public Component {
    VANTREL_OBJECT(JumpEffect)
    List<Link<SceneNode>> Nodes = List<Link<SceneNode>>::New();
    float From = 1;
    float Peak = 1.25f;
    float Duration = 0.35f;

    static float SizeAt(float part, float from, float peak);

private:
    void WhenEnabled() override;
    void WhenDisabled() override { Show(1); }
    Routine Run();
    void Show(float size);
};

/// Makes an object of the base or the map and everything below it golden while it is pressed.
class PressShade : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp> {
    VANTREL_OBJECT(PressShade)
    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override { Restore(); }

private:
    void WhenDisabled() override { Restore(); }
    void Restore();

    std::vector<std::pair<Link<SpriteRenderer>, Color>> _colors;  // the original colours
};

/// Changes a shown number smoothly to a new value.
class Glide {
public:
    /// Calls `show` in each frame with the next number between `from` and `to`. The last call always gets `to`.
    void GoTo(Component& owner, float from, float to, float seconds, std::function<void(float)> show);
    /// Ends the movement and shows the last value. The owner must call this when it is deactivated. Its routines stop
    /// then, so the number would otherwise stay at a value in between.
    void Finish();

private:
    Routine _run;
    std::function<void()> _finish;
};

/// Lets a number in a text count up or down to its new value, for example the player's gold. `UUITextBinding` uses this
/// component if its node has one.
class CountEffect : public Component {
    VANTREL_OBJECT(CountEffect)
    float Duration = 0.3f;
    /// Smaller changes are shown immediately, for example the resources that arrive every second.
    int32_t LeastChange = 20;
    /// The text grows to this size while it counts up.
    float Peak = 1;
    /// The colour of the text while it counts up. If it is invisible, the text keeps its colour.
    Color Highlight{0, 0, 0, 0};

    void Show(const Link<Text>& text, const String& value);
    /// Shows the old number for some more seconds, for example until the coins that fly to it have arrived. Call this
    /// before the number changes, or immediately afterwards.
    void Delay(float seconds);

private:
    void WhenDisabled() override { _glide.Finish(); }
    void Run();
    void Emphasize(float part);

    Glide _glide;
    Link<Text> _text;
    std::optional<Color> _usualColor;  // set while the text has the colour `Highlight`
    String _from, _to;
    float _changedAt = -1;  // when the text changed from `_from` to `_to`
    float _startsAt = 0;    // earlier changes wait until then
};

}
