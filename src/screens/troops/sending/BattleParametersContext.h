#pragma once

#include "base/Limit.h"
#include "screens/troops/TroopsPowerInfo.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class MapPos;
enum class ResourceTypeId : int32_t;

/// What an army is up to: its way, its strength, its upkeep and its load.
class TroopsBattlePrametersContext : public SimpleContext {
    VANTREL_OBJECT(TroopsBattlePrametersContext)
public:
    StringProperty FormatedTotalAttack, FormatedTotalDefense, FormatedTotalIntelligence;
    /// Of the way there; "??" when the place isn't known.
    StringProperty Time;
    /// Of what is allowed.
    StringProperty TotalConsumption, TotalPower, TroopsCapacity;
    BoolProperty ConsumptionVisibility, OverPowerLimit;
    /// The bunker is full.
    BoolProperty IsPowerLimitReached;
    /// They rob a player: what they carry matters.
    BoolProperty IsRobbery;
    /// What robbers carry, or the number of troops, and what that is.
    StringProperty ResourceCapacity, ResourceCapacityTitle;
    /// What robbers would bring home in vain, as things are.
    StringProperty FullStores;
    LongProperty TroopsCount;
    // Of a dynamic mine: what they can carry, at most what there is, and how long that takes.
    IntProperty Capacity, ClampedCapacity;
    StringProperty FillingTime;

    struct March {
        TroopsOrderId Order{};
        MapObjectTypeId TargetType{};
        int64_t TargetId = 0;
        int64_t StartId = 0;
        int64_t OwnerId = 0;
        std::optional<int32_t> TargetExternalSlotId = {};
        /// Of a building outside, away from its owner's base.
        Ref<MapPos> TargetPosition = {};
        /// Into the bunker or out of it.
        bool IsBunker = false;
        bool IsDynamicMine = false;
    };
    struct Params {
        Ref<TroopsPayload> Payload;
        /// Some of them have to leave the bunker first.
        bool HasBunkerTroops = false;
        double Consumption = 0;
        Limit ConsumptionLimit;
        TroopsPower Power;
        // Of a dynamic mine.
        double ResourceCount = 0;
        double MiningSpeed = 1;
        ResourceTypeId ResourceType{};
        /// Asks for places that aren't known.
        Action<> LoadLocations;
    };
    void Set(const March& march);
    void RefreshParameters(const UserReadGuard& user, const Params& params);
    /// With a word when it is too much.
    static String UpkeepWithin(double upkeep, const Limit& limit);
    /// As of the last refresh; absent when it isn't known.
    std::optional<TimeSpan> TroopsTravelTime() const noexcept { return _travelTime; }

private:
    /// Throws when the player has no place on the map.
    std::optional<TimeSpan> GetTroopsTravelTime(const UserReadGuard& user, const Params& params) const;

    March _march;
    std::optional<TimeSpan> _travelTime;
};

}
