#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/String.h"

namespace vantrel {

class Quest;
class QuestState;
enum class BlackMarketItemId : int32_t;
enum class PeriodicQuestGroupId : int32_t;

/// The groups of quests on the quest screen. `Vantrel` contains quests about combat, and `Varia` contains miscellaneous
/// quests. The groups `Future...` are about the future city, the second part of the player's base.
VANTREL_ENUM(QuestGroup, int32_t, Completed = 0, Recommended = 1, TimeDeadline = 2, Construction = 3, Research = 4,
             Vantrel = 5, Achievement = 6, Tutorial = 7, Varia = 8, Ability = 9, Generals = 10, FutureTutorial = 11,
             FutureBuildings = 12, FutureConstruction = 13, FutureSpecialAbilities = 14)

VANTREL_ENUM(QuestCategoryIconType, int32_t, Tutorial = 0, TimeSensitive = 1, RaidStory = 2, Locations = 3, Units = 4,
             War = 5, Construction = 6, Scientific = 7, GlobalEventRobbery = 8, GlobalEventMines = 9,
             GlobalEventRaidLocations = 10, Varia = 11, Ability = 12, DynamicMineCapture = 13, DynamicMineFightOff = 14,
             Generals = 15)

/// Icons for daily, weekly and monthly quests.
VANTREL_ENUM(PeriodicQuestIcon, int32_t,
    PvP = 0, PvE = 1, Construction = 2, Hero = 3, Depots = 4, Others = 5, Resources = 6, Quest = 7, Technologies = 8,
    Help = 9, ClanCity = 10, Xp = 11, Unit = 12, EarnGeneralsExperience = 13, VictimizeGeneralForFeeding = 14,
    GeneralsSkillsImproved = 15, AwakeGeneral = 16, OpenGeneralsScrollGrade1 = 17, OpenGeneralsScrollGrade2 = 18,
    GeneralsRank = 19, SummonGeneral = 20)

class QuestItemHelper {
public:
    static String GetQuestGroupTitle(QuestGroup group);
    static QuestCategoryIconType GetQuestCategoryIconType(const Quest& quest, const QuestState& state);
    static PeriodicQuestIcon GetPeriodicQuestIcon(const QuestState& state);
    /// Returns the item that completes a quest of this group immediately, or null if there is none.
    static std::optional<BlackMarketItemId> GetItemTypeIdByQuestGroupId(PeriodicQuestGroupId group);
};

}
