#pragma once

#include "base/String.h"
#include "base/TimeSpan.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class RaidLocation;
class RefreshableContext;
class UnitSendCmd;
class UserNote;
class UserPrize;
class UserReadGuard;
enum class RaidLocationTypeId : int32_t;
struct RaidOutlook;
template <class T>
class Property;

/// Functions for locations on the map: texts, checks and actions that several screens need.
class LocationsHelper {
public:
    /// Returns the coordinates as text, for example "12 : 30". If the position is null, the text contains "??".
    static String GetMapPosString(const Ref<const MapPos>& pos);
    static String GetMapPosString(const String& x, const String& y);
    /// Returns a text about how the player's army would do at this location, for example "Your whole army: few losses".
    static String GetGarrisonText(const RaidLocation& location, const RaidOutlook& outlook);
    /// Returns the name of a location, or "" if `note` is null.
    static String GetLocationName(const Ref<const LocationNote>& note);
    /// Returns the name of the picture of a mine. It consists of the kind and the level minus 1, for example "0_2" for
    /// kind 0 and level 3.
    static String GetMineLevelTypeIndex(int32_t kind, int32_t level);

    static int32_t GetTowerInfluenceRadius(int32_t level);
    static int32_t GetTowerDefenceBonus(int32_t level) { return level * DefBonusPerLevel; }
    /// Returns the time until the server's next day starts.
    static TimeSpan GetTimeLeftToNextDay(const UserReadGuard& user);

    /// Returns the reward for winning a location of a story, or null for other locations.
    static Ref<const UserPrize> GetStoryReward(const RaidLocation& location);
    /// Returns true if the player can still fight at this location, because it hasn't been won yet.
    static bool IsAvailable(const Ref<RaidLocation>& location);
    /// Returns how many raid locations the player can still win. If `isFuture` is true, counts only future locations,
    /// where only troops of the future city can fight. Otherwise counts only the other locations.
    static int32_t CountRaids(const UserReadGuard& user, bool isFuture);
    /// Opens the radar's list of raid locations. If the player has no radar, moves the map to the raid location with
    /// the weakest enemies instead. Prefers locations of at least `minLevel`.
    static void OpenRaids(int32_t minLevel = 0);

    // A dynamic mine has a limited amount of resources. Both overloads return how much of it is left, or 0 for other
    // locations.
    static double GetMineResourcesCount(const Ref<Location>& location);
    static double GetMineResourcesCount(const Ref<const LocationNote>& note);
    /// Checks whether the player's level is within the range that may attack the mine. If it isn't, informs the player.
    static bool ValidateMineAttackerLevel(const UserRef<Location>& location, int64_t locationId);
    /// Calls `collect` and returns true if the stores have room for everything that the mine has produced. Otherwise
    /// asks the player whether to collect only a part, and returns false.
    static bool CollectFromMine(const Location& mine, const Action<>& collect);
    /// Returns a command that calls the player's troops home from a dynamic mine, with the resources that they have
    /// collected there. Returns null if the player has no troops in this mine.
    static Ref<UnitSendCmd> CollectResourcesFromDynamicMine(int64_t locationId);

    /// Opens the screen for sending troops to a target or calling them home from there.
    static void Send(std::optional<int64_t> targetId, TroopsFilterCategories filterCategory, TroopsOrderId orderId);
    /// Requests the public data (notes) of the locations that the radar finds, and then refreshes the screen. Does
    /// nothing if the last request was less than 30 seconds ago.
    static void LoadNotes(const Ref<RefreshableContext>& screen, Property<bool>& isLoading);
    /// Requests the data of these locations, except those that were already requested within the last `updateTimeout`.
    /// Returns false if this leaves no locations. Otherwise calls `onAnswer` after the server has answered.
    static bool LoadIfNeeded(const List<int64_t>& locationIds, TimeSpan updateTimeout, Action<> onAnswer);

    // Both overloads return the troops that are stationed in a tower or city. They take the troops of other players
    // from the location's record (`units`), and the player's own troops from the player's state, which is more recent.
    static List<Ref<Unit>> PrepareLocationUnitsForClient(const UserReadGuard& user, const List<Ref<Unit>>& units,
                                                         int64_t locationId);
    static List<Ref<Unit>> PrepareLocationUnitsForClient(const UserReadGuard& user, const Ref<Location>& location);
    /// Returns the number of all troops in a location.
    static int64_t GetTroopsAmount(const UserReadGuard& user, const Ref<Location>& location);
    /// Returns true if the player has troops or a general in the location.
    static bool HasOwnUnits(const UserReadGuard& user, int64_t locationId);
    /// Returns true if the player's rank in the alliance is too low to see the troops of other members in a tower or an
    /// alliance city.
    static bool SeesOnlyOwnTroops(const UserReadGuard& user);

    // The next two functions return the rows that list the troops in a tower or an alliance city. They return null if
    // there are no troops.
    static List<TroopInSectorItemParams> GetTowerGarrisonUnitsList(const UserReadGuard& user,
                                                                   const Ref<Location>& location,
                                                                   const Action<>& loadLocation);
    static List<TroopInSectorItemParams> GetAllianceCityGarrisonUnitsList(const UserReadGuard& user,
                                                                          const List<Ref<Unit>>& units,
                                                                          int64_t locationId);

private:
    /// Defence bonus in percent for each level of a tower.
    static constexpr int32_t DefBonusPerLevel = 5;

    static List<TroopInSectorItemParams> GetLocationGarrisonUnitsList(const UserReadGuard& user,
                                                                      const List<Ref<Unit>>& units, int64_t locationId,
                                                                      const Action<>& loadLocation, bool isTower);
};

/// Functions that select the picture of a raid location.
class RaidLocationTypeIdExtension {
public:
    static int32_t GetSpriteId(RaidLocationTypeId id);
    static String GetRaidLocationSpriteName(RaidLocationTypeId id, bool isDestroyed, bool isStoryMission,
                                            bool isAttacking, bool isFutureLocation);
    static String GetRaidLocationSpriteName(const RaidLocation& location);
};

}
