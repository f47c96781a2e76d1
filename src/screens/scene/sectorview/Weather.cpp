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

/// Weaker rain can't be seen or heard.
static constexpr float LeastRain = 0.3f;

static float Within(Vector2 range) {
    return range.x + (range.y - range.x) * static_cast<float>(System::Random().NextDouble());
}

void WeatherControl::WhenStarted() {
    _left = Within(RainTimeRange);
    Show();
}

/// Lets the rain begin and end at random times.
void WeatherControl::EachFrame() {
    if (!Movement::IsOn()) {
        Rain = _speed = 0;
        return Show();
    }
    if (_speed == 0) {
        if ((_left -= TimeCore::DeltaTime()) > 0) return Show();
        _speed = Within(RainEnableSpeedRange) * (Rain > 0 ? -1.0f : 1.0f);
    }
    Rain = std::clamp(Rain + _speed * TimeCore::DeltaTime(), 0.0f, 1.0f);
    if (Rain == 0 || Rain == 1) {
        _speed = 0;
        _left = Within(Rain == 0 ? RainTimeRange : RainOffTimeRange);
    }
    Show();
}

/// Shows the current strength of the rain, with its clouds and sound.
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

static float Around(float at, float half) { return at > half ? at - 2 * half : at < -half ? at + 2 * half : at; }

/// Moves the clouds with the wind. Those that leave the field enter it again on the other side.
Routine WindControl::Run() {
    constexpr float StepSeconds = 1 / 15.0f;
    for (float before = EngineFrame::Current().Time;;) {
        co_yield NextStep(StepSeconds);
        const float now = EngineFrame::Current().Time;
        const auto way = Wind * (now - std::exchange(before, now));
        for (const auto& each : Node()->Children()) {
            const auto at = each->Transform()->LocalPosition() + way;
            each->Transform()->SetLocalPosition({Around(at.x, Field.x), Around(at.y, Field.y), Around(at.z, Field.z)});
        }
    }
}

}
