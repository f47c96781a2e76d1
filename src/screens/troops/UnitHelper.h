#pragma once

#include "screens/forms/TroopsStates.h"

namespace vantrel {

class Location;
class Resources;
class UserReadGuard;

/// The purpose of a march, as shown in lists.
VANTREL_ENUM(UnitOrderId, int32_t,
    None = -1, Robbery = 0, Occupation = 1, Reinforcement = 2, Intelligence = 3, Return = 4, Bunker = 5, Trading = 6,
    Missile = 7, GeneralMonster = 8)

/// Functions for lists of marches, and for lists of troops by location.
class UnitHelper {
public:
    using Params = TroopInSectorItemParams;
    using Units = List<Ref<Unit>>;

    /// Returns `Own` if `ownerId` is the player, or if the category contains only the player's troops. Otherwise
    /// returns `Foreign`.
    static TroopsOwnerType GetTroopsOwnerType(TroopsFilterCategories filter, std::optional<int64_t> ownerId);
    /// Returns true if the troops of this category belong to a single other player.
    static bool IsAllyTroopsCategory(TroopsFilterCategories filter);
    /// Returns true if the troops of this category belong to several players.
    static bool IsCommonCategory(TroopsFilterCategories filter);
    static String GetItemGeneralTitle(TroopsFilterCategories filter);
    static String GetHeaderText(TroopsFilterCategories filter);
    static String GetUnitEmptyText(TroopsFilterCategories filter, bool isFirstInList);
    static TroopsOrderId GetTroopsOrderIdByFilter(TroopsFilterCategories filter);

    /// Returns true if the march has just reached its target or must turn back, but the server hasn't confirmed this
    /// yet.
    static bool IsPending(const Unit& unit) { return !String::IsNullOrEmpty(GetMovingUnitPendingStateTitle(unit)); }
    /// Returns the key of the text that says what the server still has to confirm. Returns "" if IsPending() is false.
    static String GetMovingUnitPendingStateTitle(const Unit& unit);
    /// Returns the purpose of a march. Throws an exception if the march carries nothing.
    static UnitOrderId GetUnitOrderIdIndex(const Unit& unit);
    /// Returns the purpose that selects the picture of the march. Troops on their way to a joint attack are shown as
    /// attackers.
    static UnitOrderId GetShownOrder(const Unit& unit);
    static UnitOrderId GetOrderIdIndex(TroopsOrderId order);
    /// Returns a label that says whether the troops belong to the player, for example "(your troops)".
    static String GetUnitOwnerText(int64_t userId);
    /// Returns true if the march leaves the player's base. Returns false if it goes to the player's base or returns
    /// home.
    static bool GetUnitDirectionType(const Unit& unit);
    static bool IsCurrentUserTarget(const Unit& unit);
    /// Returns true if the player's shield will still be active when these enemies arrive.
    static bool IsHeldOff(const UserReadGuard& user, const Unit& unit);
    /// Returns true if enemies are on their way to attack the player. Ignores scouts, attacks that are still hidden
    /// from the player, and robbers that the player's shield will hold off.
    static bool IsThreat(const UserReadGuard& user, const Ref<Unit>& unit);
    /// Returns the unit that arrives next. Ignores units that have just arrived. Returns null if no unit is moving.
    static Ref<Unit> FindNextArrival(const Units& units);

    // The following functions create the rows of a list. The first row of each list is marked.

    static List<Params> CreateAllyUnitsList(const Units& units, TroopsFilterCategories filter,
                                            const Action<>& loadLocation, bool needHeader);
    /// Returns a row with the total of all troops in a tower or an alliance city. `isLowRank` is true for new members
    /// of the alliance, who see only their own troops.
    static Params GetTotalTroopsRow(const Units& units, int64_t locationId, bool isLowRank,
                                    TroopsFilterCategories filter);
    static List<Params> GetOnlyOwnTroopsInSector(const UserReadGuard& user);

    // `GetAllyUnits` returns the troops of other players that are stationed at a location, sorted by their ids.
    // `GetOwnUnits` returns the player's own troops there. Both return null if `units` is null.
    static Units GetAllyUnits(const Units& units);
    static Units GetOwnUnits(const Units& units);
};

}
