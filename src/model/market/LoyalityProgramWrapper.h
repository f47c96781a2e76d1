#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class LoyalityProgramWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class LoyalityProgramWrapper : public LoyalityProgramWrapperReadOnly {
public:
    using LoyalityProgramWrapperReadOnly::LoyalityProgramWrapperReadOnly;
};

}
