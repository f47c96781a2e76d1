// Generals who travel with units on the map.

#include "base/HashSet.h"
#include "core/Guarded.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/GetGeneralsByUserCmd.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/User.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

static constinit Logger Log("GeneralsWrapper");

using GeneralList = GeneralsWrapperReadOnly::GeneralList;

static bool Has(const GeneralList& generals, int64_t id) {
    return generals.Any([&](const auto& general) { return general->Id == id; });
}

/// Returns true if `known` contains exactly the generals with these ids.
static bool IsActual(const GeneralList& known, const List<int64_t>& ids) {
    // A squad without ids needs no request, so it counts as up to date whatever `known` contains.
    if (ids.IsNullOrEmpty()) return true;
    // Because the counts are equal, checking one direction is enough as long as `ids` has no
    // duplicates. Known generals 1 and 2 fail against the single id 1 by count, and against 1 and
    // 3 because 3 is missing.
    return known && known.Count() == ids.Count() && ids.All([&](int64_t id) { return Has(known, id); });
}

// Leaves out ids whose general isn't found, so the result can be shorter than `ids`. Null ids give
// an empty list, not null.
GeneralList GeneralsWrapperReadOnly::Get(const List<int64_t>& ids) const {
    auto generals = GeneralList::New();
    if (!ids) return generals;
    for (const int64_t id : ids)
        if (const auto general = Get(id)) generals.Add(general);
    return generals;
}

// For a unit of another player, looks in the table that `UpdateGenerals()` fills. For the player's
// own unit, resolves the ids in its payload instead, so no answer from the server is needed.
GeneralList GeneralsWrapperReadOnly::GetUnitGenerals(const Unit& unit) const {
    if (unit.OwnerUserId != User().Id) return _generalsByUnit.GetValueOrDefault(New<UnitRef>(unit));
    if (!unit.TroopsPayload || !unit.TroopsPayload->HasNonSupportGenerals()) return nullptr;
    return Get(unit.TroopsPayload->GeneralsSquad->GeneralIds);
}

/// Returns the generals who travel with this unit to support it, by their owner. The server sends the generals of other
/// players. Those of this player are already known.
Dictionary<int64_t, GeneralList> GeneralsWrapperReadOnly::GetUnitSupportGenerals(const Unit& unit) const {
    if (!unit.TroopsPayload || !unit.TroopsPayload->HasSupportGenerals()) return nullptr;
    // Works on a copy, because `Set()` below would otherwise write this player's generals into the
    // stored table.
    auto generals = _supportGeneralsByUnit.GetValueOrDefault(New<UnitRef>(unit)).Clone();
    for (const auto& supportSquad : unit.TroopsPayload->SupportGenerals) {
        if (supportSquad->OwnerId != User().Id || !supportSquad->Squad || !supportSquad->Squad->GeneralIds) continue;
        if (!generals) generals = Dictionary<int64_t, GeneralList>::New();
        generals.Set(supportSquad->OwnerId, Get(supportSquad->Squad->GeneralIds));
    }
    return generals;
}

void GeneralsWrapper::UpdateGenerals(const List<Ref<GeneralsResultDto>>& results) {
    for (const auto& result : results) {
        // An empty answer leaves the existing entry alone. Generals are forgotten in
        // `TryUpdateGenerals()`, not here.
        if (!result->Generals.IsNullOrEmpty()) _generalsByUnit.Set(result->UnitRef, result->Generals);
        if (!result->SupportiveGenerals.IsNullOrEmpty())
            _supportGeneralsByUnit.Set(result->UnitRef, result->SupportiveGenerals);
    }
}

// Rebuilds both tables from the current units and collects the ids of missing or outdated generals
// by owner, so that one request covers all units. Outdated generals stay in the tables until
// `UpdateGenerals()` replaces them.
void GeneralsWrapper::TryUpdateGenerals() {
    const auto features = Features();
    if (!features || !features->Generals->Enabled) return;
    const int64_t userId = User().Id;
    auto unknown = Dictionary<int64_t, List<int64_t>>::New();
    const auto ask = [&](int64_t ownerId, const List<int64_t>& ids) {
        // `asked` refers to the entry in `unknown`, so the new list is stored there. Several units
        // of one owner add their ids to the same list.
        auto& asked = unknown.GetOrAdd(ownerId);
        if (!asked) asked = List<int64_t>::New();
        asked.AddRange(ids);
    };
    // Forget the generals of units that are gone or travel without generals now.
    auto generalsByUnit = decltype(_generalsByUnit)::New();
    auto supportByUnit = decltype(_supportGeneralsByUnit)::New();
    auto units = HashSet<Ref<const UnitRef>>::New();
    for (const auto& unit : Owner().Units().Get()) {
        const auto& payload = unit->TroopsPayload;
        if (!payload) continue;
        const Ref<const UnitRef> ref = New<UnitRef>(*unit);
        // Units without generals are added too. Otherwise the last loop would take them for units
        // that aren't in the list and could restore the entry that is dropped here.
        units.Add(ref);
        if (payload->HasNonSupportGenerals()) {
            const auto& ids = payload->GeneralsSquad->GeneralIds;
            const auto known = _generalsByUnit.GetValueOrDefault(ref);
            const bool isShown = payload->Order == TroopsOrderId::Reinforcement ||
                                 payload->Order == TroopsOrderId::Attack || payload->Order == TroopsOrderId::Occupation;
            if (known) generalsByUnit.Set(ref, known);
            // Known generals are requested again if the ids have changed, whatever the order of
            // the unit. Unknown ones are requested only for the three orders above and only for
            // units of other players.
            if (known ? !IsActual(known, ids) : isShown && unit->OwnerUserId != userId) ask(unit->OwnerUserId, ids);
        }
        if (payload->HasSupportGenerals()) {
            const auto known = _supportGeneralsByUnit.GetValueOrDefault(ref);
            if (known) supportByUnit.Set(ref, known);
            // This player's own squads are left out, because `GetUnitSupportGenerals()` adds them
            // from the payload.
            const auto others = payload->SupportGenerals.Where(
                [&](const auto& support) { return support->OwnerId != userId && support->Squad; });
            const bool isActual = known && others.All([&](const auto& support) {
                return IsActual(known.GetValueOrDefault(support->OwnerId), support->Squad->GeneralIds);
            });
            if (isActual) continue;
            // One outdated squad causes a request for the squads of all other owners, because
            // `UpdateGenerals()` replaces the whole entry of the unit. Asking for a single owner
            // could lose the others.
            for (const auto& support : others)
                if (support->Squad->GeneralIds) ask(support->OwnerId, support->Squad->GeneralIds);
        }
    }
    // Keep the generals of units that travel to other players. They come with requests about places on the map.
    for (const auto& [ref, generals] : _generalsByUnit)
        if (!units.Contains(ref) && ref->TargetUserId != userId) generalsByUnit.Set(ref, generals);
    // The tables are replaced only now, because the loops above still read the old ones.
    _generalsByUnit = generalsByUnit;
    _supportGeneralsByUnit = supportByUnit;

    // The cleaned tables are kept even if no request can be sent. Missing ids aren't marked as
    // requested, so the next call finds them again.
    if (unknown.Count() == 0 || !_request->CanSend()) return;
    Guarded(Log, "Failed to ask for generals",
            [&] { _request->Send(New<GetGeneralsByUserCmd>(unknown)->SwitchNotifierToSyncMode()); });
}

}
