#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class QuestState;

class QuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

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
