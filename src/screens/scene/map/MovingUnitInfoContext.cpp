/*
 * Keeps one march marker at a time in `UnitData` and fills the panel from it. `Show` subscribes to
 * the marker's `Gone` notice and selects it, and `Hide` undoes both. The buttons close the panel
 * first, then pass the call on to the marker or open its menu.
 */
#include "screens/scene/map/MovingUnitInfoContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MovingUnitInfoContext, Context,
             HIDDEN(UnitData), FIELD(ShowUnitInfo), FIELD(User), FIELD(MovingTo), METHOD(Hide), METHOD(OnShowTarget),
             METHOD(OnShowEnemy), METHOD(OnShowMenu))

/// Shows the owner and the target of a march. Closes the information about the previous march first.
void MovingUnitInfoContext::Show(const Ref<GlobalMapUnitContext>& marker) {
    // Must run while `UnitData` still holds the old marker, or that one would stay selected and
    // subscribed.
    Hide();
    marker->Gone.Subscribe(_onGone);
    marker->SetSelected(true);
    UnitData->SetValue(marker);
    User->Set(marker->OwnerUserId());
    const MapPosStruct target = marker->ToMapPos;
    // The text is built once here, so a later change of `ToMapPos` doesn't reach it.
    MovingTo.SetFormat("{0} {1}", Localized("mainNavigation-globalMap-unitInfo-target"),
                       LocationsHelper::GetMapPosString(vantrel::ToString(target.X), vantrel::ToString(target.Y)));
    ShowUnitInfo.Set(true);
}

void MovingUnitInfoContext::Hide() {
    const auto marker = UnitData->Value();
    // Makes repeated calls harmless, including the one in `Show` when nothing is open.
    if (!marker) return;
    marker->Gone.Unsubscribe(_onGone);
    marker->SetSelected(false);
    ShowUnitInfo.Set(false);
    UnitData->SetValue(nullptr);
}

void MovingUnitInfoContext::OnShowTarget() {
    // Taken before `Hide`, which sets `UnitData` to null.
    const auto marker = UnitData->Value();
    Hide();
    if (marker) marker->OnShowTarget();
}

void MovingUnitInfoContext::OnShowEnemy() {
    const auto marker = UnitData->Value();
    Hide();
    if (marker) marker->OnShowEnemy();
}

void MovingUnitInfoContext::OnShowMenu() {
    const auto marker = UnitData->Value();
    Hide();
    if (marker) AppViewModel::Popups()->Open(PopupType::GlobalMapUnitMenuPopup, marker);
}

}
