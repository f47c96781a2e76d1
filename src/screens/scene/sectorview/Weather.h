#pragma once

#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class CanvasGroup;

/// Moves the children of its node with the wind, for example rain or the shadows of clouds. A child that leaves the
/// area on one side returns on the other side.
class WindControl : public Component {
    VANTREL_OBJECT(WindControl)
public:
    /// The distance that the children move in a second.
    Vector3 Wind{8, 0, 2};
    /// The size of the area, from its centre to each side.
    Vector3 Field{60, 0, 60};
    /// The highest opacity of the children, from 0 to 1. `Show` uses it to let the shadows of clouds appear and
    /// disappear.
    float Shade = 0.3f;

    /// Sets the opacity of the children. If `part` is 0, they are invisible. If it is 1, their opacity is `Shade`.
    void Show(float part);

protected:
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();
};

/// Starts and stops the rain at random times.
class WeatherControl : public Component {
    VANTREL_OBJECT(WeatherControl)
public:
    /// The strength of the rain, from 0 to 1.
    float Rain = 0;
    // The shortest and the longest time in seconds. The names are misleading: `RainTimeRange` is the time without rain,
    // and `RainOffTimeRange` is the time with rain.
    Vector2 RainTimeRange{8, 20};
    Vector2 RainOffTimeRange{2, 10};
    /// How much `Rain` changes per second while the rain gets stronger or weaker. Each time, the speed is a random
    /// number between these two values.
    Vector2 RainEnableSpeedRange{0.2f, 0.9f};
    /// The picture of the rain. Its opacity is the strength of the rain.
    Link<CanvasGroup> RainPlane;
    /// The clouds that appear with the rain.
    Link<WindControl> Clouds;

    /// Returns the current strength of the rain in the base, from 0 to 1.
    static float Strength() noexcept { return _strength; }
    /// Returns true while the rain is strong enough for the player to see and hear it.
    static bool Rains() noexcept { return _strength > LeastRain; }

protected:
    void WhenStarted() override;
    void EachFrame() override;
    void WhenDisabled() override;

private:
    static constexpr float LeastRain = 0.3f;

    void Show();

    float _secondsUntilChange = 0;
    float _changePerSecond = 0;  // 0 while the strength of the rain stays the same
    static inline float _strength = 0;
};

}
