#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Ref.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class Quest;
class QuestState;
class SceneObjectType;
class UserReadGuard;
enum class TroopsGroupId : int32_t;

/// What a quest is about. `Achievement` also includes all quests that fit none of the other types.
VANTREL_ENUM(QuestType, int32_t, Achievement = 0, ConstructionBuildings = 1, ConstructionTechnologies = 2,
             ConstructionTroops = 3, RaidAndSimpleLocations = 4, Ability = 5, DynamicMine = 6,
             ConstructionExternalBuilding = 7, Generals = 8, GuaranteedRewardGlobalEvent = 9)

/// The place where a quest can be done.
VANTREL_ENUM(QuestTargetType, int32_t, Building = 0, BlackMarket = 1, BlackMarketTroop = 2, BunkerSendTroops = 3,
             BunkerUpgrade = 4, Hospital = 5, Help = 6, Mail = 7, Map = 8, RadarMines = 9, RadarRaidLocations = 10,
             RadarFutureLocations = 11, Ratings = 12, SimpleTroop = 13, Technology = 14, UnitShop = 15,
             UnitShopInfantry = 16, UnitShopArtillery = 17, UnitShopArmoured = 18, UnitShopAerospace = 19,
             UserProfile = 20, Settings = 21, Embassy = 22, SendResources = 23, ResourceClicker = 24,
             TutorialQuests = 25, BuyDrawing = 26, Profile = 27, CreateAlliance = 28, ViralityForm = 29,
             ScientificCenter = 30, ActivateGem = 31, CraftGem = 32, UpgradeKeep = 33, HeroInventory = 34,
             ChangeHero = 35, DragonAbilityInfo = 36, DragonBattle = 37, DragonInfo = 38, AllianceCityMap = 39,
             DynamicMine = 40, OpenAllianceCity = 41, SendAllianceCityReinforcement = 42, PersonalDailyQuests = 43,
             AllianceDailyQuests = 44, VipDailyQuests = 45, CaravansSent = 46, BlackMarketItemsMisc = 47,
             SkillTree = 48, VipStatusForm = 49, Bank = 50, ScrewsCollection = 51, AllianceDevelopmentHelp = 52,
             AllianceAttackHelp = 53, AllianceResourcesHelp = 54, PeriodicDailyQuests = 55, PeriodicWeeklyQuests = 56,
             AllianceMissionForm = 57, HeroInventoryForm = 58, JoinAlliance = 59, QuestsForm = 60, BuildingShop = 61,
             DefenceDepotTechnology = 62, UpgradeUnitInfantry = 63, UpgradeUnitArmoured = 64,
             UpgradeUnitArtillery = 65, UpgradeUnitAerospace = 66, DistributeUnitPoints = 67, GeneralsMonsterOnMap = 68,
             GeneralsScrolls = 69, GeneralsMonsters = 70, GeneralsCraft = 71, GeneralsSkills = 72,
             GeneralsAwakening = 73, GeneralsDislocation = 74, GeneralsInfo = 75, Traps = 76, None = 77)

/// A quest has a button that opens the screen where the player can complete it. These hints tell that screen what to
/// point at, for example a building. The screen removes a hint after using it.
struct QuestHints {
    static constexpr int32_t NoQuest = -1;
    /// The prototype id of the quest whose button the player has tapped last, or `NoQuest`.
    int32_t LastTappedQuest = NoQuest;
    std::optional<int32_t> RecommendedQuestBuildingTypeId;
    /// The type id of the technology or of the dragon's ability that the screen must highlight.
    std::optional<int32_t> ResearchTypeId;
    std::optional<int32_t> QuestTroopTypeId;
};

class QuestsUtils {
public:
    static QuestHints& Hints();
    static void ResetProperties() { Hints() = {}; }
    /// Returns true if a quest has led the player to this building. The building's screen then opens its tab `Info`.
    /// Clears the hint, so the next call returns false.
    static bool TakeTargetBuilding(int32_t buildingTypeId);
    static bool CheckTargetUnitTierToUpgrade(TroopsGroupId groupId);
    static bool CheckUnitsToDistributePoints();

    /// Raised when the player taps the button that leads to the goal of a quest.
    static const EventNoExcept<>& OnClickTransfer();

    static QuestType GetQuestType(const QuestState& state, const Quest& quest);
    /// Returns the place where the player can do the quest. `requiredType` is the building, technology or troop type
    /// that the quest is about. It can be null. Returns `None` if there is no such place.
    static QuestTargetType GetQuestTarget(const UserReadGuard& user, bool isAchievement, const QuestState& state,
                                          const Ref<const SceneObjectType>& requiredType);
    /// Returns the label of the button that leads to this target.
    static String GetGoToText(QuestTargetType target);
};

}
