#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCityWrapperReadonly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceCity.OnChanged"};
};

class AllianceCityWrapper : public AllianceCityWrapperReadonly {
public:
    using AllianceCityWrapperReadonly::AllianceCityWrapperReadonly;
};

}
