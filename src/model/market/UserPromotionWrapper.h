#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserPromotionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"PromotionWrapper.OnChanged"};
};

class UserPromotionWrapper : public UserPromotionWrapperReadOnly {
public:
    using UserPromotionWrapperReadOnly::UserPromotionWrapperReadOnly;
};

}
