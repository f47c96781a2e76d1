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

/// What screens say of quests.
class QuestsHelper {
public:
    /// The quest's name, or with `useText` its longer text, with what it asks for: "Build 3 farms". "" when that fits
    /// badly.
    static String GetQuestTitle(const UserReadGuard& user, const Quest& quest, const QuestState& state,
                                bool useText = false);
    /// How it's done, one line for each step.
    static String GetQuestSteps(const Quest& quest);
    static String GetQuestDeadlineTitle(bool isFinished);

    /// What the configuration tells of a quest of the day; null for other quests.
    static Ref<const DailyQuestDescription> GetDailyQuest(const QuestState& state);
    /// The building, technology or troops that it's about; null for none.
    static Ref<const SceneObjectType> GetRequiredSot(const UserReadGuard& user, const QuestState& state);
    /// What it gives, without the player's choices; null for nothing.
    static Ref<const UserPrize> GetQuestBonuses(const Quest& quest, const QuestState& state);
    /// The building with points for troops that the player hasn't given out yet.
    static std::optional<int32_t> GetBuildingIdForDistributeUnitPoints(const UserReadGuard& user);

    /// Whether the player may put it away.
    static bool IsQuestCanBeSkipped(const QuestState& state);
    static bool IsQuestStateSkipped(const QuestState& state);
    /// Promotions don't disturb a player's first steps.
    static bool CheckAutoOpenPromotionConditions(const UserReadGuard& user);

    static int32_t GetMaxDailyQuestsByKindAndVip(DailyQuestKind kind, int32_t vipLevel);
    // While an item that brings new quests of the day is on its way, no other one may be used.
    static void LockDailyUpdating(DailyQuestKind kind);
    static void UnlockDailyUpdating();
    static bool CheckDailyQuestsUpdatingLock(DailyQuestKind kind);
};

}
