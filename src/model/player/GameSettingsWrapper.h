#pragma once

#include "base/String.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GameSettingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"GameSettingsWrapper.OnChanged"};

    /// That of the device until the player has chosen a language.
    String LocaleName() const;
};

class GameSettingsWrapper : public GameSettingsWrapperReadOnly {
public:
    using GameSettingsWrapperReadOnly::GameSettingsWrapperReadOnly;
};

}
