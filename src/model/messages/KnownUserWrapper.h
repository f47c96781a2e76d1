#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class KnownUserWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnContactsChanged{"KnownUsers.OnContactsChanged"};
    const UserEvent<> OnFavoriteUsersChanged{"KnownUsers.OnFavoriteUsersChanged"};
};

class KnownUserWrapper : public KnownUserWrapperReadOnly {
public:
    using KnownUserWrapperReadOnly::KnownUserWrapperReadOnly;
};

}
