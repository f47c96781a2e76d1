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
template <class T>
class Property;

/// What screens say of places on the map, and do with them.
class LocationsHelper {
public:
    /// "12 : 30", with "??" for an absent one.
    static String GetMapPosString(const Ref<const MapPos>& pos);
    static String GetMapPosString(const String& x, const String& y);
    /// "Garrison: weak", beside the player's own army.
    static String GetGarrisonText(const RaidLocation& location);
    /// "" for an absent one.
    static String GetLocationName(const Ref<const LocationNote>& note);
    /// The picture of a mine: "0_2".
    static String GetMineLevelTypeIndex(int32_t kind, int32_t level);

    static int32_t GetTowerInfluenceRadius(int32_t level);
    static int32_t GetTowerDefenceBonus(int32_t level) { return level * DefBonusPerLevel; }
    /// Until the server's next day.
    static TimeSpan GetTimeLeftToNextday(const UserReadGuard& user);

    /// What who wins a story's location gets; null for any other.
    static Ref<const UserPrize> GetStoryReward(const RaidLocation& location);
    /// It can be attacked.
    static bool IsAvailable(const Ref<RaidLocation>& location);
    /// So many are in the radar's list of them.
    static int32_t CountRaids(const UserReadGuard& user, bool isFuture);
    /// Their list. Who has no radar yet finds his first ones on the map.
    static void OpenRaids();

    // What is left in a dynamic mine; 0 for anything else.
    static double GetMineResourcesCount(const Ref<Location>& location);
    static double GetMineResourcesCount(const Ref<const LocationNote>& note);
    /// Whether the player's level allows him to attack it; he is told why not.
    static bool ValidateMineAttackerLevel(const UserRef<Location>& location, int64_t locationId);
    /// False when there is no room for what the mine has brought: the player is asked whether he does without the rest.
    static bool CollectFromMine(const Location& mine, const Action<>& collect);
    /// Calls the player's troops home with what they have mined. Absent when they have left by now.
    static Ref<UnitSendCmd> CollectResourcesFromDynamicMine(int64_t locationId);

    /// Opens the screen to send troops there, or home from there. The id is that of a target.
    static void Send(std::optional<int64_t> targetId, TroopsFilterCategories filterCategory, TroopsOrderId orderId);
    /// Fetches the notes of what the radar finds, and refreshes the screen then; not again within some time.
    static void LoadNotes(const Ref<RefreshableContext>& screen, Property<bool>& isLoading);
    /// Fetches those that weren't asked for within the timeout. True when there are any.
    static bool LoadIfNeeded(const List<int64_t>& locationIds, TimeSpan updateTimeout, Action<> onAnswer);

    // Who stays in a tower or city. The player's own units are those of his state, not of the location's.
    static List<Ref<Unit>> PrepareLocationUnitsForClient(const UserReadGuard& user, const List<Ref<Unit>>& units,
                                                         int64_t locationId);
    static List<Ref<Unit>> PrepareLocationUnitsForClient(const UserReadGuard& user, const Ref<Location>& location);
    /// Of all who stand there.
    static int64_t GetTroopsAmount(const UserReadGuard& user, const Ref<Location>& location);
    /// Whether anybody of the player's stands there, if only a general.
    static bool HasOwnUnits(const UserReadGuard& user, int64_t locationId);

    // The same as rows. Absent without any.
    static List<TroopInSectorItemParams> GetEmitterGarrisonUnitsList(const UserReadGuard& user,
                                                                     const Ref<Location>& location,
                                                                     const Action<>& loadLocation);
    static List<TroopInSectorItemParams> GetAllianceCityGarrisonUnitsList(const UserReadGuard& user,
                                                                          const List<Ref<Unit>>& units,
                                                                          int64_t locationId);

private:
    /// Points for each level of a tower.
    static constexpr int32_t DefBonusPerLevel = 5;

    static List<TroopInSectorItemParams> GetLocationGarrisonUnitsList(const UserReadGuard& user,
                                                                      const List<Ref<Unit>>& units, int64_t locationId,
                                                                      const Action<>& loadLocation, bool isEmitter);
};

/// Pictures of raid locations.
class RaidLocationTypeIdExtension {
public:
    static int32_t GetSpriteId(RaidLocationTypeId id);
    static String GetRaidLocationSpriteName(RaidLocationTypeId id, bool isDestroyed, bool isStoryMission,
                                            bool isAttacking, bool isFutureLocation);
    static String GetRaidLocationSpriteName(const RaidLocation& location);
};

}
