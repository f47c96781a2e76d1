#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ChatSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ChatSettingsWrapper : public ChatSettingsWrapperReadOnly {
public:
    using ChatSettingsWrapperReadOnly::ChatSettingsWrapperReadOnly;
};

}
