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

/// What a level of an external building gives.
VANTREL_ENUM(ExternalBuildingBonusType, int32_t,
    Resource = 0, Screws = 1, Items = 2, Robot = 3, TroopsAttack = 4, TroopsDefence = 5, TroopsSpeed = 6)

/// The player's buildings on the world map.
class ExternalBuildingsHelper {
public:
    struct StatusData {
        BuildingStatus Status;
        bool IsNeedSubscribe;  // it ends at a known time
    };
    /// An absent building isn't built.
    static StatusData UpdateStatus(const Ref<ExternalBuilding>& building);
    /// "" for what isn't built yet.
    static String GetStatusText(BuildingStatus status);
    /// Null when the player has none.
    static Ref<ExternalBuilding> FindBuilding(const UserReadGuard& user, ExternalBuildingTypeId type);
    /// The one that is built or improved, of which there is one at a time; null for none.
    static Ref<ExternalBuilding> FindBuildingInProgress(const UserReadGuard& user);

    /// Takes what a building has made. The player is asked first if there is no room for it.
    static void Collect(ExternalBuildingTypeId type);
    /// What a factory of prizes makes; null for anything else.
    static Ref<const BlackMarketItem> GetUserPrizeItem(const ExternalBuilding& building);
    /// Rows for the player's troops there, or for those of others.
    static List<TroopInSectorItemParams> GetTroopsInExternalBuilding(const UserReadGuard& user, int32_t slotId,
                                                                     bool ownTroops);

    struct LevelParams {
        ExternalBuildingBonusType BonusType{};
        /// How much, or how long an item works.
        String Value;
        /// How many screws are kept, or how long an item takes to make.
        String SecondValue;
        ResourceTypeId ResourceType{};
        Ref<TrophyItemData> TrophyParams;
    };
    static LevelParams GetLevelParams(const UserReadGuard& user, const ExternalBuildingLevelInfo& info);

    /// Owners of a lower level bring no prize.
    static int32_t GetMinAtackableUserLevel(int32_t curUserLevel) noexcept;
};

}
