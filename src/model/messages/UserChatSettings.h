#pragma once

#include "base/Object.h"

namespace vantrel {

class UserChatSettings : public Object {
    VANTREL_OBJECT(UserChatSettings)
};

}
