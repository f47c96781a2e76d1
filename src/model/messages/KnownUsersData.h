#pragma once

#include "base/Object.h"

namespace vantrel {

class KnownUsersData : public Object {
    VANTREL_OBJECT(KnownUsersData)
};

}
