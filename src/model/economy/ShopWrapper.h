#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ShopWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ShopWrapper : public ShopWrapperReadOnly {
public:
    using ShopWrapperReadOnly::ShopWrapperReadOnly;
};

}
