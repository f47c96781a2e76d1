#pragma once

#include <cstdint>

#include "base/Ref.h"

namespace vantrel {

class UserGeneralInfo;
class UserReadGuard;
enum class ErrorCode : int32_t;

/// Checks the conditions for actions with generals. Each function throws a `ClientLogicException` if its condition
/// isn't met.
class GeneralRules {
public:
    static void RequireEnabled(ErrorCode code = {});
    static void RequireHeadquarters(const UserReadGuard& user);
    /// Requires that the player has at least one general.
    static void RequireCollection(const UserReadGuard& user);
    static Ref<UserGeneralInfo> Require(const UserReadGuard& user, int64_t id);
    static void RequireAlive(const UserGeneralInfo& general);
    /// Requires that the general isn't active in the base.
    static void RequireInactive(const UserReadGuard& user, int64_t id);
    /// Requires that the general isn't travelling with a unit.
    static void RequireHome(const UserReadGuard& user, int64_t id);
};

}
