#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class VipLevelInfo;
class VipState;

class VipWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> VipLevelChanged{"VipWrapper.VipLevelChanged"};
    const UserEvent<> VipActiveStateChanged{"VipWrapper.VipActiveStateChanged"};

    bool HasData() const;

    // Nothing without an active VIP state.
    int32_t GetCaravanCapacityBonus() const;
    double GetFreeBoostMinutesDelta() const;
    int32_t GetRobberyCounterBonus() const;
    /// In percent; null for nothing.
    Ref<Resources> GetResourcesMiningBonus() const;

private:
    Ref<const VipLevelInfo> ActiveLevel() const;
};

class VipWrapper : public VipWrapperReadOnly {
public:
    using VipWrapperReadOnly::VipWrapperReadOnly;

    void SetActiveState(const Ref<VipState>& state);
};

}
