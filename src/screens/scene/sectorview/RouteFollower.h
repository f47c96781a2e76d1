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

}
