#pragma once

#include <optional>

#include "base/Enum.h"
#include "base/String.h"
#include "screens/forms/TroopsStates.h"

namespace vantrel {

class BlackMarketItem;
class ExternalBuilding;
class ExternalBuildingLevelInfo;
class TrophyItemData;
class UserReadGuard;
enum class ExternalBuildingTypeId : int32_t;
enum class ResourceTypeId : int32_t;

VANTREL_ENUM(BuildingStatus, int32_t,
    None = 0, InStorage = 1, Deployed = 2, Deploying = 3, Broken = 4, Upgrading = 5, Building = 6, Pending = 7,
    Repairing = 8)

/// Types of bonuses that an outpost can have.
VANTREL_ENUM(ExternalBuildingBonusType, int32_t,
    Resource = 0, Screws = 1, Items = 2, Robot = 3, TroopsAttack = 4, TroopsDefence = 5, TroopsSpeed = 6)

/// Helper functions for the player's outposts.
class ExternalBuildingsHelper {
public:
    struct StatusData {
        BuildingStatus Status;
        bool HasKnownEnd;  // true if the end of this state is known
    };
    /// Returns the state of an outpost. `building` is null if the player doesn't have the outpost yet.
    static StatusData GetStatus(const Ref<ExternalBuilding>& building);
    /// Returns a text about the state of an outpost, or "" if the outpost isn't built yet.
    static String GetStatusText(BuildingStatus status);
    /// Returns the player's outpost of this type, or null if there is none.
    static Ref<ExternalBuilding> FindBuilding(const UserReadGuard& user, ExternalBuildingTypeId type);
    /// Returns the outpost that is under construction, or null. Only one can be built or upgraded at a time.
    static Ref<ExternalBuilding> FindBuildingInProgress(const UserReadGuard& user);

    /// Collects what the outpost has produced. Asks for a confirmation if the player can't store all of its screws.
    static void Collect(ExternalBuildingTypeId type);
    /// Returns the item that the outpost produces, or null if it produces something else.
    static Ref<const BlackMarketItem> GetUserPrizeItem(const ExternalBuilding& building);
    /// Returns the rows of a list of troops in the outpost. If `ownTroops` is true, the rows contain the player's own
    /// troops, otherwise those of other players.
    static List<TroopInSectorItemParams> GetTroopsInExternalBuilding(const UserReadGuard& user, int32_t slotId,
                                                                     bool ownTroops);

    struct LevelParams {
        ExternalBuildingBonusType BonusType{};
        String Value;  // of the bonus; null for an item
        /// The capacity for screws, or the production time of an item.
        String SecondValue;
        ResourceTypeId ResourceType{};
        Ref<TrophyItemData> TrophyParams;
    };
    static LevelParams GetLevelParams(const UserReadGuard& user, const ExternalBuildingLevelInfo& info);

    /// Returns the lowest level that the owner of an outpost must have, so that the player gets a reward for destroying
    /// the outpost. `curUserLevel` is the player's own level.
    static int32_t GetMinAttackableUserLevel(int32_t curUserLevel) noexcept;
};

}
