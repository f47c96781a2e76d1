#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceMission;

class AllianceMissionWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceMissionWrapper.OnChanged"};
    const UserEvent<Ref<AllianceMission>> OnMissionChanged{"AllianceMissionWrapper.OnMissionChanged"};
};

class AllianceMissionWrapper : public AllianceMissionWrapperReadOnly {
public:
    using AllianceMissionWrapperReadOnly::AllianceMissionWrapperReadOnly;
};

}
