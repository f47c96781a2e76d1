#include "screens/troops/commandcenter/TroopsInSectorContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/UnitHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TroopsInSectorContext, RefreshableContext,
    FIELD(TroopsInSectorList), FIELD(ShieldEffect), METHOD(OnTrainClick))
VANTREL_TYPE(UnitsAtFrontContext, RefreshableContext,
    FIELD(TroopsCommonInformation), FIELD(UnitsAtSectors), FIELD(UnitsAtTowers), FIELD(UnitsAtHQ),
    FIELD(UnitsAtExternalBuildings), FIELD(UnitsInCooperativeAttacks), FIELD(UnitsAtMines), FIELD(UnitsAtSectorsCount),
    FIELD(UnitsAtTowersCount), FIELD(UnitsAtHQCount), FIELD(UnitsAtExternalBuildingsCount),
    FIELD(UnitsInCooperativeAttacksCount), FIELD(UnitsAtMinesCount), FIELD(IsEmpty), FIELD(IsLoading))

void TroopsInSectorContext::OnTrainClick() { AppViewModel::Forms()->Open(FormType::UnitShopForm); }

/// Refreshes the list when the troops in the base or their power may have changed.
void TroopsInSectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

/// Lists the troops in the player's base: the player's own troops, troops of allies who help with the defence, and
/// troops that wait for a joint attack.
void TroopsInSectorContext::Refresh(const UserReadGuard& user) {
    using enum TroopsFilterCategories;
    auto rows = UnitHelper::GetOnlyOwnTroopsInSector(user);
    const auto unitsInBase = user.Units().Get().Where(UnitIs::InThisUserSector).OrderBy(&Unit::UnitId);
    const auto add = [&](const Ref<Unit>& unit, const List<Ref<Unit>>& group, TroopsFilterCategories filter) {
        rows.Add({.IsFirstInList = unit == group.First(),
                  .CurrentUnit = unit,
                  .Filter = filter,
                  .ItemUsageType = TroopInSectorItemParams::UsageType::UnitInfo,
                  .CooperativeAttackId = unit->CooperativeAttackId});
    };
    const auto helpers = unitsInBase.Where(UnitIs::Ally && UnitIs::Reinforcement && !UnitIs::InExternalSlot() &&
                                           !UnitIs::InCooperativeAttack());
    for (const auto& unit : helpers) add(unit, helpers, AllyUnit);

    // Find the troops that have joined the player's own joint attacks. They wait in the player's base.
    const auto ownAttacks = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks();
    const auto attackers = unitsInBase.Where([&](const Ref<Unit>& unit) {
        return unit->CooperativeAttackId && ownAttacks.Any([&](const Ref<UserCooperativeAttack>& attack) {
            return attack->Id == *unit->CooperativeAttackId;
        });
    });
    for (const auto& unit : attackers)
        add(unit, attackers, unit->OwnerUserId == user.Id() ? ThisUserInCooperativeAttack : AllyInCooperativeAttack);
    TroopsInSectorList->Set(user, rows);
}

void UnitsAtFrontContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.EnableForPower(user);
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Returns the units that are stationed at a location of this type, such as `&LocationNote::IsTower`. Skips units at
/// locations that aren't loaded yet.
static List<Ref<Unit>> UnitsAt(const List<Ref<Unit>>& units, bool (LocationNote::*isOfType)() const) {
    return units.Where([&](const Ref<Unit>& unit) {
        const auto location = unit->TargetIsLocation() ? AppModel::LocationNotes()[unit->TargetLocationId()] : nullptr;
        return location && (*location.*isOfType)();
    });
}

