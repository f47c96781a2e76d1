#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class CharacterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class CharacterWrapper : public CharacterWrapperReadOnly {
public:
    using CharacterWrapperReadOnly::CharacterWrapperReadOnly;
};

}
