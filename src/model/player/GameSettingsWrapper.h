#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GameSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class GameSettingsWrapper : public GameSettingsWrapperReadOnly {
public:
    using GameSettingsWrapperReadOnly::GameSettingsWrapperReadOnly;
};

}
