#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class StatsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnFreeGiftsChanged{"StatsWrapper.OnFreeGiftsChanged"};
    const UserEvent<> OnFreeGiftRecipientsChanged{"StatsWrapper.OnFreeGiftRecipientsChanged"};
    const UserEvent<> OnAchievementsChanged{"StatsWrapper.OnAchievementsChanged"};
};

class StatsWrapper : public StatsWrapperReadOnly {
public:
    using StatsWrapperReadOnly::StatsWrapperReadOnly;
};

}
