#pragma once

#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Lets the player select the general who leads the march.
class GeneralSelectContext : public Context {
    VANTREL_OBJECT(GeneralSelectContext)
public:
    BoolProperty IsSelected, IsAvailable, CanChoose;
    /// The reason why the player can't select a general, or "".
    StringProperty DisableMessage;
    StringProperty UnselectedInfo;
    Child<GeneralItemContext> General;

    struct Params {
        Ref<TroopsSendingState> State;
        std::optional<int64_t> GeneralId;
        /// Marches of allies whose troops the player sends home. The player can then only select generals from these
        /// marches. Null if the player doesn't send allies home.
        List<Ref<Unit>> UnitList;
        Action<std::optional<int64_t>> OnSelectGeneralsCallback;
    };
    /// Shows the selected general. `params` is null if no general may join the march.
    void Set(const UserReadGuard& user, const std::optional<Params>& params);
    /// Opens the selection of generals. If a general is already selected, removes this general from the march.
    void OnSelectClick();

private:
    std::optional<Params> _params;
};

}
