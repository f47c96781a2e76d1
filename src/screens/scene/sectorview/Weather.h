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
    /// The darkness of the children if they are shadows of clouds, from 0 to 1.
    float Shade = 0.3f;

    /// Sets the opacity of the shadows. `part` is 0 for invisible shadows and 1 for the full darkness `Shade`.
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
    // In spite of the names, `RainTimeRange` contains the seconds without rain, and `RainOffTimeRange` the seconds with
    // rain. The values are the shortest and the longest time.
    Vector2 RainTimeRange{8, 20};
    Vector2 RainOffTimeRange{2, 10};
    /// The change of the strength per second. The values are the smallest and the largest change.
    Vector2 RainEnableSpeedRange{0.2f, 0.9f};
    /// The picture of the rain. Its opacity is the strength of the rain.
    Link<CanvasGroup> RainPlane;
    /// The clouds that appear with the rain.
    Link<WindControl> Clouds;

    /// Returns true if rain is visible.
    static bool Rains() noexcept { return _rains; }

protected:
    void WhenStarted() override;
    void EachFrame() override;
    void WhenDisabled() override;

private:
    void Show();

    float _secondsUntilChange = 0;
    float _changePerSecond = 0;  // 0 while the strength of the rain stays the same
    static inline bool _rains = false;
};

}
