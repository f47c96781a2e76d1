/*
 * Turns troop categories and marches into what the troop lists display: localized texts, order
 * ids, yes/no answers and ready-made rows. A category goes through one lookup table that yields
 * its text keys and its order, so the texts and the order of a category stay together. A march is
 * classified from its payload and state flags, and that result is then refined for display. The
 * row builders filter the units first and attach the filtered list to the row that shows the
 * total. Nothing is stored here between calls, but several answers compare ids with
 * `AppModel::UserId()` and so depend on who is playing.
 */
#include "screens/troops/UnitHelper.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/config/StaticData.h"
#include "model/config/StaticTowerData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "screens/troops/TroopsFilterHelper.h"
#include "services/text/Localized.h"

namespace vantrel {

namespace {

using enum TroopsFilterCategories;

/// The keys of the texts for a category of troops, and the order that these troops carry out. `title` is the text of
/// the row with the total of the troops. `header` is the title above all rows of the category.
struct Category {
    const char* title = "";
    // A category that sets no header of its own falls back to this key, so a new case in `Of`
    // needs `.header` only if its rows need a different one.
    const char* header = "forms-commandCenter-inSectorTroopsAllyUnitsTilte";
    TroopsOrderId order = TroopsOrderId::None;
};

/// Returns the texts and the order that belong to a category of troops.
Category Of(TroopsFilterCategories filter) {
    switch (filter) {
    case AllFriendly:
    case ThisUserAll: return {.title = "forms-commandCenter-inSectorFriendlyTroops"};
    case AllyUnitsAll:
    case AllyUnit:
        return {.title = "forms-commandCenter-inSectorTroopsAllyUnitsTilte", .order = TroopsOrderId::Reinforcement};
    case ThisUserInBunker:
        return {.title = "forms-commandCenter-inSectorTroopsInBunker", .order = TroopsOrderId::Bunker};
    // Sets only the order. The title keeps its default, and `Localize` hands that back without
    // looking it up.
    case ThisUserInOtherSector: return {.order = TroopsOrderId::Reinforcement};
    case AllUnitsInTower:
        return {.title = "forms-emitter-unitsTab-allUnitsInEmitter",
                .header = "forms-emitter-unitsTab-allUnits",
                .order = TroopsOrderId::Reinforcement};
    case AllyUnitInTower:
        return {.title = "forms-emitter-unitsTab-allUnitsInEmitter",
                .header = "forms-emitter-unitsTab-reinforcementUnit",
                .order = TroopsOrderId::Reinforcement};
    // Sets no order, unlike the tower categories above, so `GetTroopsOrderIdByFilter` returns
    // `None` for both categories of the alliance city.
    case AllUnitsInAllianceCity:
        return {.title = "forms-allianceCity-unitsTab-allUnitsInAllianceCity",
                .header = "forms-emitter-unitsTab-allUnits"};
    case AllyUnitInAllianceCity:
        return {.title = "forms-allianceCity-unitsTab-allUnitsInAllianceCity",
                .header = "forms-allianceCity-unitsTab-reinforcementUnit"};
    case AllyUnitInExternalBuilding:
        return {.title = "forms-externalBuilding-inBuildingTroopsAllyUnitsTilte",
                .order = TroopsOrderId::Reinforcement};
    case ThisUserMissilesInSector:
        return {.title = "forms-commandCenter-inSectorMissile", .order = TroopsOrderId::MissileStrike};
    case ThisUserInCooperativeAttack:
    case AllyInCooperativeAttack: return {.header = "forms-commandCenter-inSectorTab-jointAttackUnit"};
    // A category without a case doesn't fail: it gets the three defaults from `Category`.
    default: return {};
    }
}

// A null or empty key means that there is no text, so it comes back unchanged instead of going to
// the lookup.
String Localize(const String& key) { return String::IsNullOrEmpty(key) ? key : Localized(key); }
}

TroopsOwnerType UnitHelper::GetTroopsOwnerType(TroopsFilterCategories filter, std::optional<int64_t> ownerId) {
    // An empty `ownerId` never equals the player's id, so without an owner the category alone
    // decides. With an owner, a match is enough for any category.
    const bool isOwn = ownerId == AppModel::UserId() || filter == ThisUserAll || filter == ThisUserInBunker ||
                       filter == ThisUserInOtherSector;
    return isOwn ? TroopsOwnerType::Own : TroopsOwnerType::Foreign;
}

bool UnitHelper::IsAllyTroopsCategory(TroopsFilterCategories filter) {
    return filter == AllyUnit || filter == AllyUnitInTower || filter == AllyUnitInAllianceCity;
}

bool UnitHelper::IsCommonCategory(TroopsFilterCategories filter) {
    // This set and the one in `IsAllyTroopsCategory` don't overlap. Some categories, such as
    // `ThisUserInBunker`, are in neither, so false from one function doesn't imply true from the
    // other.
    return filter == AllFriendly || filter == AllyUnitsAll || filter == AllUnitsInTower ||
           filter == AllUnitsInAllianceCity;
}

String UnitHelper::GetItemGeneralTitle(TroopsFilterCategories filter) { return Localize(Of(filter).title); }
String UnitHelper::GetHeaderText(TroopsFilterCategories filter) { return Localize(Of(filter).header); }
TroopsOrderId UnitHelper::GetTroopsOrderIdByFilter(TroopsFilterCategories filter) { return Of(filter).order; }

/// Returns the text of a row that replaces the list of allied troops. Usually the text says that there are none. New
/// members of an alliance see only their own troops in its towers and its city. Below these troops (`isFirstInList` is
/// false), the text explains that they can't see the troops of others yet.
String UnitHelper::GetUnitEmptyText(TroopsFilterCategories filter, bool isFirstInList) {
    if (filter == AllyUnitInAllianceCity)
        return Localize(isFirstInList ? "forms-allianceCity-unitsTab-noAllyUnits"
                                      : "forms-allianceCity-unitsTab-newAllianceMemberMessage");
    if (filter == AllyUnitInTower)
        return Localize(isFirstInList ? "forms-emitter-unitsTab-noAllyUnits"
                                      : "forms-emitter-unitsTab-newAllianceMemberMessage");
    // The other categories have one text for both cases, so `isFirstInList` has no effect here.
    return Localize("forms-commandCenter-tabTroopsInSector-emptyAllyUnitsList");
}

String UnitHelper::GetMovingUnitPendingStateTitle(const Unit& unit) {
    // Arrival wins if both flags are set. `IsPending` only tests whether this function returns a
    // key, so a key returned for a further state would also make that state pending.
    if (unit.StatePendingArrival) return "forms-commandCenter-movingUnits-pendingArrival";
    return unit.StatePendingDepartureBack ? "forms-commandCenter-movingUnits-pendingDepartureBack" : "";
}

UnitOrderId UnitHelper::GetUnitOrderIdIndex(const Unit& unit) {
    // Checked first, so a caravan stays `Trading` on its way back too.
    if (unit.TradingPayload) return UnitOrderId::Trading;
    // Must come before the payload check: a march that is moving back gets its purpose from the
    // target alone and so never reaches the exception, even without a `TroopsPayload`.
    if (unit.StateMovingBack) return unit.TargetUserId ? UnitOrderId::Return : UnitOrderId::Reinforcement;
    if (!unit.TroopsPayload) throw Exception("MovingUnit: OrderId wasn't defined");
    return GetOrderIdIndex(unit.TroopsPayload->Order);
}

UnitOrderId UnitHelper::GetShownOrder(const Unit& unit) {
    const auto order = GetUnitOrderIdIndex(unit);
    // The change happens here and not in `GetUnitOrderIdIndex`, so callers of that function still
    // see `Reinforcement` for troops that join an attack. Other orders stay as they are, even if
    // `CooperativeAttackId` is set.
    return order == UnitOrderId::Reinforcement && unit.CooperativeAttackId ? UnitOrderId::Robbery : order;
}

/// Returns the `UnitOrderId` that lists of troops show for an order. Attacks and robberies look the same there.
UnitOrderId UnitHelper::GetOrderIdIndex(TroopsOrderId order) {
    switch (order) {
    case TroopsOrderId::Attack:
    case TroopsOrderId::Robbery: return UnitOrderId::Robbery;
    case TroopsOrderId::Occupation: return UnitOrderId::Occupation;
    case TroopsOrderId::Intelligence: return UnitOrderId::Intelligence;
    case TroopsOrderId::Reinforcement: return UnitOrderId::Reinforcement;
    case TroopsOrderId::MissileStrike: return UnitOrderId::Missile;
    case TroopsOrderId::Bunker: return UnitOrderId::Bunker;
    case TroopsOrderId::Return: return UnitOrderId::Return;
    case TroopsOrderId::GeneralMonsterAttack: return UnitOrderId::GeneralMonster;
    // An order without a case gives `None` and not an exception; `GetUnitOrderIdIndex` throws only
    // if the payload itself is absent.
    default: return UnitOrderId::None;
    }
}

String UnitHelper::GetUnitOwnerText(int64_t userId) {
    // The brackets are added here, around the localized text. Only the id is compared, so troops
    // of an ally get the same label as troops of an enemy.
    return Format("({0})",
                  Localize(userId == AppModel::UserId() ? "forms-troopsInfo-yoursUnit" : "forms-troopsInfo-alienUnit"));
}

bool UnitHelper::GetUnitDirectionType(const Unit& unit) {
    if (unit.StateMovingBack || unit.StatePendingDepartureBack || !unit.TargetUserId) return false;
    // For player 7, a march to player 9 gives true, and a march from 9 to 7 gives false. A march
    // that 7 owns and that also targets 7 gives true, because owner and target are equal.
    return unit.TargetUserId != AppModel::UserId() || unit.OwnerUserId == unit.TargetUserId;
}

bool UnitHelper::IsCurrentUserTarget(const Unit& unit) {
    // Covers two cases: a march of someone else that targets the player, and a march that is
    // moving back and has no target user.
    return (unit.OwnerUserId != AppModel::UserId() && unit.TargetUserId == AppModel::UserId()) ||
           (unit.StateMovingBack && !unit.TargetUserId);
}

bool UnitHelper::IsHeldOff(const UserReadGuard& user, const Unit& unit) {
    const auto arrival = unit.ArrivalTime();
    // Without an arrival time there is nothing to compare with the shield, and without a payload
    // there is no order to judge. Both count as not held off, so `IsThreat` still reports such an
    // attack.
    if (!arrival || !unit.TroopsPayload ||
        !ShieldHelper::IsAggressiveOrder(unit.TroopsPayload->Order, /*isRaidLocation=*/false))
        return false;
    const auto shield = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserFullProtection);
    // The comparison is strict. With a shield until 12:00, an arrival at 11:59 is held off, but an
    // arrival at exactly 12:00 is not.
    return shield && shield->ActiveState->Until > *arrival;
}

