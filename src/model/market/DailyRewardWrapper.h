#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DailyRewardWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class DailyRewardWrapper : public DailyRewardWrapperReadonly {
public:
    using DailyRewardWrapperReadonly::DailyRewardWrapperReadonly;
};

}
