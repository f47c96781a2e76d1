#include "model/heroes/UserGemData.h"

#include "base/Register.h"
#include "model/heroes/GemWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(UserGemData, Object,
    FIELD(NextObjectId, "n"),
    FIELD(Gems, "g"),
    FIELD(ActiveGems, "a"),
    FIELD(ActiveGemsCount, "s"),
    FIELD(ActivatedSlots, "l"))

/// Merges a newer version of the data from the server. Updates the objects of known gems instead of replacing them,
/// because other code may use them.
void UserGemData::Update(UserEditGuard& user, const Ref<UserGemData>& other) {
    UpdatableUtils::UpdateAll(user, Gems, other->Gems);
    UpdatableUtils::UpdateAll(user, ActiveGems, other->ActiveGems, &SceneObject::Id);
    NextObjectId = other->NextObjectId;
    ActiveGemsCount = other->ActiveGemsCount;
    ActivatedSlots = other->ActivatedSlots;
    user.Gem().OnChanged.Enqueue();
}

}
