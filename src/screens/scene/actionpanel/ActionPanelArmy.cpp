#include "screens/scene/actionpanel/ActionPanelArmy.h"

#include <cmath>

#include "base/Register.h"
#include "model/map/MapWrapper.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/Troops.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/troops/TroopsParametersHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelArmyItemContext, RefreshableContext,
             "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelArmyItemContext", FIELD(Name),
             FIELD(Count), FIELD(AlliedCount), FIELD(Attack), FIELD(Defence), METHOD(OnOpenButtonClick))
VANTREL_TYPE(ActionPanelArmyContext, RefreshableContext,
             "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelArmyContext", FIELD(ArmyCount), FIELD(Items))

void ActionPanelArmyItemContext::Set(UnitState state) {
    static constexpr const char* Names[] = {"actionPanel-army-inSector", "actionPanel-army-inBunker",
                                            "actionPanel-army-outside", "actionPanel-army-inTransit"};
    _state = state;
    Name.SetLocalizedValue(Names[static_cast<int32_t>(state)]);
    MarkAsDirty();
}

void ActionPanelArmyItemContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Map().OnMapPosChanged);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
}

/// Returns the power of the reinforcements that allies have in the player's base.
static TroopsPowerInfo GetAlliedPower(const UserReadGuard& user) {
    TroopsPowerInfo sum;
    for (const auto& unit : user.Units().Get().Where(UnitIs::InThisUserSector && UnitIs::Ally &&
                                                     UnitIs::Reinforcement && !UnitIs::InExternalSlot()))
        if (const auto& troops = unit->TroopsPayload->Troops)
            sum += TroopsPowerInfo::GetPureTroopsPowerInfo(user, troops->CountByType, true);
    return sum;
}

/// Returns the power of the troops in this row: in the base, in the bunker, abroad or on the march.
TroopsPowerInfo ActionPanelArmyItemContext::GetPower(const UserReadGuard& user) const {
    const auto units = user.Units().Get();
    TroopsPowerInfo sum;
    const auto addOwn = [&](const auto& which) {
        for (const auto& unit : units.Where(which)) sum += TroopsParametersHelper::GetOwnPower(user, *unit);
    };
    switch (_state) {
    case UnitState::InSector:
        for (const auto& troops : {user.Troops().Get(), user.Troops().GetMissiles()})
            if (troops) sum += TroopsPowerInfo::GetTroopsPowerInfo(user, troops->CountByType, true, {});
        sum += GetAlliedPower(user);
        addOwn(UnitIs::ThisUser && UnitIs::InThisUserSector && UnitIs::InCooperativeAttack());
        break;
    case UnitState::InBunker: addOwn(UnitIs::InBunker); break;
    case UnitState::OutsideBase:
        addOwn(UnitIs::ThisUser && UnitIs::InOtherUserSector && UnitIs::TroopsPayload && !UnitIs::InExternalSlot());
        if (Features()->ExternalSlots->BuildingsEnabled())
            addOwn(UnitIs::ThisUser && UnitIs::Reinforcement && UnitIs::InExternalSlot());
        break;
    case UnitState::InTransit:
        addOwn((UnitIs::ThisUser || UnitIs::SupportedBy(user.Id())) && UnitIs::TroopsPayload && UnitIs::Moving);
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

void ActionPanelArmyItemContext::OnOpenButtonClick() {
    const auto state = _state;
    const auto tab = state == UnitState::OutsideBase ? CommandCenterTab::UnitsAtFront
                     : state == UnitState::InTransit ? CommandCenterTab::MovingUnits
                                                     : CommandCenterTab::TroopsInSector;
    AppViewModel::Forms()->Open(FormType::CommandCenter, New<CommandCenterState>(tab));
}

ActionPanelArmyContext::ActionPanelArmyContext() {
    using State = ActionPanelArmyItemContext::UnitState;
    Items->Set(List<State>{State::InSector, State::InBunker, State::OutsideBase, State::InTransit});
    for (int32_t i = 0; i < Items->Count(); ++i) (*Items)[i]->Count.OnChange.Subscribe(_onCount);
}

void ActionPanelArmyContext::ShowCount() {
    int64_t count = 0;
    for (int32_t i = 0; i < Items->Count(); ++i) count += (*Items)[i]->Count;
    ArmyCount.Set(count);
}

}
