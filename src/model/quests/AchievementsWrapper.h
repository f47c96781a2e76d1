#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class AchievementsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class AchievementsWrapper : public AchievementsWrapperReadOnly {
public:
    using AchievementsWrapperReadOnly::AchievementsWrapperReadOnly;
};

}
