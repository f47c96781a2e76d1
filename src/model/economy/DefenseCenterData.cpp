/*
 * Registers the serialized keys of the defence centre's data and updates an existing instance from
 * another one.
 */
#include "model/economy/DefenseCenterData.h"

#include "base/Register.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

VANTREL_TYPE(DefenseCenterData, Object,
    FIELD(NextId, "li"),
    FIELD(Technologies, "tl"))

void DefenseCenterData::Update(UserEditGuard& user, const Ref<DefenseCenterData>& other) {
    NextId = other->NextId;
    // TypeId identifies an entry, because the list holds one technology for each type.
    UpdatableUtils::UpdateAll(user, Technologies, other->Technologies, &SceneObject::TypeId);
}

}
