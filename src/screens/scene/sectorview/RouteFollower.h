#pragma once

#include <optional>

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// Keeps a node on a route, always at the point that is nearest to the target.
class RouteFollower : public Component {
    VANTREL_OBJECT(RouteFollower)
    Link<SceneNode> Target;
    /// The node whose children are the corners of the route.
    Link<SceneNode> Route;
    /// The node that moves. If it is null, the component's own node moves.
    Link<SceneNode> Follower;

    /// Returns the point of the route that is nearest to the target. The route must have at least two corners.
    std::optional<Vector3> GetNearestPoint() const;

protected:
    void EachFrame() override;
};

/// A node that objects in other scenes can follow. They find it by its name. If two nodes have the same name, the first
/// one is used.
class ExternalFollowerTarget : public Component {
    VANTREL_OBJECT(ExternalFollowerTarget)
    String Name;

protected:
    void WhenCreated() override;
};

/// When the scene starts, finds the `ExternalFollowerTarget` with the given name. Then follows this target.
class ExternalRouteFollower : public RouteFollower {
    VANTREL_OBJECT(ExternalRouteFollower)
    String TargetName;

protected:
    void WhenStarted() override;
};

}
