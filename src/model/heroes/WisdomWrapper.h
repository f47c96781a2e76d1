#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class WisdomWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class WisdomWrapper : public WisdomWrapperReadOnly {
public:
    using WisdomWrapperReadOnly::WisdomWrapperReadOnly;
};

}
