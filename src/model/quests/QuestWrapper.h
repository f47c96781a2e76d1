#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Quest;
class QuestState;

class QuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// What the client knows of quests, by their ids.
    Dictionary<int32_t, Ref<Quest>> Quests = Dictionary<int32_t, Ref<Quest>>::New();

    const UserEvent<> StatesChanged{"QuestWrapper.QuestStatesChanged"};
    const UserEvent<> DiscountStatesChanged{"QuestWrapper.DiscountStatesChanged"};
    const UserEvent<> DailyQuestsChanged{"QuestWrapper.DailyQuestsChanged"};
    const UserEvent<Ref<QuestState>> QuestStateChanged{"QuestWrapper.QuestStateChanged"};

    bool HasCompletedAchievement(int32_t typeId) const;
    /// Whether the player can get new daily quests later today, and when.
    bool ShouldScheduleQuestNotification() const;
    DateTime GetTimeForQuestNotification() const;
    /// As all players get it; null when it isn't known.
    Ref<const Quest> GetQuestById(int32_t questId) const { return _quests.GetValueOrDefault(questId); }

protected:
    Dictionary<int32_t, Ref<const Quest>> _quests = Dictionary<int32_t, Ref<const Quest>>::New();
};

class QuestWrapper : public QuestWrapperReadOnly {
public:
    using QuestWrapperReadOnly::QuestWrapperReadOnly;

    /// Adds quests that the server sent, or replaces them; an absent list changes nothing.
    void Update(const List<Ref<const Quest>>& quests);
};

}
