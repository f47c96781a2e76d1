#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class User;

/// Contains a demo player. This is an example of another player, whose base the client can show without a request to
/// the server.
class DemoUserManager : public Object {
public:
    /// `User` is null and `UserId` is 0 until Initialize() is called. No part of the client calls it at present.
    Ref<vantrel::User> User;
    int64_t UserId = 0;

    /// Reads the player from JSON and replaces the previous demo player.
    void Initialize(const String& userJson, int64_t userId);
};

}
