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

/// The player has completed a daily quest. Several quests of an alliance are often completed at the same time. The game
/// should announce only the first of them, so HasSameType() returns true for daily quests of the same kind.
class DailyQuestCompletedNotification : public QuestCompletedNotification {
public:
    DailyQuestCompletedNotification(const UserRef<QuestState>& state, std::optional<DailyQuestKind> kind)
        : QuestCompletedNotification(state), QuestKind(kind) {}

    const std::optional<DailyQuestKind> QuestKind;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

/// The player has completed a daily, weekly or monthly quest. The popup shows all quests of the group, for example all
/// weekly quests. It should open only once for the group, so HasSameType() returns true for quests of the same group.
class PeriodicQuestCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class TournamentCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;
};

/// In some tournaments, the prizes are multiplied by a factor, which depends on the points. This factor has
/// changed.
class TournamentBonusFactorChangedNotification : public BaseNotification {
public:
    explicit TournamentBonusFactorChangedNotification(const UserRef<vantrel::QuestState>& state) : QuestState(state) {}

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
    /// The reward that the player has received. If this is null, the notification shows the reward from the quest's
    /// data. Tournaments always set this field, because the data may already belong to the next tournament.
    const Ref<const UserPrize> Award;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class RaidStoryCompletedNotification : public BaseNotification {
public:
    explicit RaidStoryCompletedNotification(const UserRef<QuestState>& state) : QuestStateRef(state) {}

    const UserRef<QuestState> QuestStateRef;
};

}
