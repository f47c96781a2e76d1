#pragma once

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class DragonWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DragonWrapper.OnChanged"};

    bool IsActive() const;
};

class DragonWrapper : public DragonWrapperReadOnly {
public:
    using DragonWrapperReadOnly::DragonWrapperReadOnly;

    /// Abilities that were chosen give way to those that surpass them, once they are researched.
    void UpdateSelectedAbilities();
    // After a change of the effects that speed research and recovery up.
    void UpdateAbilitiesAcceleration(DateTime time);
    void UpdateHitsRefreshTime(DateTime time);
};

}
