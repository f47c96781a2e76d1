#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class AchievementsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnAchievementsChanged{"Achievements.OnAchievementsChanged"};
};

class AchievementsWrapper : public AchievementsWrapperReadOnly {
public:
    using AchievementsWrapperReadOnly::AchievementsWrapperReadOnly;
};

}
