#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DailyRewardWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DailyReward.OnChanged"};
};

class DailyRewardWrapper : public DailyRewardWrapperReadonly {
public:
    using DailyRewardWrapperReadonly::DailyRewardWrapperReadonly;
};

}
