#pragma once

#include "screens/forms/MapStates.h"

namespace vantrel {

class SendResourcesHelper {
public:
    /// Opens `FormType::SendResourcesForm`, or leads to the technology that caravans need. True when it is open.
    static bool CheckAndOpenSendResources(const Ref<SendResourcesState>& state);
    /// Another caravan may leave; else the player is told, and led to the technology that allows more.
    static bool CheckCaravansCount();
};

}
