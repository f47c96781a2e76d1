/*
 * Describes periodic quests and the player's progress in them as nested data.
 * UserPeriodicQuestData holds groups, a group holds the states of its quests, and a state refers
 * to the quest's definition in PeriodicQuestData, which in turn holds the filter and the prize.
 * Apart from the log text, the types have no logic of their own, so code that fills or changes
 * them must keep related fields consistent itself.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class QuestState;
class UserPrize;
// The fixed underlying type makes these enums complete here, so they can be stored by value and in
// std::optional without their headers. The classes above are only held through Ref.
enum class GeneralRank : int32_t;
enum class GeneralRarity : int32_t;
enum class InventoryItemTier : int32_t;
enum class PeriodicQuestGroupId : int32_t;
enum class TroopsGroupId : int32_t;

VANTREL_ENUM(StatePeriodicQuestId, int32_t, New = 5, Active = 10, Completed = 15, Closed = 20)

/// The activities that daily, weekly and monthly quests count.
VANTREL_ENUM(PeriodicQuestPrototypeId, int32_t, BuildBuilding = 300000, TrainTroops = 300001,
             LearnTechnologies = 300002, LearnSkills = 300003, DismantleHeroItem = 300004, JoinAlliance = 300005,
             WinRaidLocation = 300006, EarningExperience = 300007, ActivateVipStatus = 300008,
             EffectuationQuests = 300009, PvpBattlePowerPoints = 300010, RaidLocationBattlePowerPoints = 300011,
             UpgradeInventoryItem = 300012, IntelligenceMapObject = 300013, RobberyResource = 300014,
             CollectScrews = 300015, CollectResourceDynamicMine = 300016, BattlePowerPoint = 300017,
             DepositGoldMoney = 300018, AllianceHelpResponse = 300019, RegisteredFriend = 300020,
             AllianceMissionRating = 300021, TopRating = 300022, PerformPack = 300023, ActivateDragon = 300024,
             KillDragonMonster = 300025, EarnGeneralsExperience = 300026, VictimizeGeneralForFeeding = 300027,
             GeneralsSkillsImproved = 300028, AwakeGeneral = 300029, UseBlackMarketItem = 300030,
             SummonGeneral = 300031, SummonOrImproveGeneral = 300032, BuyTroops = 300033)

/// Says which activities count for a quest, for example only the training of certain troops. A condition that is null
/// allows everything.
class PeriodicQuestFilter : public Object {
    VANTREL_OBJECT(PeriodicQuestFilter)
    int32_t PrototypeId = 0;
    // The member has the same name as its type and hides it inside the class, so the type needs
    // the namespace in front. MinItemTier below has a name of its own and does without.
    std::optional<vantrel::TroopsGroupId> TroopsGroupId;
    List<int32_t> TroopsTypeIds;
    List<int32_t> QuestCategoryIds;
    List<int32_t> QuestCategoryIgnoredIds;
    List<int32_t> PeriodicQuestGroupIds;
    // The numbers are technology ids, but they rise with the tier (1058, 1062, 1065, 1070), and
    // AllTiers is -1, below them all. A new tier should keep this order if the minimum is compared
    // by number.
    std::optional<InventoryItemTier> MinItemTier;
    std::optional<int32_t> MinItemLevel;
    List<int32_t> TargetObjectTypeIds;
    List<int32_t> ResourceTypeIds;
    List<int64_t> IgnoreTargetIds;
    List<int32_t> BuildingGroupIds;
    List<int32_t> AllianceHelpRespondTypeIds;
    List<int32_t> TechnologiesTypeIds;
    std::optional<int32_t> MinRatingPos;
    Dictionary<int32_t, int32_t> ExistTechTypeByLevel;
    List<int32_t> ApplicableItems;
    std::optional<vantrel::GeneralRarity> GeneralRarity;
    std::optional<vantrel::GeneralRank> GeneralRank;
};

class PeriodicQuestData : public Object {
    VANTREL_OBJECT(PeriodicQuestData)
    PeriodicQuestPrototypeId PrototypeId{};
    int32_t NeedCollectPoints = 0;
    Ref<PeriodicQuestFilter> Filter;
    Ref<UserPrize> Prize;
    bool IsDisposable = false;

    String ToString() const override;
};

class UserPeriodicQuestStateData : public Object {
    VANTREL_OBJECT(UserPeriodicQuestStateData)
    PeriodicQuestGroupId GroupId{};
    // Starts as 0, which is none of the named states (5, 10, 15, 20), so a new object has no
    // meaningful state until this field is filled.
    StatePeriodicQuestId QuestStateId{};
    int32_t QuestId = 0;
    DateTime DeadLine;
    Ref<vantrel::QuestState> QuestState;  // set after the player has closed the quest
    Ref<PeriodicQuestData> QuestStaticData;
};

class UserPeriodicQuestGroupData : public Object {
    VANTREL_OBJECT(UserPeriodicQuestGroupData)
    PeriodicQuestGroupId GroupId{};
    int32_t QuestsPackId = 0;
    // Optional, so that a missing value stays distinct from pack id 0, the default of
    // QuestsPackId. LastCycleIndex relates to CycleIndex in the same way.
    std::optional<int32_t> LastQuestsPackId;
    int32_t CycleIndex = 0;
    std::optional<int32_t> LastCycleIndex;
    DateTime StartTime;
    // StartTime, LifeTime and DeadLine are three separate fields, each with its own key. Nothing
    // in this class derives one from the others, so changing the start or the duration doesn't
    // move the deadline.
    TimeSpan LifeTime;
    DateTime DeadLine;  // after this time, the server has new quests
    List<Ref<UserPeriodicQuestStateData>> PeriodicQuestsData;
};

class UserPeriodicQuestData : public Object {
    VANTREL_OBJECT(UserPeriodicQuestData)
    List<Ref<UserPeriodicQuestGroupData>> Groups;
};

}
