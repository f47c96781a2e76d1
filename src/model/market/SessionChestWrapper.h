#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SessionChestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class SessionChestWrapper : public SessionChestWrapperReadOnly {
public:
    using SessionChestWrapperReadOnly::SessionChestWrapperReadOnly;
};

}
