#pragma once

#include <optional>

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Moves along a route, always where that comes nearest to something else.
class RouteFollower : public Component {
    VANTREL_OBJECT(RouteFollower)
    Link<SceneNode> Target;
    /// Its children are the corners.
    Link<SceneNode> Route;
    /// What moves; its own node if absent.
    Link<SceneNode> Follower;

    /// Of a route with two corners at least.
    std::optional<Vector3> GetNearestPoint() const;

protected:
    void EachFrame() override;
};

/// Can be followed from another scene, or by who came earlier. Of two with one name, the first is.
class ExternalFollowerTarget : public Component {
    VANTREL_OBJECT(ExternalFollowerTarget)
    String Name;

protected:
    void WhenCreated() override;
};

/// Follows whoever has that name as its scene starts.
class ExternalRouteFollower : public RouteFollower {
    VANTREL_OBJECT(ExternalRouteFollower)
    String TargetName;

protected:
    void WhenStarted() override;
};

}
