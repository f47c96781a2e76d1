#include "screens/scene/menus/UnitMenuContext.h"

#include "base/Register.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "screens/forms/TroopsStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

// A context enables and disables its children. `HIDDEN` excludes `Marker`, because `Marker` belongs to the map, which
// already enables and disables it.
VANTREL_TYPE(GlobalMapUnitMenuContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Popups.MapMenus.GlobalMapUnitMenuContext",
    HIDDEN(Marker), FIELD(CanShowTroops), METHOD(OnShowTroops), METHOD(OnShowTarget), METHOD(OnShowEnemy),
    METHOD(ClosePopup))

/// Shows a march. The player can open the list of its troops, unless only the public data of the march is known. If
/// another player's march comes to this player, the list is available only for reinforcements.
void GlobalMapUnitMenuContext::Set() {
    Marker->SetValue(CurrentState());
    const auto& unit = CurrentState()->KnownUnit();
    const bool hasTroops = unit && unit->TroopsPayload && !unit->TradingPayload;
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
    AppViewModel::Forms()->Open(FormType::TroopsInfo, New<TroopsInfoState>(settings, TroopsFilterCategories::Moving));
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
