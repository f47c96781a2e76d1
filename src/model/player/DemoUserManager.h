#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class User;

/// A player whose sector can be visited without the server.
class DemoUserManager : public Object {
public:
    /// Null, and 0, until there is one.
    Ref<vantrel::User> User;
    int64_t UserId = 0;

    /// Reads the player, in place of an earlier one.
    void Initialize(const String& userJson, int64_t userId);
};

}
