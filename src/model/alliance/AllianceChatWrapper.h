#pragma once

#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceChatWrapperReadOnly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnRoomsChanged{"AllianceChatWrapper.OnRoomsChanged"};
};

class AllianceChatWrapper : public AllianceChatWrapperReadOnly {
public:
    using AllianceChatWrapperReadOnly::AllianceChatWrapperReadOnly;
};

}
