#pragma once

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
};

class QuestWrapper : public QuestWrapperReadOnly {
public:
    using QuestWrapperReadOnly::QuestWrapperReadOnly;
};

}
