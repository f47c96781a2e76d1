#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

enum class AllianceEffectBonusType : int32_t;

class AllianceTacticsWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceTacticsWrapper.OnChanged"};

    /// What the effects on the player's alliance add up to now.
    int32_t GetActiveBonusesValueByType(AllianceEffectBonusType bonusType) const;
};

class AllianceTacticsWrapper : public AllianceTacticsWrapperReadOnly {
public:
    using AllianceTacticsWrapperReadOnly::AllianceTacticsWrapperReadOnly;
};

}