/// Lists the player's troops outside the base by place: bases of allies, towers, alliance cities, outposts, joint
/// attacks, and mines.
void UnitsAtFrontContext::Refresh(const UserReadGuard& user) {
    using enum TroopsFilterCategories;
    const auto stationed =
        user.Units().Get().Where(UnitIs::ThisUser && UnitIs::TroopsPayload && UnitIs::InOtherUserSector);
    if (stationed.Count() != _lastUnitCount) {
        _lastUnitCount = stationed.Count();
        LoadLocations(user);
    }
    const auto fill = [&](Rows& rows, IntProperty& count, const List<Ref<Unit>>& units, TroopsFilterCategories filter) {
        rows.Set(user, UnitHelper::CreateAllyUnitsList(units, filter, nullptr, /*needHeader=*/false));
        count.Set(units.Count());
    };

    const auto garrisons = stationed.Where(!UnitIs::InCooperativeAttack() && !UnitIs::InExternalSlot());
    // `UnitsAtSectors` lists the troops that help other players, either in their bases or in their mines.
    const auto helpersInMines = UnitsAt(garrisons, &LocationNote::IsMine).Where(UnitIs::Reinforcement);
    auto helpers = garrisons.Where(
        [](const Ref<Unit>& unit) { return AppModel::UserNotes()[unit->TargetUserId] != nullptr; });
    helpers.AddRange(helpersInMines);
    fill(*UnitsAtSectors, UnitsAtSectorsCount, helpers, ThisUserInOtherSector);
    fill(*UnitsAtTowers, UnitsAtTowersCount, UnitsAt(garrisons, &LocationNote::IsTower), ThisUserInOtherSector);
    fill(*UnitsAtHQ, UnitsAtHQCount, UnitsAt(garrisons, &LocationNote::IsCity), ThisUserInOtherSector);

    const bool hasBuildings = Features()->ExternalSlots->BuildingsEnabled();
    const auto inBuildings =
        hasBuildings ? user.Units().Get().Where(UnitIs::ThisUser && UnitIs::Reinforcement && UnitIs::InExternalSlot())
                     : List<Ref<Unit>>::New();
    const auto inAttacks = stationed.Where(UnitIs::InCooperativeAttack());
    fill(*UnitsAtExternalBuildings, UnitsAtExternalBuildingsCount, inBuildings, AllyUnitInExternalBuilding);
    fill(*UnitsInCooperativeAttacks, UnitsInCooperativeAttacksCount, inAttacks, ThisUserInCooperativeAttack);

    // List only mines that the player holds, because the server sends the details of other mines only to their owners.
    ShowMines(user, garrisons.Where([&](const Ref<Unit>& unit) {
        return UnitIs::InLocation()(unit) && !helpersInMines.Contains(unit);
    }));

    auto allUnits = garrisons.Clone();
    allUnits.AddRange(inBuildings);
    allUnits.AddRange(inAttacks);
    IsEmpty.Set(allUnits.Count() == 0);
    TroopsCommonInformation->Set(user, allUnits);
}

/// Lists the mines among the locations where these units are stationed. Requests locations that aren't loaded yet, and
/// refreshes the tab after the answer.
void UnitsAtFrontContext::ShowMines(const UserReadGuard& user, const List<Ref<Unit>>& units) {
    static constexpr TimeSpan RequestInterval{5 * TimeSpan::TicksPerSecond};
    auto mines = List<Ref<Location>>::New();
    auto unknownIds = List<int64_t>::New();
    for (const auto& unit : units) {
        const auto location = user.Locations()[unit->TargetLocationId()];
        if (!location) unknownIds.Add(unit->TargetLocationId());
        if (location && location->IsMine()) mines.Add(location);
    }
    const Ref held(this);
    LocationsHelper::LoadIfNeeded(unknownIds, RequestInterval, [held] { held->MarkAsDirty(); });
    UnitsAtMines->Set(user, mines);
    UnitsAtMinesCount.Set(mines.Count());
}

/// The rows show the names and positions of the locations where the troops are. So requests the data of the locations
/// that the radar has found, and of the towers that the alliance holds.
void UnitsAtFrontContext::LoadLocations(const UserReadGuard& user) {
    const Ref held(this);
    LocationsHelper::LoadNotes(held, IsLoading);
    static constexpr TimeSpan RequestInterval{30 * TimeSpan::TicksPerSecond};
    const auto towerIds = user.Alliance().Towers().OccupiedTowerIds();
    if (towerIds) LocationsHelper::LoadIfNeeded(towerIds, RequestInterval, [held] { held->MarkAsDirty(); });
}

}