bool UnitHelper::IsThreat(const UserReadGuard& user, const Ref<Unit>& unit) {
    const bool isAttack = (UnitIs::Enemy && UnitIs::Incoming && !UnitIs::Intelligence)(unit);
    return isAttack && !unit->HideTravelTime() && !IsHeldOff(user, *unit);
}

Ref<Unit> UnitHelper::FindNextArrival(const Units& units) {
    // A unit without a remaining time counts as zero and is dropped along with those that have
    // arrived. With remaining times of none, 0 s, 30 s and 5 s, the last unit is returned.
    // `FindMin` dereferences the arrival time unchecked, so it relies on this filter to leave only
    // units that have one.
    return units.Where([](const auto& unit) { return unit->LeftTime().value_or(TimeSpan()) > TimeSpan(); })
        .FindMin([](const auto& unit) { return *unit->ArrivalTime(); });
}

/// Creates a row for each unit. The first row also shows the total of all units. If `needHeader` is true, the first row
/// also has a title.
List<UnitHelper::Params> UnitHelper::CreateAllyUnitsList(const Units& units, TroopsFilterCategories filter,
                                                         const Action<>& loadLocation, bool needHeader) {
    auto rows = List<Params>::New();
    for (const auto& unit : units) {
        // Must be read before `Add`, because the count is no longer 0 afterwards.
        const bool isFirst = rows.Count() == 0;
        rows.Add({.IsFirstInList = needHeader && isFirst, .CurrentUnit = unit, .Filter = filter,
                  .ItemUsageType = Params::UsageType::UnitInfo, .LoadLocations = loadLocation,
                  .CooperativeAttackId = unit->CooperativeAttackId});
        // The total covers the whole list and doesn't depend on `needHeader`. For three units
        // there are three rows, and the first also carries all three units. An empty list gives no
        // rows, so no total either.
        if (isFirst) rows[0].TroopsParameters = {.Owner = TroopsOwnerType::Foreign, .Units = units};
    }
    return rows;
}

