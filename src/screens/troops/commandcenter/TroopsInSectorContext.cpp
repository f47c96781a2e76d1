#include "screens/troops/commandcenter/TroopsInSectorContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/UnitIs.h"
#include "model/map/UnitWrapper.h"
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

VANTREL_TYPE(TroopsInSectorContext, RefreshableContext, nullptr,
    FIELD(TroopsInSectorList), FIELD(ShieldEffect), METHOD(OnTrainClick))
VANTREL_TYPE(UnitsAtFrontContext, RefreshableContext, nullptr,
    FIELD(TroopsCommonInformation), FIELD(UnitsAtSectors), FIELD(UnitsAtEmitters), FIELD(UnitsAtHQ),
    FIELD(UnitsAtExternalBuildings), FIELD(UnitsInCooperativeAttacks), FIELD(UnitsAtMines), FIELD(UnitsAtSectorsCount),
    FIELD(UnitsAtTowersCount), FIELD(UnitsAtHQCount), FIELD(UnitsAtExternalBuildingsCount),
    FIELD(UnitsInCooperativeAttacksCount), FIELD(UnitsAtMinesCount), FIELD(IsEmpty), FIELD(IsLoading))

void TroopsInSectorContext::OnTrainClick() { AppViewModel::Forms()->Open(FormType::UnitShopForm); }

void TroopsInSectorContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.Enable(user.Alliance().City().OnChanged);  // the city strengthens the troops
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
}

/// Lists the troops in the player's base: their own, those of allies, and those that gather for joint attacks.
void TroopsInSectorContext::Refresh(const UserReadGuard& user) {
    using enum TroopsFilterCategories;
    auto rows = UnitHelper::GetOnlyOwnTroopsInSector(user);
    const auto here = user.Units().Get().Where(UnitIs::InThisUserSector).OrderBy(&Unit::UnitId);
    const auto allies = here.Where(UnitIs::Ally && UnitIs::Reinforcement && !UnitIs::InExternalSlot() &&
                                   !UnitIs::InCooperativeAttack());
    const auto add = [&](const Ref<Unit>& unit, const List<Ref<Unit>>& group, TroopsFilterCategories filter) {
        rows.Add({.IsFirstInList = unit == group.First(),
                  .CurrnentUnit = unit,
                  .Filter = filter,
                  .ItemUsageType = TroopInSectorItemParams::UsageType::UnitInfo,
                  .CooperativeAttackId = unit->CooperativeAttackId});
    };
    for (const auto& unit : allies) add(unit, allies, AllyUnit);

    const auto attacks = user.Alliance().CooperativeAttack().GetUserCooperativeAttacks();
    const auto gathered = here.Where([&](const Ref<Unit>& unit) {
        return unit->CooperativeAttackId && attacks.Any([&](const Ref<UserCooperativeAttack>& attack) {
            return attack->Id == *unit->CooperativeAttackId;
        });
    });
    for (const auto& unit : gathered)
        add(unit, gathered, unit->OwnerUserId == user.Id() ? ThisUserInCooperativeAttack : AllyInCooperativeAttack);
    TroopsInSectorList->Set(user, rows);
}

void UnitsAtFrontContext::Subscribe(const UserReadGuard& user) {
    Subscriber.EnableForUnits(user);
    Subscriber.Enable(user.Locations().LocationsChanged);
    Subscriber.Enable(AppModel::UserNotes().NotesChanged);
    Subscriber.Enable(AppModel::LocationNotes().NotesChanged);
}

/// Lists the player's troops abroad by place: bases of allies, towers, alliance cities, outer buildings and mines.
void UnitsAtFrontContext::Refresh(const UserReadGuard& user) {
    using enum TroopsFilterCategories;
    const auto abroad =
        user.Units().Get().Where(UnitIs::ThisUser && UnitIs::TroopsPayload && UnitIs::InOtherUserSector);
    if (abroad.Count() != _lastCount) {
        _lastCount = abroad.Count();
        LoadLocations(user);
    }
    const auto garrisons = abroad.Where(!UnitIs::InCooperativeAttack() && !UnitIs::InExternalSlot());
    auto shown = garrisons.Clone();
    const auto fill = [&](Rows& rows, IntProperty& count, const List<Ref<Unit>>& units, TroopsFilterCategories filter) {
        rows.Set(user, UnitHelper::CreateAllyUnitsList(units, filter, nullptr, false));
        count.Set(units.Count());
    };
    const auto at = [&](auto isMeant) {
        return garrisons.Where([&](const Ref<Unit>& unit) {
            const auto note = unit->TargetIsLocation() ? AppModel::LocationNotes()[unit->TargetLocationId()] : nullptr;
            return note && isMeant(*note);
        });
    };
    auto helping = garrisons.Where(
        [](const Ref<Unit>& unit) { return AppModel::UserNotes()[unit->TargetUserId] != nullptr; });
    const auto atMines = at([](const LocationNote& note) { return note.IsMine(); }).Where(UnitIs::Reinforcement);
    helping.AddRange(atMines);
    fill(*UnitsAtSectors, UnitsAtSectorsCount, helping, ThisUserInOtherSector);
    fill(*UnitsAtEmitters, UnitsAtTowersCount, at([](const LocationNote& note) { return note.IsTower(); }),
         ThisUserInOtherSector);
    fill(*UnitsAtHQ, UnitsAtHQCount, at([](const LocationNote& note) { return note.IsCity(); }), ThisUserInOtherSector);

    const bool hasBuildings = Features()->ExternalSlots->BuildingsEnabled();
    const auto inBuildings =
        hasBuildings ? user.Units().Get().Where(UnitIs::ThisUser && UnitIs::Reinforcement && UnitIs::InExternalSlot())
                     : List<Ref<Unit>>::New();
    const auto inAttacks = abroad.Where(UnitIs::InCooperativeAttack());
    fill(*UnitsAtExternalBuildings, UnitsAtExternalBuildingsCount, inBuildings, AllyUnitInExternalBuilding);
    fill(*UnitsInCooperativeAttacks, UnitsInCooperativeAttacksCount, inAttacks, ThisUserInCooperativeAttack);
    shown.AddRange(inBuildings);
    shown.AddRange(inAttacks);

    auto mines = List<Ref<Location>>::New();
    auto unknown = List<int64_t>::New();
    for (const auto& unit : garrisons.Where(UnitIs::InLocation())) {
        if (atMines.Contains(unit)) continue;  // details are known only to the player who holds the mine
        const auto location = user.Locations()[unit->TargetLocationId()];
        if (!location) unknown.Add(unit->TargetLocationId());
        if (location && location->IsMine()) mines.Add(location);
    }
    static constexpr TimeSpan RefreshInterval{5 * TimeSpan::TicksPerSecond};
    const Ref held(this);
    LocationsHelper::LoadIfNeeded(unknown, RefreshInterval, [held] { held->MarkAsDirty(); });
    UnitsAtMines->Set(user, mines);
    UnitsAtMinesCount.Set(mines.Count());

    IsEmpty.Set(shown.Count() == 0);
    TroopsCommonInformation->Set(user, shown);
}

void UnitsAtFrontContext::LoadLocations(const UserReadGuard& user) {
    const Ref held(this);
    LocationsHelper::LoadNotes(held, IsLoading);
    const auto towers = user.Alliance().Towers().OccupiedTowerIds();
    if (towers)
        LocationsHelper::LoadIfNeeded(towers, TimeSpan(30 * TimeSpan::TicksPerSecond), [held] { held->MarkAsDirty(); });
}

}
