#pragma once

#include "screens/troops/TroopsFilterHelper.h"

namespace vantrel {

class Troops;
enum class MapObjectTypeId : int32_t;
enum class TroopsGroupId : int32_t;
enum class UnitOrderId : int32_t;

/// Returns texts for marches and lists of troops. Functions whose names end with "Title" return the key of a localized
/// text, or "" if there is no title.
class TroopsLocalizationHelper {
public:
    static String GetOrderIdTitle(TroopsOrderId order);
    /// Returns the title of an order for this type of target. For raid locations, the title is "Attack" or "Defend".
    static String GetOrderIdTitle(TroopsOrderId order, MapObjectTypeId target);
    /// Returns the title of the screen for sending troops. `isOwner` is true if the player owns the troops. `isForward`
    /// is true if they leave the player's base, and false if they are called back.
    static String GetOrderIdTitle(TroopsOrderId order, MapObjectTypeId target, bool isOwner, bool isCooperativeAttack,
                                  bool isForward, TroopsSendingFormStates state);
    static String GetMovingUnitOrderIdTitle(const Unit& unit);
    static String GetTroopsInfoTitle(TroopsFilterCategories filter, const Ref<Unit>& unit,
                                     std::optional<int64_t> targetId, bool isDynamicMine);
    static String GetTroopsGroupIdTitle(TroopsGroupId group);
    /// Returns the key of the text that replaces an empty list of troops.
    static String GetEmptyListText(std::optional<TroopsFilterCategories> filter);

    // The following functions return localized titles of marches. They contain a placeholder for the name of the
    // target. They return "" if there is no title.

    struct UserTarget {
        bool IsOwner, IsTarget, IsExternalSlot, IsCooperativeAttack;
    };
    static String GetUserOrderText(UnitOrderId order, const UserTarget& target);
    static String GetMineLocationOrderText(UnitOrderId shownOrder, bool isDynamicMine, TroopsOrderId order);
    static String GetRaidLocationOrderText(UnitOrderId order, bool isFutureInfestation);
    static String GetTowerLocationOrderText(UnitOrderId order, bool isCooperativeAttack);
    static String GetAllianceCityOrderText(UnitOrderId order, bool isCooperativeAttack);
    static String GetGeneralToMonsterOrderText(UnitOrderId order);
    static String GetTradingUnitInfoText(const Unit& unit, bool isOwner);
};

/// Rules about what lists of troops show and which actions they allow.
class TroopsInfoHelper {
public:
    /// Returns the key of the text for an empty list.
    static String GetTroopsListEmptyText(bool isSelectable, TroopsFilterCategories filter,
                                         const List<TroopsKindId>& kinds);
    static String GetBunkerTroopsListEmptyText(const List<TroopsKindId>& kinds);
    static bool CheckIfUnitCompoundCanBeChanged(TroopsFilterCategories filter, std::optional<int64_t> ownerId);
    static bool GetSendButtonVisibility(TroopsFilterCategories filter, std::optional<int64_t> targetId) {
        return filter == TroopsFilterCategories::ThisUserInBunker || targetId < 0;
    }
    static bool GetTroopsInfoHeaderVisibility(TroopsFilterCategories filter);
    /// Returns the kind of troops for an entry of the drop-down list. The first entry stands for all kinds.
    static TroopsKindId GetKindIdFilterIndex(int32_t index);
    static bool CheckIfBunkerIsEmpty(const UserReadGuard& user);
    /// Returns true if all troops belong to the given groups. Returns false if there are no troops.
    static bool CheckTroopsBelongsToGroups(const Ref<Troops>& troops, const List<TroopsGroupId>& groups);
    /// Returns the position of a target on the map, or null if it isn't known. If `type` is `RaidLocation`, `id` is the
    /// id of the raid location. Otherwise a positive id belongs to a player, and a negative one to another location.
    static Ref<const MapPos> GetMapPos(const UserReadGuard& user, MapObjectTypeId type, int64_t id);
};

VANTREL_ENUM(TroopCategory, int32_t, Regular = 0, Strategy = 1, Red = 2, Mutant = 3)

/// Functions for rows that show troops.
class TroopsItemHelper {
public:
    static TroopCategory GetTroopType(int32_t typeId);
    /// Returns the player's troops in a tower. Only includes the types that can be converted into mutants.
    static TroopsFilterHelper::TypeCounts GetTroopsInTower(const UserReadGuard& user, int64_t towerId);
};

}
