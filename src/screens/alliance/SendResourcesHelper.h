#pragma once

#include "screens/forms/MapStates.h"

namespace vantrel {

class SendResourcesHelper {
public:
    /// Opens `FormType::SendResourcesForm`, or leads to the technology that caravans need. True when the player has it.
    static bool CheckAndOpenSendResources(const Ref<SendResourcesState>& state);
};

}
