#include "screens/scene/actionpanel/ActionPanelArmy.h"

#include <cmath>

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/map/MapWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelArmyItemContext, RefreshableContext,
    FIELD(Name), FIELD(Count), FIELD(AlliedCount), FIELD(Attack), FIELD(Defence), METHOD(OnOpenButtonClick))
VANTREL_TYPE(ActionPanelArmyContext, RefreshableContext, FIELD(ArmyCount), FIELD(Items))

/// Selects the troops that this row shows: those in the base, in the bunker, in other places or on the march.
void ActionPanelArmyItemContext::Set(UnitState state) {
    // The names have the same order as the values of `UnitState`.
    static constexpr const char* Names[] = {"actionPanel-army-inSector", "actionPanel-army-inBunker",
                                            "actionPanel-army-outside", "actionPanel-army-inTransit"};
    _state = state;
    Name.SetLocalizedValue(Names[static_cast<int32_t>(state)]);
    MarkAsDirty();
}

void ActionPanelArmyItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
}

/// Returns the number and the power of the reinforcements that allies have in the player's base. The power doesn't
/// include bonuses, except those that strategic troops give to the others.
static TroopsPowerInfo GetAlliedPower(const UserReadGuard& user) {
    TroopsPowerInfo sum;
    for (const auto& unit : user.Units().Get().Where(UnitIs::InThisUserSector && UnitIs::Ally &&
                                                     UnitIs::Reinforcement && !UnitIs::InExternalSlot()))
        if (const auto& troops = unit->TroopsPayload->Troops)
            sum += TroopsPowerInfo::GetPureTroopsPowerInfo(user, troops->CountByType, /*isStrategyBonusIncluded=*/true);
    return sum;
}

/// Returns the number and the power of the troops in this row: those in the base, in the bunker, in other places or on
/// the march. The row for the base also counts the allies' reinforcements.
TroopsPowerInfo ActionPanelArmyItemContext::GetPower(const UserReadGuard& user) const {
    const auto units = user.Units().Get();
    TroopsPowerInfo sum;
    const auto addUnits = [&](const auto& condition) {
        for (const auto& unit : units.Where(condition)) sum += TroopsParametersHelper::GetOwnPower(user, *unit);
    };
    switch (_state) {
    case UnitState::InSector:
        // Missiles are stored separately, but count as troops here.
        for (const auto& troops : {user.Troops().Get(), user.Troops().GetMissiles()}) {
            if (troops)
                sum += TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, /*isStrategyBonusIncluded=*/true,
                                                           {});
        }
        sum += GetAlliedPower(user);
        // Also count the troops that wait in the base until a joint attack (`CooperativeAttack`) starts.
        addUnits(UnitIs::ThisUser && UnitIs::InThisUserSector && UnitIs::InCooperativeAttack());
        break;
    case UnitState::InBunker: addUnits(UnitIs::InBunker); break;
    case UnitState::OutsideBase:
        // `ExternalSlot` stands for an outpost. Troops in outposts count only if the server has turned outposts on.
        addUnits(UnitIs::ThisUser && UnitIs::InOtherUserSector && UnitIs::TroopsPayload && !UnitIs::InExternalSlot());
        if (Features()->ExternalSlots->BuildingsEnabled())
            addUnits(UnitIs::ThisUser && UnitIs::Reinforcement && UnitIs::InExternalSlot());
        break;
    case UnitState::InTransit:
        // A joint attack is one march that belongs to its leader. Also count this player's troops in joint attacks of
        // other leaders.
        addUnits((UnitIs::ThisUser || UnitIs::SupportedBy(user.Id())) && UnitIs::TroopsPayload && UnitIs::Moving);
    }
    return sum;
}

void ActionPanelArmyItemContext::Refresh(const UserReadGuard& user) {
    const auto power = GetPower(user);
    Attack.Set(std::llrint(power.Attack));
    Defence.Set(std::llrint(power.Defence));
    Count.Set(power.Count);
    AlliedCount.Set(_state == UnitState::InSector ? GetAlliedPower(user).Count : 0);
}

/// Opens the command centre on the tab that lists the troops of this row.
void ActionPanelArmyItemContext::OnOpenButtonClick() {
    const auto tabWithTheseTroops = [this] {
        switch (_state) {
        case UnitState::OutsideBase: return CommandCenterTab::UnitsAtFront;
        case UnitState::InTransit: return CommandCenterTab::MovingUnits;
        default: return CommandCenterTab::TroopsInSector;
        }
    };
    AppViewModel::Forms()->Open(New<CommandCenterState>(tabWithTheseTroops()));
}

ActionPanelArmyContext::ActionPanelArmyContext() {
    using State = ActionPanelArmyItemContext::UnitState;
    Items->Set(List<State>{State::InSector, State::InBunker, State::OutsideBase, State::InTransit});
    for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->Count.OnChange.Subscribe(_onCount);
    ShowCount();
}

/// Shows the total number of troops in all rows.
void ActionPanelArmyContext::ShowCount() {
    int64_t count = 0;
    for (int32_t i = 0; i < Items->Count(); ++i) count += (*Items)[i]->Count;
    ArmyCount.Set(count);
}

}
