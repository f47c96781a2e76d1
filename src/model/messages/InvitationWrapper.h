#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class InvitationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class InvitationWrapper : public InvitationWrapperReadOnly {
public:
    using InvitationWrapperReadOnly::InvitationWrapperReadOnly;
};

}
