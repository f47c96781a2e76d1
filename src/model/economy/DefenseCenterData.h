#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class SceneObject;
class UserEditGuard;

class DefenseCenterData : public Object {
    VANTREL_OBJECT(DefenseCenterData)
    int32_t LastId = 0;  // the next technology's
    List<Ref<SceneObject>> Technologies;  // one for each type bought

    void Update(UserEditGuard& user, const Ref<DefenseCenterData>& other);
};

}
