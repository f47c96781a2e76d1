#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class WisdomWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"WisdomWrapper.OnChanged"};
};

class WisdomWrapper : public WisdomWrapperReadOnly {
public:
    using WisdomWrapperReadOnly::WisdomWrapperReadOnly;
};

}
