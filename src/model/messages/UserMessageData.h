#pragma once

#include "base/Object.h"

namespace vantrel {

class UserMessageData : public Object {
    VANTREL_OBJECT(UserMessageData)
};

}
