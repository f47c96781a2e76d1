#pragma once

#include "base/Object.h"

namespace vantrel {

class UserGlobalMessageData : public Object {
    VANTREL_OBJECT(UserGlobalMessageData)
};

}
