#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;

class DefenseCenterData : public Object {
    VANTREL_OBJECT(DefenseCenterData)
    int32_t NextId = 0;  // the id for the next technology
    List<Ref<SceneObject>> Technologies;  // one entry for each type that the player has bought

    void Update(UserEditGuard& user, const Ref<DefenseCenterData>& other);
};

}
