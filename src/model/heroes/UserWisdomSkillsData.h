#pragma once

#include "base/Object.h"

namespace vantrel {

class UserWisdomSkillsData : public Object {
    VANTREL_OBJECT(UserWisdomSkillsData)
};

}
