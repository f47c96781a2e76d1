#include "screens/towers/TowerUnitsTabContext.h"

#include <cstdlib>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/heroes/GeneralExtensions.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TowerCommands.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(TowerUnitsTabContext, RefreshableContext,
    FIELD(UnitsList), FIELD(UnitsSlotsList), FIELD(Text), FIELD(IsAllianceHead), FIELD(CanBeReturned),
    FIELD(HasReturnRights), FIELD(ShowSlotRights), METHOD(OnSendTroops), METHOD(OnReturnOwnTroops),
    METHOD(OnReturnAllAttacking), METHOD(OpenCommandCenter), METHOD(OnOpenReturnBackRights), METHOD(OnOpenSlotRights))

void TowerUnitsTabContext::Set(const UserRef<Location>& tower) {
    _tower = tower;
    MarkAsDirty();
}

void TowerUnitsTabContext::OnEnabled() {
    if (!_tower.IsNull() && Features()->Towers->DefenderLimitEnabled) LoadLocations();
}

void TowerUnitsTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Alliance().OnChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Locations().LocationsChanged);
}

/// Shows the troops in the tower. Also decides which troops the player can send home.
void TowerUnitsTabContext::Refresh(const UserReadGuard& user) {
    const auto& tower = _tower.Get(user);
    if (!tower) return;
    const auto& alliance = user.Alliance();
    const auto& units = tower->GameData->WorldData->Units;
    CanBeReturned.Set(LocationsHelper::HasOwnUnits(user, tower->Id));
    IsAllianceHead.Set(alliance.IsAllianceLead());
    ShowSlotRights.Set(IsAllianceHead && Features()->Towers->DefenderLimitEnabled);
    const bool isLowRank = !alliance.HasAlliance() || alliance.HasLowRank();
    Text.SetLocalizedValue(isLowRank ? "forms-emitter-unitsTab-newAllianceMemberMessage"
                                     : "forms-emitter-unitsTab-noAllyUnits");

    // The leader and the members in `permitted` can send home the offensive troops of all members. They can't do this
    // while some troops are hidden from them. The server sends a hidden unit without its `Troops`.
    const auto permitted = alliance.Towers().MembersPermittedToReturnTowerTroops();
    const bool areTroopsHidden = units && units.Any(UnitIs::InTargetSector && UnitIs::TroopsPayload && !UnitIs::Troops);
    HasReturnRights.Set(!areTroopsHidden && (IsAllianceHead || (permitted && permitted.Contains(user.Id()))));
    ShowDefenders(user);
}

/// Lists the troops that defend the tower. Usually `UnitsList` shows the total and the troops of each member. If the
/// number of defenders is limited, it shows only the total, and `UnitsSlotsList` shows the slots with the troops.
void TowerUnitsTabContext::ShowDefenders(const UserReadGuard& user) {
    const Action<> load{this, &TowerUnitsTabContext::LoadLocations};
    const bool isLimited = Features()->Towers->DefenderLimitEnabled;
    const auto slotRows = isLimited ? TowerUnitSlotItem::GetRows(user, _tower, load) : nullptr;
    auto rows = LocationsHelper::GetTowerGarrisonUnitsList(user, _tower.Get(user), load);
    // The row with the total of all troops has no unit.
    const auto isTotal = [](const auto& row) { return !row.CurrentUnit; };
    if (slotRows && rows) rows = rows.Where(isTotal);
    UnitsSlotsList->Set(user, slotRows);
    UnitsList->Set(user, rows);
}

int64_t TowerUnitsTabContext::TowerId() const { return _tower.Get(AppModel::ReadUser())->Id; }
int64_t TowerUnitsTabContext::TargetId() const { return LocationNoteManager::TargetIdOf(TowerId()); }

void TowerUnitsTabContext::LoadLocations() { _load->Send(New<GetOwnLocationsCmd>(List<int64_t>{TowerId()})); }

void TowerUnitsTabContext::OnSendTroops() {
    if (!_tower.IsNull() && GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup())
        LocationsHelper::Send(TargetId(), TroopsFilterCategories::ThisUserAll, TroopsOrderId::Reinforcement);
}

void TowerUnitsTabContext::OnReturnOwnTroops() {
    if (!_tower.IsNull())
        LocationsHelper::Send(TargetId(), TroopsFilterCategories::ThisUserInOtherSector, TroopsOrderId::Return);
}

static bool CanAttack(const UserReadGuard& user, const Unit& unit) {
    if (!UnitIs::InTargetSector.Matches(unit)) return false;
    const auto generals = user.Generals().GetUnitGenerals(unit);
    if (generals && generals.Any([](const auto& general) { return GeneralExtensions::IsAttacking(general->TypeId); }))
        return true;
    return unit.TroopsPayload && unit.TroopsPayload->Troops && unit.TroopsPayload->Troops->HasAttack();
}

/// Sends all offensive troops in the tower back to their owners, after the player has confirmed this. Shows a message
/// if there are no offensive troops.
void TowerUnitsTabContext::OnReturnAllAttacking() {
    if (_tower.IsNull() || !GlobalMapSectorsHelper::CheckIsMapAllowedWithPopup()) return;
    const auto user = AppModel::ReadUser();
    const auto units = LocationsHelper::PrepareLocationUnitsForClient(user, _tower.Get(user));
    const bool hasAny = units.Any([&](const Ref<Unit>& unit) { return CanAttack(user, *unit); });
    if (!hasAny) return ShowMessage("forms-emitter-unitsTab-noAttackTroopsInEmitter");
    Ask(Localized("forms-emitterInfo-unitsTab-returnAttackingConfirmation"),
        New<ReturnTowerAttackingUnitsCmd>(TowerId())->IfOk([self = Ref(this)] {
            ShowMessage("forms-emitterInfo-unitsTab-attackingTroopsReturned");
            self->LoadLocations();
        }));
}

void TowerUnitsTabContext::OpenCommandCenter() {
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
}

void TowerUnitsTabContext::OnOpenReturnBackRights() {
    AppViewModel::Forms()->Open(New<TowerTroopsPermissionsState>(/*isReturnAttackPermissions=*/true));
}

void TowerUnitsTabContext::OnOpenSlotRights() {
    AppViewModel::Forms()->Open(New<TowerTroopsPermissionsState>(/*isReturnAttackPermissions=*/false));
}

}
