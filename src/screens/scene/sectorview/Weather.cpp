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

VANTREL_TYPE(WeatherControl, Component, "Assets.Mobile.View.MainScene.Sector.WeatherControl",
    FIELD(Rain), FIELD(RainTimeRange), FIELD(RainOffTimeRange), FIELD(RainEnableSpeedRange), FIELD(RainPlane),
    FIELD(Clouds))
VANTREL_TYPE(WindControl, Component, "Assets.Mobile.View.MainScene.Sector.WindControl", FIELD(Wind), FIELD(Field),
             FIELD(Shade))

/// Rain that is weaker than this isn't shown and can't be heard.
static constexpr float LeastRain = 0.3f;

static float GetRandomFrom(Vector2 range) {
    return range.x + (range.y - range.x) * static_cast<float>(System::Random().NextDouble());
}

void WeatherControl::WhenStarted() {
    _secondsUntilChange = GetRandomFrom(RainTimeRange);
    Show();
}

/// Starts and ends the rain at random times. The strength changes gradually between 0 and 1. If the player has turned
/// animations off, it never rains.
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

/// Shows the current strength of the rain, with its clouds and sound. The clouds come before the rain is strong enough
/// to be seen.
void WeatherControl::Show() {
    const bool isSeen = Rain > LeastRain;
    if (RainPlane) {
        RainPlane->Node()->SetActive(isSeen && IsBaseSeen());
        RainPlane->Alpha = Rain;
    }
    if (Clouds) {
        Clouds->Node()->SetActive(Rain > 0 && IsBaseSeen());
        Clouds->Show(Rain);
    }
    const bool wasSeen = std::exchange(_rains, isSeen);
    if (isSeen == wasSeen) return;
    if (const auto sound = RainSoundController::Instance()) sound->RainStateChange(isSeen);
}

void WeatherControl::WhenDisabled() {
    const auto sound = std::exchange(_rains, false) ? RainSoundController::Instance() : nullptr;
    if (sound) sound->RainStateChange(false);
}

void WindControl::Show(float part) {
    for (const auto& cloud : Node()->GetAllBelow<SpriteRenderer>()) cloud->Color.a = Shade * part;
}

/// Returns the position after a cloud has left the field on one side and has entered it on the other side. `half` is
/// the distance from the centre of the field to its sides.
static float WrapAround(float at, float half) {
    if (at > half) return at - 2 * half;
    return at < -half ? at + 2 * half : at;
}

/// Moves the clouds with the wind. Clouds that leave the field enter it again on the other side.
Routine WindControl::Run() {
    constexpr float StepSeconds = 1 / 15.0f;
    for (float before = EngineFrame::Current().Time;;) {
        co_yield NextStep(StepSeconds);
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
