#pragma once

#include "model/player/FeatureWrapper.h"
#include "model/quests/StaticDiscounts.h"

namespace vantrel {

class GlobalEventsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const Ref<vantrel::StaticDiscounts> StaticDiscounts = New<vantrel::StaticDiscounts>();
};

class GlobalEventsWrapper : public GlobalEventsWrapperReadOnly {
public:
    using GlobalEventsWrapperReadOnly::GlobalEventsWrapperReadOnly;
};

}
