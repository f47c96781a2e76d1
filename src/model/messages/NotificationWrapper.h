#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class NotificationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class NotificationWrapper : public NotificationWrapperReadOnly {
public:
    using NotificationWrapperReadOnly::NotificationWrapperReadOnly;
};

}
