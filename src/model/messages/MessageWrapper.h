#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MessageWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class MessageWrapper : public MessageWrapperReadonly {
public:
    using MessageWrapperReadonly::MessageWrapperReadonly;
};

}
