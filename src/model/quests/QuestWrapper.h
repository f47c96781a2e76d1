#pragma once

#include <cstdint>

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
};

class QuestWrapper : public QuestWrapperReadOnly {
public:
    using QuestWrapperReadOnly::QuestWrapperReadOnly;
};

}
