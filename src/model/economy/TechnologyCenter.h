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
    List<Ref<SceneObject>> ResearchedTechnologies;

    void Update(UserEditGuard& user, const Ref<TechnologyCenter>& other);
    /// Finds the research that ends first, but not later than `time`. Returns its technology, and sets `time` to the
    /// time at which the research ends. Returns null, and keeps `time`, if there is none.
    Ref<SceneObject> GetNextResearchedTechnology(const UserEditGuard& user, DateTime& time) const;
};

}
