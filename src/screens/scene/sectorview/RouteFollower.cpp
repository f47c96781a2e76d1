#include "screens/scene/sectorview/RouteFollower.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(RouteFollower, Component, "Assets.Mobile.View.MainScene.Sector.RouteFollower", FIELD(Target), FIELD(Route),
             FIELD(Follower))

static Vector3 NearestOn(Vector3 from, Vector3 to, Vector3 target) {
    const auto way = to - from;
    const float length = Vector3::Dot(way, way);
    return length == 0 ? from : from + way * std::clamp(Vector3::Dot(target - from, way) / length, 0.0f, 1.0f);
}

std::optional<Vector3> RouteFollower::GetNearestPoint() const {
    if (!Route || !Target) return {};
    const auto target = Target->Transform()->Position();
    const auto distance = [&](Vector3 point) { return Vector3::Dot(point - target, point - target); };
    std::optional<Vector3> nearest;
    const auto& corners = Route->Children();
    for (int32_t i = 1; i < corners.Count(); ++i) {
        const auto point =
            NearestOn(corners[i - 1]->Transform()->Position(), corners[i]->Transform()->Position(), target);
        if (!nearest || distance(point) < distance(*nearest)) nearest = point;
    }
    return nearest;
}

void RouteFollower::EachFrame() {
    if (const auto point = GetNearestPoint()) (Follower ? Follower : Node())->Transform()->SetPosition(*point);
}

}
