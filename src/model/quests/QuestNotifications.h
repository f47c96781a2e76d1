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

/// Those of one kind belong together.
class DailyQuestCompletedNotification : public QuestCompletedNotification {
public:
    DailyQuestCompletedNotification(const UserRef<QuestState>& state, std::optional<DailyQuestKind> kind)
        : QuestCompletedNotification(state), QuestKind(kind) {}

    const std::optional<DailyQuestKind> QuestKind;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

/// Those of one group belong together.
class PeriodicQuestCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class TournamentCompletedNotification : public QuestCompletedNotification {
public:
    using QuestCompletedNotification::QuestCompletedNotification;
};

/// The player's prizes in a tournament are multiplied by something else now.
class TournamentBonusCoeffChangedNotification : public BaseNotification {
public:
    explicit TournamentBonusCoeffChangedNotification(const UserRef<vantrel::QuestState>& state) : QuestState(state) {}

    const UserRef<vantrel::QuestState> QuestState;
};

/// The player got a quest's reward. Those of one quest belong together.
class QuestAwardReceivedNotification : public RewardNotification {
public:
    QuestAwardReceivedNotification(const UserRef<QuestState>& state, const List<int32_t>& selectedBonuses,
                                   const RewardRoom& room, const Ref<const UserPrize>& award = nullptr)
        : RewardNotification(room), QuestStateRef(state), SelectedBonuses(selectedBonuses), Award(award) {}

    const UserRef<QuestState> QuestStateRef;
    const List<int32_t> SelectedBonuses;
    /// Null for what the quest itself gives. A tournament's own state may be that of the next one by now.
    const Ref<const UserPrize> Award;

    bool HasSameType(const UserReadGuard& user, const Ref<BaseNotification>& other) const override;
};

class RaidStoryCompletedNotification : public BaseNotification {
public:
    explicit RaidStoryCompletedNotification(const UserRef<QuestState>& state) : QuestStateRef(state) {}

    const UserRef<QuestState> QuestStateRef;
};

}
