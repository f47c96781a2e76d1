#pragma once

#include "base/Object.h"

namespace vantrel {

class UserInvitationData : public Object {
    VANTREL_OBJECT(UserInvitationData)
};

}
