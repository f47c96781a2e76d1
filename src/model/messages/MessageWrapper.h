#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MessageWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMessagesAdded{"Messages.OnMessageAdded"};
    const UserEvent<> OnMessagesChanged{"Messages.OnMessagesChanged"};
    const UserEvent<> OnBlackListChanged{"Messages.OnBlackListChanged"};
    const UserEvent<> OnServiceMessagesAdded{"Messages.OnServiceMessagesAdded"};
};

class MessageWrapper : public MessageWrapperReadonly {
public:
    using MessageWrapperReadonly::MessageWrapperReadonly;
};

}
