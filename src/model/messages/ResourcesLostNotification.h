#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class Resources;

/// The player has lost a part of a reward, because the stores had no room for it.
class ResourcesLostNotification : public BaseNotification {
public:
    explicit ResourcesLostNotification(const Ref<const Resources>& lost) : Lost(lost) {}

    const Ref<const Resources> Lost;
};

}
