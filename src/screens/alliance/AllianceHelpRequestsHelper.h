#pragma once

#include <optional>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class UserReadGuard;
enum class AllianceHelpRequestTypeId : int32_t;

/// Helper functions for requests for the alliance's help.
class AllianceHelpRequestsHelper {
public:
    using TypeId = AllianceHelpRequestTypeId;
    using Target = std::optional<int64_t>;

    /// Returns the key of a text that explains why the player can't create a request of this type. For constructions
    /// and research, explains why the player can't help other members. Returns "" if nothing prevents it.
    static const char* GetWarningMessageKey(const UserReadGuard& user, TypeId type, Target target);
    /// If `GetWarningMessageKey` returns a text, shows it and returns true.
    static bool TryOpenAllianceHelpRequestAlert(TypeId type, Target target);
    /// Opens the popup for asking the alliance for troops, for resources or for an attack on the target.
    static void OpenAllianceHelpRequestPopup(TypeId type, Target target, Action<> onOk = {});
    /// Opens the popup for requesting an attack on a target that the player has chosen in a list. Afterwards returns to
    /// the screen where the player has started.
    static void RequestAttackAndReturn(TypeId type, int64_t target);
};

}
