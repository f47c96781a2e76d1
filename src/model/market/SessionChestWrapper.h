#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SessionChestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ChestChanged{"SessionChestWrapper.ChestChanged"};
};

class SessionChestWrapper : public SessionChestWrapperReadOnly {
public:
    using SessionChestWrapperReadOnly::SessionChestWrapperReadOnly;
};

}
