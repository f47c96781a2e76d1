#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;

/// The technologies that the player has researched or is researching.
class TechnologyCenter : public Object {
    VANTREL_OBJECT(TechnologyCenter)
    List<Ref<SceneObject>> ReasearchedTechnologies;

    void Update(UserEditGuard& user, const Ref<TechnologyCenter>& other);
    /// Returns the technology whose research ends first, and sets `time` to its end. Returns null if no research ends
    /// until `time`.
    Ref<SceneObject> GetNextResearchedTechnology(const UserEditGuard& user, DateTime& time) const;
};

}
