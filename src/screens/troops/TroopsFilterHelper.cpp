#include "screens/troops/TroopsFilterHelper.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsCounts.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/map/Location.h"
#include "model/map/LocationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/troops/LocationsHelper.h"

namespace vantrel {

static constinit Logger Log("TroopsFilterHelper");

using Counts = TroopsFilterHelper::Counts;
using Units = TroopsFilterHelper::Units;

namespace {

/// Some categories of troops need an id from the settings, for example the owner's id. Returns this id. Throws if it
/// isn't set.
int64_t Required(const std::optional<int64_t>& id) { return id.value(); }

/// Returns the troops whose type passes the test. `troops` can be null.
template <class Test>
Counts Where(const Counts& troops, Test test) {
    if (!troops) return nullptr;
    auto result = Counts::New();
    for (const auto& [typeId, count] : troops) {
        const auto type = StaticData::GetObjectType(typeId);
        if (type && type->TroopsInfo && test(*type, count)) result.Add(typeId, count);
    }
    return result;
}

/// Returns a list with only the first unit that passes the test, or an empty list.
template <class Test>
Units First(const Units& units, Test test) {
    return units.Where(test).Take(1);
}

}

/// Returns the marches and garrisons (`Units`) that belong to a category, for example all allied troops in the player's
/// base.
Units TroopsFilterHelper::GetFilteredUnits(const UserReadGuard& user, TroopsFilterCategories category,
                                           const TroopsFilterSettings& settings) {
    using enum TroopsFilterCategories;
    const auto units = user.Units().Get();
    // Troops in outposts, and troops that wait for a joint attack, have their own categories. So leave them out here.
    const auto hasOwnCategory = UnitIs::InExternalSlot() || UnitIs::InCooperativeAttack();
    const auto isHelpingAlly = UnitIs::Ally && UnitIs::TroopsPayload && UnitIs::InThisUserSector && !hasOwnCategory;
    const auto hasSelectedId = [&](const Ref<Unit>& unit) { return settings.UnitId == unit->UnitId; };
    switch (category) {
    case AllFriendly:
        return units.Where((UnitIs::Ally || UnitIs::ThisUser) && UnitIs::TroopsPayload &&
                           !UnitIs::InExternalSlot());
    case ThisUserAll: return units.Where(UnitIs::ThisUser);
    case AllyUnitsAll: return units.Where(isHelpingAlly);
    case AllyUnit: return units.Where(isHelpingAlly && UnitIs::WithOwner(Required(settings.OwnerId)));
    case ThisUserInBunker: return units.Where(UnitIs::InBunker);
    case ThisUserInOtherSector:
        return units.Where(UnitIs::ThisUser && UnitIs::InOtherUserSector && UnitIs::TroopsPayload &&
                           UnitIs::WithTarget(Required(settings.TargetId)) && !hasOwnCategory);
    case Moving:
        return units
            .Where(UnitIs::Moving && UnitIs::TroopsPayload && UnitIs::WithOwner(Required(settings.OwnerId)) &&
                   UnitIs::WithTarget(Required(settings.TargetId)))
            .Where(hasSelectedId);
    case AllUnitsInTower: return GetUnitsInTower(user, settings, /*ofOwner=*/false);
    case AllyUnitInTower: return GetUnitsInTower(user, settings, /*ofOwner=*/true);
    case AllUnitsInAllianceCity: return GetUnitsInAllianceCity(user, settings, /*ofOwner=*/false);
    case AllyUnitInAllianceCity: return GetUnitsInAllianceCity(user, settings, /*ofOwner=*/true);
    case AllyUnitInExternalBuilding:
        if (!settings.ExternalSlotId || !settings.OwnerId || !settings.TargetId) return Units::New();
        return units.Where(UnitIs::Reinforcement && UnitIs::InExternalSlot(*settings.ExternalSlotId) &&
                           UnitIs::WithOwner(*settings.OwnerId) && UnitIs::WithTarget(*settings.TargetId));
    case ThisUserMissilesInSector: return units.Where(UnitIs::ThisUser && UnitIs::MissileStrike);
    case ThisUserInCooperativeAttack:
    case AllyInCooperativeAttack:
        return First(units, UnitIs::WithOwner(Required(settings.OwnerId)) &&
                                UnitIs::WithTarget(Required(settings.TargetId)) &&
                                UnitIs::InCooperativeAttack(Required(settings.CooperativeAttackId)) &&
                                (UnitIs::InTargetSector || UnitIs::PendingArrival));
    case CooperativeAttackUnitMovingToTarget:
        return First(
            units.Where(UnitIs::InCooperativeAttack() && UnitIs::WithOwner(Required(settings.OwnerId)) &&
                        (UnitIs::ThisUser || UnitIs::SupportedBy(AppModel::UserId())) && UnitIs::MovingForward),
            hasSelectedId);
    case MovingToCooperativeAttackUnit:
        return First(units.Where(UnitIs::ThisUser && UnitIs::Outgoing && UnitIs::InCooperativeAttack()),
                     hasSelectedId);
    case MovingFromCooperativeAttackUnit:
        return First(units.Where(UnitIs::ThisUser && UnitIs::Incoming && UnitIs::InCooperativeAttack()),
                     hasSelectedId);
    default: return Units::New();
    }
}

/// Adds up the troops of these units by type. The category decides which troops of a unit count.
static Counts CountTroopsIn(const Units& units, TroopsFilterCategories category) {
    using enum TroopsFilterCategories;
    switch (category) {
    case AllUnitsInTower:
    case AllyUnitInTower:
    case AllUnitsInAllianceCity:
    case AllyUnitInAllianceCity:
        // Leave out the troops that are still on their way.
        return TroopsFilterHelper::GetTroops(units.Where(UnitIs::InTargetSector));
    case CooperativeAttackUnitMovingToTarget: {
        // A joint attack marches as one unit. The troops of the members who joined it are in `SupportTroops`, so
        // add these too.
        auto troops = TroopsFilterHelper::GetTroops(units);
        for (const auto& unit : units) {
            if (!unit->TroopsPayload || !unit->TroopsPayload->HasSupportTroops()) continue;
            for (const auto& support : unit->TroopsPayload->SupportTroops)
                if (support->Troops) troops = Sum(troops, support->Troops->CountByType);
        }
        return troops;
    }
    default: return TroopsFilterHelper::GetTroops(units);
    }
}

/// The troops in the player's base belong to no unit, so they come from `user.Troops()`.
Counts TroopsFilterHelper::GetFilteredTroops(const UserReadGuard& user, TroopsFilterCategories category,
                                             const TroopsFilterSettings& settings, Units units) {
    using enum TroopsFilterCategories;
    switch (category) {
    case AllFriendly:
        return Sum(
            GetTroops(user.Units().Get().Where(UnitIs::Ally && UnitIs::TroopsPayload && !UnitIs::InExternalSlot())),
            user.Troops().Get()->CountByType);
    case ThisUserAll: return user.Troops().Get()->CountByType;
    case ThisUserMissilesInSector: {
        const auto& missiles = user.Troops().GetMissiles();
        return missiles ? missiles->CountByType : Counts::New();
    }
    case AlienTroops: return nullptr;
    default: return CountTroopsIn(units ? units : GetFilteredUnits(user, category, settings), category);
    }
}

/// Returns the troops in a tower of the player's alliance. If `ofOwner` is true, returns only the troops of
/// `settings.OwnerId`.
Units TroopsFilterHelper::GetUnitsInTower(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                          bool ofOwner) {
    const auto allianceTowerIds = user.Alliance().Towers().OccupiedTowerIds();
    if (!settings.TargetId || allianceTowerIds.IsNullOrEmpty()) return Units::New();
    const int64_t towerId = std::abs(*settings.TargetId);  // as the target of a march, a location has a negative id
    const auto tower = user.Locations().CachedLocations.FirstOrDefault([&](const Ref<Location>& location) {
        return location->GameData->TowerData && location->Id == towerId && allianceTowerIds.Contains(location->Id);
    });
    if (!tower) return Units::New();
    const auto units = LocationsHelper::PrepareLocationUnitsForClient(user, tower);
    return ofOwner && settings.OwnerId ? units.Where(UnitIs::WithOwner(*settings.OwnerId)) : units;
}

/// Returns the troops in the city of the player's alliance. If `ofOwner` is true, returns only the troops of
/// `settings.OwnerId`.
Units TroopsFilterHelper::GetUnitsInAllianceCity(const UserReadGuard& user, const TroopsFilterSettings& settings,
                                                 bool ofOwner) {
    const auto& city = user.Alliance().City();
    const auto inCity = city.GetUnits();
    if (!settings.TargetId || !inCity) return Units::New();
    const auto units = LocationsHelper::PrepareLocationUnitsForClient(user, inCity, city.Id().value_or(0));
    return ofOwner && settings.OwnerId ? units.Where(UnitIs::WithOwner(*settings.OwnerId)) : units;
}

Counts TroopsFilterHelper::GetTroops(const Units& units) {
    auto troops = Counts::New();
    for (const auto& unit : units)
        if (unit->TroopsPayload && unit->TroopsPayload->Troops)
            troops = Sum(troops, unit->TroopsPayload->Troops->CountByType);
    return troops;
}

TroopsFilterHelper::TypeCounts TroopsFilterHelper::ConvertTroopsList(const Counts& troops, const Counts& losses,
                                                                     bool usedInBattleReport) {
    if (!troops && !losses) return nullptr;
    auto result = TypeCounts::New();
    for (const auto& [typeId, number] : troops ? troops : losses) {
        const auto type = StaticData::GetObjectType(typeId);
        if (!type) {
            Log.Warn("Incorrect troop type id!");
            continue;
        }
        TroopsCount count;
        if (usedInBattleReport) count.LostCount = losses ? losses.GetValueOrDefault(typeId) : 0;
        if (troops) count.TotalCount = number;
        result.Add(type, count);
    }
    return result.Count() ? result : nullptr;
}

/// Only troops that can be converted have a negative `Antigen`, which is the amount that the conversion uses up.
TroopsFilterHelper::TypeCounts TroopsFilterHelper::GetAvailableForMutationTroops(const Counts& troops) {
    auto result = TypeCounts::New();
    const auto all = ConvertTroopsList(troops, /*losses=*/nullptr, /*usedInBattleReport=*/false);
    if (!all) return result;
    for (const auto& [type, count] : all) {
        const auto level = type->TroopsInfo ? type->TroopsInfo->Stats() : nullptr;
        if (level && level->Antigen < 0) result.Add(type, count);
    }
    return result;
}

Counts TroopsFilterHelper::FilterHiddenMissileTroops(const Counts& troops) {
    return Where(troops, [](const SceneObjectType& type, int64_t) {
        const auto& missile = type.TroopsInfo->MissileInfo;
        return missile && missile->Hidden;
    });
}

Counts TroopsFilterHelper::FilterFutureTroops(const Counts& troops) {
    return Where(troops, [](const SceneObjectType& type, int64_t count) {
        return type.TroopsInfo->IsFutureTroop() && count > 0;
    });
}

}
