#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ClanWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ClanData.OnChanged"};
};

class ClanWrapper : public ClanWrapperReadOnly {
public:
    using ClanWrapperReadOnly::ClanWrapperReadOnly;
};

}
