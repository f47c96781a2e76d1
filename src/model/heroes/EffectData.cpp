#include "model/heroes/EffectData.h"

#include "base/Register.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(EffectData, Object,
    FIELD(EffectItems, "s"),
    FIELD(NextObjectId, "n"))

void EffectData::Update(UserEditGuard& user, const Ref<EffectData>& other) {
    const auto changed = [](UserEditGuard& user, const auto&) { user.Effect().OnEffectsChanged.Enqueue(); };
    UpdatableUtils::UpdateAll(user, EffectItems, other->EffectItems, &Identical, changed, changed);
    NextObjectId = other->NextObjectId;
}

/// The server sends the player's effects again, and they have no id. So Update() calls this function to find the
/// client's object for each effect. If the effect has ended in only one of the two objects, returns false, and Update()
/// replaces the client's object by the new one.
bool EffectData::Identical(const Ref<EffectItem>& current, const Ref<EffectItem>& other) {
    const bool isSameEffect = current->TypeId == other->TypeId && current->OwnerUserId == other->OwnerUserId &&
                              current->TargetUserId == other->TargetUserId && current->Source == other->Source &&
                              current->SourceItemId == other->SourceItemId;
    if (!isSameEffect) return false;
    if (current->ActiveState && other->ActiveState) return current->ActiveState->Id == other->ActiveState->Id;
    const bool haveBothEnded = !current->ActiveState && !other->ActiveState;
    return haveBothEnded;
}

}
