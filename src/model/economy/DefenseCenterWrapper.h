#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DefenseCenterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class DefenseCenterWrapper : public DefenseCenterWrapperReadOnly {
public:
    using DefenseCenterWrapperReadOnly::DefenseCenterWrapperReadOnly;
};

}
