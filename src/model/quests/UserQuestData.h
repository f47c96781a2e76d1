#pragma once

#include "base/Object.h"

namespace vantrel {

class UserQuestData : public Object {
    VANTREL_OBJECT(UserQuestData)
};

}
