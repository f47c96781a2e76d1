/*
 * Gives read and write access to the tower data inside the player's alliance. The getters go
 * through `Data()`, which may be null, and fall back to null, 0 or an empty dictionary. The
 * setters go through `MutableData()`, which creates the data on first use, so a value set before
 * any tower data exists is kept.
 */
#include "model/alliance/AllianceTowerWrapper.h"

#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceTowerData.h"
#include "model/alliance/AllianceUserTroopsStats.h"

namespace vantrel {

Ref<AllianceTowerData> AllianceTowerWrapper::Data() const {
    return Alliance() ? Alliance()->GameData->TowerData : nullptr;
}

List<int64_t> AllianceTowerWrapper::OccupiedTowerIds() const { return Data() ? Data()->OccupiedTowerIds : nullptr; }

List<int64_t> AllianceTowerWrapper::MembersPermittedToReturnTowerTroops() const {
    return Data() ? Data()->MembersPermittedToReturnTowerTroops : nullptr;
}

List<int64_t> AllianceTowerWrapper::MembersPermittedToReturnTowerTroopsFromSlots() const {
    return Data() ? Data()->MemberPermittedToReturnTroopsFromSlots : nullptr;
}

double AllianceTowerWrapper::OccupiedTerritoryPure() const { return Data() ? Data()->OccupiedTerritoryPure : 0; }

Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>
AllianceTowerWrapper::TowerUserTroopsStats() const {
    const auto data = Data();
    // The empty dictionary is new and is not stored in the alliance, so entries added to it are
    // lost. `decltype` doesn't evaluate its operand, so `data` may be null here.
    return data && data->TowerUserTroopsStats ? data->TowerUserTroopsStats
                                              : decltype(data->TowerUserTroopsStats)::New();
}

// Requires that the player has an alliance. `data` must stay a reference: the assignment then
// fills the field in `GameData`, and later calls of `Data()` find the new object.
AllianceTowerData& AllianceTowerWrapper::MutableData() {
    auto& data = Alliance()->GameData->TowerData;
    if (!data) data = New<AllianceTowerData>();
    return *data;
}

void AllianceTowerWrapper::SetMembersPermittedToReturnTowerTroops(const List<int64_t>& userIds) {
    MutableData().MembersPermittedToReturnTowerTroops = userIds;
}

void AllianceTowerWrapper::SetMembersPermittedToReturnTowerTroopsFromSlots(const List<int64_t>& userIds) {
    MutableData().MemberPermittedToReturnTroopsFromSlots = userIds;
}

void AllianceTowerWrapper::SetTowerUserTroopsStats(
    const Dictionary<int64_t, Dictionary<int64_t, Ref<AllianceUserTroopsStats>>>& stats) {
    MutableData().TowerUserTroopsStats = stats;
}

}
