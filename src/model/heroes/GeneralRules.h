#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class UserGeneralInfo;
class UserReadGuard;
enum class ErrorCode : int32_t;

/// What most actions with generals require. Each throws a `ClientLogicException` where it isn't so.
class GeneralRules {
public:
    static void RequireEnabled(ErrorCode code = {});
    static void RequireHeadquarters(const UserReadGuard& user);
    static void RequireCollection(const UserReadGuard& user);
    /// Gives the player's general.
    static Ref<UserGeneralInfo> Require(const UserReadGuard& user, int64_t id);
    static void RequireAlive(const UserGeneralInfo& general);
    static void RequireInactive(const UserReadGuard& user, int64_t id);
    /// It isn't on the map with a unit.
    static void RequireHome(const UserReadGuard& user, int64_t id);
};

}
