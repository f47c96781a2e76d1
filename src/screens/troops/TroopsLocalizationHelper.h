#pragma once

#include "screens/troops/TroopsFilterHelper.h"

namespace vantrel {

class Troops;
enum class TroopsGroupId : int32_t;
enum class UnitOrderId : int32_t;

/// What marches and lists of troops are called. What ends with "Title" gives a key, or "".
class TroopsLocalizationHelper {
public:
    static String GetOrderIdTitle(TroopsOrderId order);
    /// Of the screen that sends them.
    static String GetOrderIdTitle(TroopsOrderId order, bool isOwner, bool isCooperativeAttack, bool isForward,
                                  TroopsSendingFormStates state);
    static String GetMovingUnitOrderIdTitle(const Unit& unit);
    static String GetTroopsInfoTitle(TroopsFilterCategories filter, const Ref<Unit>& unit,
                                     std::optional<int64_t> targetId, bool isDynamicMine);
    static String GetTroopsGroupIdTitle(TroopsGroupId group);
    static String GetEmptyListText(std::optional<TroopsFilterCategories> filter);

    // Titles of marches, already in the player's language, with a place for the name of the target; "" where there is
    // none.

    struct UserTarget {
        bool IsOwner, IsTarget, IsExternalSlot, IsCooperativeAttack;
    };
    static String GetUserOrderText(UnitOrderId order, const UserTarget& target);
    static String GetMineLocationOrderText(UnitOrderId unitOrder, bool isDynamicMine, TroopsOrderId order);
    static String GetRaidLocationOrderText(UnitOrderId order, bool isFutureInfestation);
    static String GetEmmiterLocationOrderText(UnitOrderId order, bool isCooperativeAttack);
    static String GetAllianceCityOrderText(UnitOrderId order, bool isCooperativeAttack);
    static String GetGeneralToMonsterOrderText(UnitOrderId order);
    static String GetTradingUnitInfoText(const Unit& unit, bool isOwner);
};

/// What lists of troops show and allow.
class TroopsInfoHelper {
public:
    /// Keys.
    static String GetTroopslistEmptyText(bool isSelectable, TroopsFilterCategories filter,
                                         const List<TroopsKindId>& kinds);
    static String GetBunkerTroopslistEmptyText(const List<TroopsKindId>& kinds);
    static bool CheckIfUnitCompoundCanBeChanged(TroopsFilterCategories filter, std::optional<int64_t> ownerId);
    static bool GetSendButtonVisibility(TroopsFilterCategories filter, std::optional<int64_t> targetId) {
        return filter == TroopsFilterCategories::ThisUserInBunker || targetId < 0;
    }
    static bool GetTroopsInfoHeaderVisibility(TroopsFilterCategories filter);
    /// Of a list's entry: all, then each kind.
    static TroopsKindId GetKindIdFilterIndex(int32_t index);
    static bool CheckIfBunkerIsEmpty(const UserReadGuard& user);
    /// All of them; false for none.
    static bool CheckTroopsBelongsToGroups(const Ref<Troops>& troops, const List<TroopsGroupId>& groups);
    /// Where a target stands, if that is known.
    static Ref<const MapPos> GetMapPos(const UserReadGuard& user, MapObjectTypeId type, int64_t id);
};

VANTREL_ENUM(TroopCategory, int32_t, Regular = 0, Strategy = 1, Red = 2, Mutant = 3)

/// What rows of troops say.
class TroopsItemHelper {
public:
    /// "3/20": lost of all.
    static String GetCountString(const TroopsCount& count);
    static TroopCategory GetTroopType(int32_t typeId);
    /// The player's troops in a tower that antigen can change.
    static TroopsFilterHelper::TypeCounts GetTroopsInEmitter(const UserReadGuard& user, int64_t emitterId);
};

}
