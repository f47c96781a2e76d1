#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class CharacterWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnCharacterChanged{"CharacterWrapper.OnChanged"};
};

class CharacterWrapper : public CharacterWrapperReadOnly {
public:
    using CharacterWrapperReadOnly::CharacterWrapperReadOnly;
};

}
