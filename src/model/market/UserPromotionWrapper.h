#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserPromotionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class UserPromotionWrapper : public UserPromotionWrapperReadOnly {
public:
    using UserPromotionWrapperReadOnly::UserPromotionWrapperReadOnly;
};

}
