#pragma once

#include <optional>

#include "model/messages/BaseNotification.h"
#include "model/player/UserRef.h"

namespace vantrel {

class QuestState;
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

class RaidStoryCompletedNotification : public BaseNotification {
public:
    explicit RaidStoryCompletedNotification(const UserRef<QuestState>& state) : QuestStateRef(state) {}

    const UserRef<QuestState> QuestStateRef;
};

}
