#pragma once

#include "base/Object.h"

namespace vantrel {

class UserGemData : public Object {
    VANTREL_OBJECT(UserGemData)
};

}
