// Generals who travel with units on the map.

#include "base/GetOrCreate.h"
#include "base/HashSet.h"
#include "core/Guarded.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/GetGeneralsByUserCmd.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/User.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

static constinit Logger Log("GeneralsWrapper");

using GeneralList = GeneralsWrapper::GeneralList;

static bool Has(const GeneralList& generals, int64_t id) {
    return generals.Any([&](const auto& general) { return general->Id == id; });
}

/// Returns true if the client needn't request the generals with these ids. This is the case if `known` contains exactly
/// these generals, or if there are no ids.
static bool IsUpToDate(const GeneralList& known, const List<int64_t>& ids) {
    if (ids.IsNullOrEmpty()) return true;
    return known && known.Count() == ids.Count() && ids.All([&](int64_t id) { return Has(known, id); });
}

GeneralList GeneralsWrapper::Get(const List<int64_t>& ids) const {
    auto generals = GeneralList::New();
    if (!ids) return generals;
    for (const int64_t id : ids)
        if (const auto general = Get(id)) generals.Add(general);
    return generals;
}

GeneralList GeneralsWrapper::GetUnitGenerals(const Unit& unit) const {
    if (unit.OwnerUserId != User().Id) return _generalsByUnit.GetValueOrDefault(New<UnitRef>(unit));
    if (!unit.TroopsPayload || !unit.TroopsPayload->HasNonSupportGenerals()) return nullptr;
    return Get(unit.TroopsPayload->GeneralsSquad->GeneralIds);
}

/// The player's own generals come from the player's state, and those of other players from the cache.
Dictionary<int64_t, GeneralList> GeneralsWrapper::GetUnitSupportGenerals(const Unit& unit) const {
    if (!unit.TroopsPayload || !unit.TroopsPayload->HasSupportGenerals()) return nullptr;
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
        if (!result->Generals.IsNullOrEmpty()) _generalsByUnit.Set(result->UnitRef, result->Generals);
        if (!result->SupportiveGenerals.IsNullOrEmpty())
            _supportGeneralsByUnit.Set(result->UnitRef, result->SupportiveGenerals);
    }
}

using IdsByUser = Dictionary<int64_t, List<int64_t>>;

/// Adds the generals that the unit's owner has sent with the unit to `idsToRequest`, unless the client already has all
/// of them. `known` contains the generals that the client has for this unit. It can be null.
static void AddUnknownGenerals(IdsByUser& idsToRequest, const Unit& unit, const GeneralList& known, int64_t ownUserId) {
    const auto& ids = unit.TroopsPayload->GeneralsSquad->GeneralIds;
    if (known) {
        // If the unit's generals have changed, request all of them again.
        if (!IsUpToDate(known, ids)) GetOrCreate(idsToRequest, unit.OwnerUserId).AddRange(ids);
        return;
    }
    // Request the generals of units that other players send to attack, occupy or reinforce something, because the
    // screens show them. The player's own generals are already in the player's state.
    const auto order = unit.TroopsPayload->Order;
    const bool isRequested =
        order == TroopsOrderId::Reinforcement || order == TroopsOrderId::Attack || order == TroopsOrderId::Occupation;
    if (isRequested && unit.OwnerUserId != ownUserId) GetOrCreate(idsToRequest, unit.OwnerUserId).AddRange(ids);
}

/// Adds the generals that other players have sent with the unit to `idsToRequest`, unless the client already has all of
/// them. `known` contains the generals that the client has, by the id of their owner. It can be null.
static void AddUnknownSupport(IdsByUser& idsToRequest, const Unit& unit, const Dictionary<int64_t, GeneralList>& known,
                              int64_t ownUserId) {
    const auto supportOfOthers = unit.TroopsPayload->SupportGenerals.Where(
        [&](const auto& support) { return support->OwnerId != ownUserId && support->Squad; });
    const bool areAllKnown = known && supportOfOthers.All([&](const auto& support) {
        return IsUpToDate(known.GetValueOrDefault(support->OwnerId), support->Squad->GeneralIds);
    });
    if (areAllKnown) return;
    for (const auto& support : supportOfOthers)
        if (support->Squad->GeneralIds)
            GetOrCreate(idsToRequest, support->OwnerId).AddRange(support->Squad->GeneralIds);
}

/// Removes the generals of units that no longer exist or no longer have generals.
void GeneralsWrapper::TryUpdateGenerals() {
    const auto features = Features();
    if (!features || !features->Generals->Enabled) return;
    const int64_t ownUserId = User().Id;
    auto idsToRequest = IdsByUser::New();
    auto keptGenerals = decltype(_generalsByUnit)::New();
    auto keptSupport = decltype(_supportGeneralsByUnit)::New();
    auto playerUnits = HashSet<Ref<const UnitRef>>::New();
    for (const auto& unit : Owner().Units().Get()) {
        const auto& payload = unit->TroopsPayload;
        if (!payload) continue;
        const Ref<const UnitRef> ref = New<UnitRef>(*unit);
        playerUnits.Add(ref);
        if (payload->HasNonSupportGenerals()) {
            const auto known = _generalsByUnit.GetValueOrDefault(ref);
            if (known) keptGenerals.Set(ref, known);
            AddUnknownGenerals(idsToRequest, *unit, known, ownUserId);
        }
        if (payload->HasSupportGenerals()) {
            const auto known = _supportGeneralsByUnit.GetValueOrDefault(ref);
            if (known) keptSupport.Set(ref, known);
            AddUnknownSupport(idsToRequest, *unit, known, ownUserId);
        }
    }
    // `playerUnits` contains all units that go to this player. So if the cache contains another unit that goes to the
    // player, this unit no longer exists. Remove its generals. The cache also contains units that go to other players.
    // Their generals were loaded together with a location of the map, so keep them.
    const auto wasLoadedWithLocation = [&](const Ref<const UnitRef>& ref) {
        return !playerUnits.Contains(ref) && ref->TargetUserId != ownUserId;
    };
    for (const auto& [ref, generals] : _generalsByUnit)
        if (wasLoadedWithLocation(ref)) keptGenerals.Set(ref, generals);
    for (const auto& [ref, generals] : _supportGeneralsByUnit)
        if (wasLoadedWithLocation(ref)) keptSupport.Set(ref, generals);
    _generalsByUnit = keptGenerals;
    _supportGeneralsByUnit = keptSupport;

    if (idsToRequest.Count() == 0 || !_request->CanSend()) return;
    Guarded(Log, "Failed to ask for generals",
            [&] { _request->Send(New<GetGeneralsByUserCmd>(idsToRequest)->SwitchNotifierToSyncMode()); });
}

}
