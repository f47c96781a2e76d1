#pragma once

#include <optional>

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Keeps a node on a route, always at the point that is nearest to `Target`. For example, a patrol stays on its road,
/// but moves to the part at which the player is looking.
class RouteFollower : public Component {
    VANTREL_OBJECT(RouteFollower)
    Link<SceneNode> Target;
    /// The node whose children are the corners of the route.
    Link<SceneNode> Route;
    /// The node that moves. If it is null, the component's own node moves.
    Link<SceneNode> Follower;

    /// Returns the point of the route that is nearest to `Target`. Returns null if there is no target, or if the route
    /// has fewer than two corners.
    std::optional<Vector3> GetNearestPoint() const;

protected:
    void EachFrame() override;
};

/// Gives its node a name, so that an `ExternalRouteFollower` can follow the node even from another scene. If two nodes
/// have the same name, the first one is followed.
class ExternalFollowerTarget : public Component {
    VANTREL_OBJECT(ExternalFollowerTarget)
    String Name;

protected:
    void WhenCreated() override;
};

/// A `RouteFollower` whose target can be in another scene. The target is the `ExternalFollowerTarget` with the name
/// `TargetName`.
class ExternalRouteFollower : public RouteFollower {
    VANTREL_OBJECT(ExternalRouteFollower)
    String TargetName;

protected:
    void WhenStarted() override;
};

}
