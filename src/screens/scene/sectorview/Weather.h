#pragma once

#include "engine/math/Vector2.h"
#include "engine/nodes/Component.h"

namespace vantrel {

class CanvasGroup;

/// Drives what is below its node, as the rain and the shadows of clouds. Who leaves on one side comes back on the
/// other.
class WindControl : public Component {
    VANTREL_OBJECT(WindControl)
public:
    /// Units in a second.
    Vector3 Wind{8, 0, 2};
    /// To each side of the middle.
    Vector3 Field{60, 0, 60};
    /// How dark they are, from 0 to 1.
    float Shade = 0.3f;

    /// With a part of their shade.
    void Show(float part);

protected:
    void WhenEnabled() override { StartRoutine(Run()); }

private:
    Routine Run();
};

/// Lets it rain now and then.
class WeatherControl : public Component {
    VANTREL_OBJECT(WeatherControl)
public:
    /// From 0 to 1.
    float Rain = 0;
    // From the least to the most. In seconds: how long it stays dry, and how long it rains.
    Vector2 RainTimeRange{8, 20};
    Vector2 RainOffTimeRange{2, 10};
    /// How much it grows or fades in a second.
    Vector2 RainEnableSpeedRange{0.2f, 0.9f};
    /// What is seen of it, as much as it rains.
    Link<CanvasGroup> RainPlane;
    /// Clouds come with it.
    Link<WindControl> Clouds;

    /// It can be seen.
    static bool Rains() noexcept { return _rains; }

protected:
    void WhenStarted() override;
    void EachFrame() override;
    void WhenDisabled() override;

private:
    void Show();

    float _left = 0;   // until it changes
    float _speed = 0;  // while it does
    static inline bool _rains = false;
};

}
