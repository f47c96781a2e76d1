#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class DailyQuestDescription;
class Quest;
class QuestState;
class SceneObjectType;
class UserPrize;
class UserReadGuard;
enum class DailyQuestKind : int32_t;

class QuestsHelper {
public:
    /// Returns the name of the quest with its goal, for example "Build 3 farms". If `useText` is true, returns the
    /// longer description. Returns "" if the text has invalid placeholders.
    static String GetQuestTitle(const UserReadGuard& user, const Quest& quest, const QuestState& state,
                                bool useText = false);
    /// Returns the instructions for the quest, one line for each step.
    static String GetQuestSteps(const Quest& quest);
    static String GetQuestDeadlineTitle(bool isFinished);

    /// Returns the configuration of a daily quest. Returns null for other quests.
    static Ref<const DailyQuestDescription> GetDailyQuest(const QuestState& state);
    /// Returns the building, technology or troop type that the quest is about, or null. `Sot` means "scene object
    /// type".
    static Ref<const SceneObjectType> GetRequiredSot(const UserReadGuard& user, const QuestState& state);
    /// Returns the rewards that the player always gets, or null if there are none. Leaves out rewards between which the
    /// player can choose.
    static Ref<const UserPrize> GetQuestBonuses(const Quest& quest, const QuestState& state);
    /// Returns the type id of a building where the player can still spend upgrade points for troops, or null if there
    /// are no points left.
    static std::optional<int32_t> GetBuildingIdForDistributeUnitPoints(const UserReadGuard& user);

    /// Returns true if the player may skip the quest. A skipped quest is hidden for some time.
    static bool IsQuestCanBeSkipped(const QuestState& state);
    static bool IsQuestStateSkipped(const QuestState& state);
    /// Returns true if promotions may open automatically. They may not during the first quests, because they would
    /// disturb new players.
    static bool CheckAutoOpenPromotionConditions(const UserReadGuard& user);

    /// Returns the key of the text that says why the player has no daily quests yet. {0} is the required level.
    static const char* GetDailyQuestsObstacle();
    static int32_t GetMaxDailyQuestsByKindAndVip(DailyQuestKind kind, int32_t vipLevel);
    // Some items replace the daily quests of one kind by new ones. While the server handles such an item, the player
    // can't use another one for this kind of quests. Call the first function before the request and the second one
    // after it.
    static void LockDailyUpdating(DailyQuestKind kind);
    static void UnlockDailyUpdating();
    static bool CheckDailyQuestsUpdatingLock(DailyQuestKind kind);
};

}
