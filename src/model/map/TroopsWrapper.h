#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class TroopsWrapper : public TroopsWrapperReadOnly {
public:
    using TroopsWrapperReadOnly::TroopsWrapperReadOnly;
};

}
