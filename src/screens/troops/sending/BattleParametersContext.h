#pragma once

#include "base/Limit.h"
#include "screens/troops/TroopsPowerInfo.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class MapPos;
enum class ResourceTypeId : int32_t;

/// The values of the selected troops: travel time, power, upkeep and capacity.
class TroopsBattleParametersContext : public Context {
    VANTREL_OBJECT(TroopsBattleParametersContext)
public:
    StringProperty FormattedTotalAttack, FormattedTotalDefence, FormattedTotalIntelligence;
    /// The travel time, or "??" if the position of the target isn't known.
    StringProperty Time;
    /// Values of the selected troops, each with its limit, for example "3/20". `TotalConsumption` is their upkeep.
    /// `TotalPower` is their power, and is empty if they don't go into the bunker. `TroopsCapacity` is the number of
    /// missiles, and is empty for other troops.
    StringProperty TotalConsumption, TotalPower, TroopsCapacity;
    BoolProperty ConsumptionVisibility, OverPowerLimit;
    /// True if the troops should go into the bunker, but the bunker is full.
    BoolProperty IsPowerLimitReached;
    /// True for a robbery of a player. `ResourceCapacity` then shows how many resources the troops can carry.
    BoolProperty IsRobbery;
    /// `ResourceCapacity` is the amount of resources that the troops can carry in a robbery, otherwise the number of
    /// troops. `ResourceCapacityTitle` is its label.
    StringProperty ResourceCapacity, ResourceCapacityTitle;
    /// A warning about stores that are already full. Stolen resources of these types would be lost.
    StringProperty FullStores;
    LongProperty TroopsCount;
    // Only for dynamic mines. `Capacity` is the amount of resources that the troops can carry. `ClampedCapacity` is the
    // amount that they will really get, because the mine may contain less. `FillingTime` is how long this takes.
    IntProperty Capacity, ClampedCapacity;
    StringProperty FillingTime;

    struct March {
        TroopsOrderId Order{};
        MapObjectTypeId TargetType{};
        int64_t TargetId = 0;
        int64_t StartId = 0;
        int64_t OwnerId = 0;
        std::optional<int32_t> TargetExternalSlotId = {};
        /// The position of the outpost that is the target. Null for all other targets.
        Ref<MapPos> TargetPosition = {};
        /// True if the troops move into the bunker or out of it.
        bool IsBunker = false;
        bool IsDynamicMine = false;
    };
    struct Params {
        Ref<TroopsPayload> Payload;
        /// True if some of the troops come from the bunker, which makes the travel time longer. Always false for a new
        /// joint attack: it has to wait for the troops of allies, so the extra time doesn't matter.
        bool HasBunkerTroops = false;
        double Consumption = 0;
        Limit ConsumptionLimit;
        TroopsPower Power;
        // The resources that are left in a dynamic mine, and how many of them the troops mine per hour. Unused for
        // other targets.
        double ResourceCount = 0;
        double MiningSpeed = 1;
        ResourceTypeId ResourceType{};
        /// Called if the position of the target isn't known yet. Requests the missing locations from the server.
        Action<> LoadLocations;
    };
    void Set(const March& march);
    void RefreshParameters(const UserReadGuard& user, const Params& params);
    /// Returns a text with the upkeep and its limit, for example "5/20" or "25/20, over the limit".
    static String UpkeepWithin(double upkeep, const Limit& limit);
    /// Returns the travel time from the last refresh, or null if it isn't known.
    std::optional<TimeSpan> TroopsTravelTime() const noexcept { return _travelTime; }

private:
    /// Returns the travel time, or null if the position of the target isn't known. Throws an exception if the player's
    /// base isn't on the map.
    std::optional<TimeSpan> GetTroopsTravelTime(const UserReadGuard& user, const Params& params) const;
    void ShowBunkerLimit(const UserReadGuard& user, const Troops& troops);
    void ShowMiningCapacity(const UserReadGuard& user, const Troops& troops, const Params& params);

    March _march;
    std::optional<TimeSpan> _travelTime;
};

}
