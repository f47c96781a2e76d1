#pragma once

#include "screens/forms/TroopsStates.h"

namespace vantrel {

class Location;
class Resources;
class UserReadGuard;

/// What a march is sent for, as lists show it.
VANTREL_ENUM(UnitOrderId, int32_t,
    None = -1, Robbery = 0, Occupation = 1, Reinforcement = 2, Intelligence = 3, Return = 4, Bunker = 5, Traiding = 6,
    Missile = 7, GeneralMonster = 8)

/// What lists say of marches, and of troops by the place where they are.
class UnitHelper {
public:
    using Params = TroopInSectorItemParams;
    using Units = List<Ref<Unit>>;

    /// The owner may be absent.
    static TroopsOwnerType GetTroopsOwnerType(TroopsFilterCategories filter, std::optional<int64_t> ownerId);
    /// Troops of single other players.
    static bool IsAllyTroopsCategory(TroopsFilterCategories filter);
    /// Troops of several owners together.
    static bool IsCommonCategory(TroopsFilterCategories filter);
    static String GetItemGeneralTitle(TroopsFilterCategories filter);
    static String GetHeaderText(TroopsFilterCategories filter);
    static String GetUnitEmptyText(TroopsFilterCategories filter, bool isFirstInList);
    static TroopsOrderId GetTroopsOrderIdByFilter(TroopsFilterCategories filter);

    /// At the end of its way, where the server decides.
    static bool IsPending(const Unit& unit) { return !String::IsNullOrEmpty(GetMovingUnitPendingStateTitle(unit)); }
    /// A key; "" when it isn't pending.
    static String GetMovingUnitPendingStateTitle(const Unit& unit);
    /// Throws for one that carries nothing.
    static UnitOrderId GetUnitOrderIdIndex(const Unit& unit);
    /// Its picture: who goes to a joint attack will attack.
    static UnitOrderId GetShownOrder(const Unit& unit);
    static UnitOrderId GetOrderIdIndex(TroopsOrderId order);
    /// "(yours)".
    static String GetUnitOwnerText(int64_t userId);
    /// It goes out, rather than comes to the player or home.
    static bool GetUnitDirectionType(const Unit& unit);
    static bool CheckIfCurrentUserIsATarrget(const Unit& unit);

    // Rows. One of each list says that it is its first.

    static List<Params> CreateAllyUnitsList(const Units& units, TroopsFilterCategories filter,
                                            const Action<>& loadLocation, bool needHeader);
    /// Of all troops in a tower or city.
    static Params GetEmitterGeneralTroopsCategory(const Units& units, int64_t locationId, bool isLowRang,
                                                  TroopsFilterCategories filter);
    static List<Params> GetOnlyOwnTroopsInSector(const UserReadGuard& user);

    // Of those that stay at a location. What is absent stays so.
    /// Of others, by their ids.
    static Units GetAllyUnits(const Units& units);
    static Units GetYoursAllyUnits(const Units& units);
};

}
