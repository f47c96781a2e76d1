/*
 * Picks the next arrival among the units that threaten the player and fills the warning from it,
 * starting again from the current units at each refresh.
 */
#include "screens/scene/navigation/AttackWarningContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/AvatarHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(AttackWarningContext, RefreshableContext,
    FIELD(IsShown), FIELD(Time), FIELD(Attacker), FIELD(Portrait), METHOD(OnClick))

/// Also refreshes the warning each second, because it shows the remaining time.
void AttackWarningContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.EnableOnNormalized(user);
}

void AttackWarningContext::Refresh(const UserReadGuard& user) {
    // Filter before choosing, so that an earlier arrival that is no threat can't hide a later
    // attack.
    const auto attack = UnitHelper::FindNextArrival(
        user.Units().Get().Where([&](const auto& unit) { return UnitHelper::IsThreat(user, unit); }));
    IsShown.Set(attack != nullptr);
    // Without an attack, the other properties keep their last values, so they are only meaningful
    // while `IsShown` is true.
    if (!attack) return;
    Time.Set(FormatHelper::TimeLeft(*attack->LeftTime(), DateFormatModes::Short));
    // The note about the attacker can be missing. The warning then still appears with its time,
    // but name and portrait are cleared, so that those of an earlier attacker don't remain.
    const auto attacker = AppModel::UserNotes()[attack->OwnerUserId];
    Attacker.Set(attacker ? attacker->SectorName : String(""));
    Portrait.Set(attacker ? AvatarHelper::GetAvatarString(*attacker) : String(""));
}

void AttackWarningContext::OnClick() {
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
}

}
