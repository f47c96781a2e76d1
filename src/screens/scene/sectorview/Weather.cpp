#include "screens/scene/sectorview/Weather.h"

#include <algorithm>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/graphics/Renderer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/scene/sectorview/Life.h"
#include "system/Random.h"
#include "system/System.h"
#include "view/fx/Movement.h"
#include "view/fx/Sounds.h"

namespace vantrel {

VANTREL_TYPE(WeatherControl, Component,
    FIELD(Rain), FIELD(RainTimeRange), FIELD(RainOffTimeRange), FIELD(RainEnableSpeedRange), FIELD(RainPlane),
    FIELD(Clouds))
VANTREL_TYPE(WindControl, Component, FIELD(Wind), FIELD(Field), FIELD(Shade))

static float GetRandomFrom(Vector2 range) {
    return range.x + (range.y - range.x) * static_cast<float>(System::Random().NextDouble());
}

void WeatherControl::WhenStarted() {
    _secondsUntilChange = GetRandomFrom(RainTimeRange);
    Show();
}

/// Starts and ends the rain at random times. The rain slowly gets stronger until `Rain` is 1. After some time, it
/// slowly gets weaker until `Rain` is 0. If the player has turned animations off, it never rains.
void WeatherControl::EachFrame() {
    if (!Movement::IsOn()) {
        Rain = _changePerSecond = 0;
        return Show();
    }
    if (_changePerSecond == 0) {
        _secondsUntilChange -= TimeCore::DeltaTime();
        if (_secondsUntilChange > 0) return Show();
        _changePerSecond = GetRandomFrom(RainEnableSpeedRange) * (Rain > 0 ? -1.0f : 1.0f);
    }
    Rain = std::clamp(Rain + _changePerSecond * TimeCore::DeltaTime(), 0.0f, 1.0f);
    const bool isChangeFinished = Rain == 0 || Rain == 1;
    if (isChangeFinished) {
        _changePerSecond = 0;
        // The names are swapped: `RainTimeRange` is the time without rain, and `RainOffTimeRange` the time with rain.
        _secondsUntilChange = GetRandomFrom(Rain == 0 ? RainTimeRange : RainOffTimeRange);
    }
    Show();
}

/// Updates the clouds, the picture and the sound of the rain. The clouds appear first. The picture and the sound follow
/// when the rain is strong enough.
void WeatherControl::Show() {
    const bool wasSeen = Rains();
    _strength = Rain;
    if (RainPlane) {
        RainPlane->Node()->SetActive(Rains() && IsBaseSeen());
        RainPlane->Alpha = Rain;
    }
    if (Clouds) {
        Clouds->Node()->SetActive(Rain > 0 && IsBaseSeen());
        Clouds->Show(Rain);
    }
    if (Rains() == wasSeen) return;
    if (const auto sound = RainSoundController::Instance()) sound->RainStateChange(Rains());
}

void WeatherControl::WhenDisabled() {
    const auto sound = Rains() ? RainSoundController::Instance() : nullptr;
    _strength = 0;
    if (sound) sound->RainStateChange(false);
}

void WindControl::Show(float part) {
    for (const auto& cloud : Node()->GetAllBelow<SpriteRenderer>()) cloud->Color.a = Shade * part;
}

/// A cloud that leaves the sky on one side comes back on the opposite side. Returns the new position of such a cloud.
/// If the cloud is still in the sky, returns `at`. The sky goes from `-half` to `half`.
static float WrapAround(float at, float half) {
    if (at > half) return at - 2 * half;
    return at < -half ? at + 2 * half : at;
}

/// Moves the clouds with the wind. Clouds that leave the sky on one side come back on the opposite side.
Routine WindControl::Run() {
    for (float before = EngineFrame::Current().Time;;) {
        co_yield NextStep(0.1f);
        const float now = EngineFrame::Current().Time;
        const auto way = Wind * (now - before);
        before = now;
        for (const auto& each : Node()->Children()) {
            const auto at = each->Transform()->LocalPosition() + way;
            each->Transform()->SetLocalPosition(
                {WrapAround(at.x, Field.x), WrapAround(at.y, Field.y), WrapAround(at.z, Field.z)});
        }
    }
}

}
