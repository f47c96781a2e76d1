#pragma once

#include "base/Object.h"

namespace vantrel {

class UserSkillData : public Object {
    VANTREL_OBJECT(UserSkillData)
};

}
