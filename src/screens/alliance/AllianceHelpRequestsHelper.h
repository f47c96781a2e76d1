#pragma once

#include <optional>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

class AllianceHelpWrapper;
class UserReadGuard;
enum class AllianceHelpRequestTypeId : int32_t;

/// Helper functions for requests for the alliance's help.
class AllianceHelpRequestsHelper {
public:
    using TypeId = AllianceHelpRequestTypeId;
    using Target = std::optional<int64_t>;

    /// Call this before the player asks the alliance for troops, resources or an attack, or before the player helps
    /// another member with a construction or research. Returns the key of a text that explains why this isn't possible,
    /// or "" if it is possible. `target` is the place to attack, or null if there is none.
    static const char* GetWarningMessageKey(const UserReadGuard& user, TypeId type, Target target);
    /// Returns the key of a text that explains why the player can't ask for another attack on this target.
    static const char* GetSameTargetKey(const AllianceHelpWrapper& help, TypeId type, int64_t target);
    /// If GetWarningMessageKey() finds a reason against the request, shows this reason and returns true.
    static bool TryOpenAllianceHelpRequestAlert(TypeId type, Target target);
    /// Opens the popup for asking the alliance for troops, for resources or for an attack on the target. If the player
    /// can't ask for this now, shows the reason instead.
    static void OpenAllianceHelpRequestPopup(TypeId type, Target target, Action<> onOk = {});
    /// Opens the popup for requesting an attack on a target that the player has chosen in a list. Afterwards returns to
    /// the screen where the player has started.
    static void RequestAttackAndReturn(TypeId type, int64_t target);
};

}
