#include "screens/troops/sending/PriorityResourcesContext.h"

#include "base/Register.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

VANTREL_TYPE(PriorityResourcesContext, RefreshableContext,
    FIELD(IsAvailable), FIELD(SelectedItemId), METHOD(SelectPriorityResource))

void PriorityResourcesContext::Set(bool isRobberyOfPlayer) {
    _isRobbery = isRobberyOfPlayer;
    MarkAsDirty();
}

std::optional<ResourceTypeId> PriorityResourcesContext::PrioritizedResourceTypeId() const {
    if (!IsAvailable || SelectedItemId < 0) return {};
    return static_cast<ResourceTypeId>(SelectedItemId.Value());
}

void PriorityResourcesContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
}

/// While the effect `PriotirisedRobberyResource` is active, lets the player choose which resource the troops take first
/// in a robbery. The choice from the last robbery is selected in advance.
void PriorityResourcesContext::Refresh(const UserReadGuard& user) {
    const bool wasAvailable = IsAvailable;
    IsAvailable.Set(_isRobbery &&
                    user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::PriotirisedRobberyResource));
    if (wasAvailable) return;  // keep what the player has selected
    constexpr int32_t NoPreference = -1;
    const auto lastResource = user.Units().PrioritizedResourceTypeId();
    SelectedItemId.Set(lastResource ? static_cast<int32_t>(*lastResource) : NoPreference);
}

}
