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
    /// Returns the next technology whose research ends at `time` or earlier, and sets `time` to this end. Returns null
    /// if there is none.
    Ref<SceneObject> GetNextResearchedTechnology(const UserEditGuard& user, DateTime& time) const;
};

}