/// For new members, a tap on the row does nothing.
UnitHelper::Params UnitHelper::GetTotalTroopsRow(const Units& units, int64_t locationId, bool isLowRank,
                                                 TroopsFilterCategories filter) {
    // New members get the total of their own troops only. For others, the units of all owners
    // count if they are in the target sector.
    const auto visibleUnits = isLowRank ? GetOwnUnits(units) : units.Where(UnitIs::InTargetSector);
    // The target is derived from the location, while the rows in `GetOnlyOwnTroopsInSector` use
    // the player's id.
    return {.TargetId = LocationNoteManager::TargetIdOf(locationId),
            .IsFirstInList = true,
            .IsUnclickable = isLowRank,
            .TroopsParameters =
                Params::GeneralTroopsParameters{.Owner = TroopsOwnerType::Foreign, .Units = visibleUnits},
            .Filter = filter};
}

/// Creates the rows for the player's own troops at home: in the base, in the bunker, and missiles. The base and a
/// working bunker have a row even if they are empty.
List<UnitHelper::Params> UnitHelper::GetOnlyOwnTroopsInSector(const UserReadGuard& user) {
    auto rows = List<Params>::New();
    // The order of this list is the order of the rows on the screen.
    for (const auto filter : {ThisUserAll, ThisUserInBunker, ThisUserMissilesInSector}) {
        const auto troops = TroopsFilterHelper::GetFilteredTroops(user, filter, {});
        // A bunker that isn't active can still get a row, but only if there are troops in it. For
        // example, with an empty base, an empty inactive bunker and some missiles, the result is
        // two rows: base and missiles.
        const bool isShownIfEmpty =
            filter == ThisUserAll || (filter == ThisUserInBunker && user.Sector().HasActiveBunker());
        if (!isShownIfEmpty && troops.IsNullOrEmpty()) continue;
        // `troops` can be null or empty here for the base and an active bunker, so code that reads
        // the row must cope with both.
        rows.Add({.TargetId = user.Id(),
                  .TroopsParameters = Params::GeneralTroopsParameters{.Troops = troops},
                  .Filter = filter});
    }
    return rows;
}

UnitHelper::Units UnitHelper::GetAllyUnits(const Units& units) {
    if (!units) return nullptr;
    // The `UnitIs::TroopsPayload` condition has to stay in the first filter, because the second
    // one dereferences the payload. A payload with only a squad of generals and no troops is kept.
    return units
        .Where(UnitIs::InTargetSector && !UnitIs::ThisUser && UnitIs::TroopsPayload)
        .Where([](const Ref<Unit>& unit) { return unit->TroopsPayload->Troops || unit->TroopsPayload->GeneralsSquad; })
        .OrderBy(&Unit::UnitId);
}

UnitHelper::Units UnitHelper::GetOwnUnits(const Units& units) {
    // Unlike `GetAllyUnits`, this neither requires a payload nor sorts, so the units keep the
    // order of the input.
    return units ? units.Where(UnitIs::InTargetSector && UnitIs::ThisUser) : nullptr;
}

}
