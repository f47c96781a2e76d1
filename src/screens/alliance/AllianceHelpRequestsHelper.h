#pragma once

#include <optional>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class AllianceHelpRequestTypeId : int32_t;

/// Requests for the alliance's help, and answers to them.
class AllianceHelpRequestsHelper {
public:
    using TypeId = AllianceHelpRequestTypeId;
    using Target = std::optional<int64_t>;

    /// What speaks against one; "" for nothing.
    static const char* GetWarningMessageKey(const UserReadGuard& user, TypeId type, Target target);
    /// True when the player was told that something does.
    static bool TryOpenAllianceHelpRequestAlert(TypeId type, Target target);
    /// Where the player asks for reinforcements, for resources, or for an attack on the target.
    static void OpenAllianceHelpRequestPopup(TypeId type, Target target, Action<> onOk = {});
    /// The same from a list in which he has chosen the target; afterwards he is back where he came from.
    static void RequestAttackAndReturn(TypeId type, int64_t target);
};

}
