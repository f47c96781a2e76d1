/*
 * Each frame, projects the target's position onto the sections of a route and moves a node to the
 * closest result. Targets from other scenes come from a shared map, which a follower reads only
 * once, at its start, so the target must be registered before.
 */
#include "screens/scene/sectorview/RouteFollower.h"

#include <algorithm>
#include <map>

#include "base/Register.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(RouteFollower, Component, FIELD(Target), FIELD(Route), FIELD(Follower))
VANTREL_TYPE(ExternalFollowerTarget, Component, FIELD(Name))
VANTREL_TYPE(ExternalRouteFollower, RouteFollower, FIELD(TargetName))

/// Returns the point between `from` and `to` that is nearest to the target.
static Vector3 NearestOn(Vector3 from, Vector3 to, Vector3 target) {
    const auto way = to - from;
    const float length = Vector3::Dot(way, way);
    // The quotient is the target's projection as a part of the way. From (0, 0) to (4, 0) with the
    // target (5, 3), 20 / 16 = 1.25 is clamped to 1, which gives `to`.
    return length == 0 ? from : from + way * std::clamp(Vector3::Dot(target - from, way) / length, 0.0f, 1.0f);
}

std::optional<Vector3> RouteFollower::GetNearestPoint() const {
    if (!Route || !Target) return {};
    const auto target = Target->Transform()->Position();
    // Squared distances suffice for a comparison.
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

static std::map<String, Link<SceneNode>>& Targets() {
    // Never destroyed, so it stays usable during program exit.
    static auto& targets = *new std::map<String, Link<SceneNode>>();
    return targets;
}

void ExternalFollowerTarget::WhenCreated() {
    auto& target = Targets()[Name];
    if (!target) target = Node();  // the link is null if the previous node with this name was destroyed
}

// An unknown name adds a null entry, and the follower then stays where it is.
void ExternalRouteFollower::WhenStarted() { Target = Targets()[TargetName]; }

}
