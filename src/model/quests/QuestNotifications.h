#pragma once

#include <optional>

#include "base/List.h"
#include "model/messages/RewardNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class QuestState;
class UserPrize;
enum class DailyQuestKind : int32_t;

class QuestCompletedNotification : public BaseNotification {
public:
    explicit QuestCompletedNotification(const UserRef<QuestState>& state) : QuestStateRef(state) {}

    const UserRef<QuestState> QuestStateRef;
};

/// The player has completed a daily quest. Several quests of an alliance are often completed at the same time.
/// HasSameType() returns true for them, so that only the first one is announced.
class DailyQuestCompletedNotification : public QuestCompletedNotification {
public:
    DailyQuestCompletedNotification(const UserRef<QuestState>& state, std::optional<DailyQuestKind> kind)
        : QuestCompletedNotification(state), QuestKind(kind) {}

    const std::optional<DailyQuestKind> QuestKind;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

/// The player has completed a quest of the daily, weekly or monthly group. The popup for this lists the whole group. So
/// HasSameType() returns true for quests of one group, and the popup opens only once for them.
class PeriodicQuestCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class TournamentCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;
};

/// The coefficient that multiplies the player's tournament prizes has changed.
class TournamentBonusCoeffChangedNotification : public BaseNotification {
public:
    explicit TournamentBonusCoeffChangedNotification(const UserRef<vantrel::QuestState>& state) : QuestState(state) {}

    const UserRef<vantrel::QuestState> QuestState;
};

/// The player has received the reward of a quest.
class QuestAwardReceivedNotification : public RewardNotification {
public:
    QuestAwardReceivedNotification(const UserRef<QuestState>& state, const List<int32_t>& selectedBonuses,
                                   const RewardRoom& room, const Ref<const UserPrize>& award = nullptr)
        : RewardNotification(room), QuestStateRef(state), SelectedBonuses(selectedBonuses), Award(award) {}

    const UserRef<QuestState> QuestStateRef;
    const List<int32_t> SelectedBonuses;
    /// The reward that the player has received. Null if screens can find the reward in the quest itself. This isn't
    /// possible for tournaments, because `QuestStateRef` may already refer to the next one.
    const Ref<const UserPrize> Award;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class RaidStoryCompletedNotification : public BaseNotification {
public:
    explicit RaidStoryCompletedNotification(const UserRef<QuestState>& state) : QuestStateRef(state) {}

    const UserRef<QuestState> QuestStateRef;
};

}
