#include "screens/scene/menus/UnitMenuContext.h"

#include "base/Register.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

// `Marker` refers to the march's marker on the map, which the map enables and disables. A member that is registered
// with `FIELD` would also be enabled and disabled together with this menu. `HIDDEN` prevents this.
VANTREL_TYPE(GlobalMapUnitMenuContext, PopupContextBase,
    HIDDEN(Marker), FIELD(CanShowTroops), METHOD(OnShowTroops), METHOD(OnShowTarget), METHOD(OnShowEnemy),
    METHOD(ClosePopup))

/// Shows a march, and a button for the list of its troops. The button is hidden in these cases:
/// - The march belongs to other players. Then the client doesn't know its troops.
/// - Another player attacks this player. Then the troops are secret. Troops that come as reinforcements aren't.
/// - The march is a caravan with resources.
void GlobalMapUnitMenuContext::Set() {
    Marker->SetValue(CurrentState());
    const auto& unit = CurrentState()->KnownUnit();
    const bool hasTroops = unit && unit->TroopsPayload && !unit->TradingPayload;  // caravans have a `TradingPayload`
    const bool isForeignAndComing = CurrentState()->IsTargetYou && !CurrentState()->IsMine;
    CanShowTroops.Set(hasTroops &&
                      (!isForeignAndComing || unit->TroopsPayload->Order == TroopsOrderId::Reinforcement));
}

void GlobalMapUnitMenuContext::OnEnabled() { CurrentState()->Gone.Subscribe(_onGone); }
void GlobalMapUnitMenuContext::OnDisabled() { CurrentState()->Gone.Unsubscribe(_onGone); }

/// Opens the list of the troops in this march.
void GlobalMapUnitMenuContext::OnShowTroops() {
    const auto unit = CurrentState()->KnownUnit();
    ClosePopup();
    if (!unit || !unit->TroopsPayload) return;
    auto settings = TroopsFilterSettings::ComplexSetting(unit->OwnerUserId, unit->TargetUserId, unit->UnitId,
                                                         unit->TargetTypeId, unit->TroopsPayload->Order);
    settings.ExternalSlotId = unit->TargetExternalSlotId;
    AppViewModel::Forms()->Open(New<TroopsInfoState>(settings, TroopsFilterCategories::Moving));
}

void GlobalMapUnitMenuContext::OnShowTarget() {
    const auto marker = CurrentState();
    ClosePopup();
    marker->OnShowTarget();
}

void GlobalMapUnitMenuContext::OnShowEnemy() {
    const auto marker = CurrentState();
    ClosePopup();
    marker->OnShowEnemy();
}

}
