#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class QuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class QuestWrapper : public QuestWrapperReadOnly {
public:
    using QuestWrapperReadOnly::QuestWrapperReadOnly;
};

}
