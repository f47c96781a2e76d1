#pragma once

#include "screens/forms/TroopsStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The general who goes with the march.
class GeneralSelectContext : public SimpleContext {
    VANTREL_OBJECT(GeneralSelectContext)
public:
    BoolProperty IsSelected, IsAvailable, CanChoose;
    /// Why none can be chosen; "" when one can.
    StringProperty DisableMessage;
    StringProperty UnselectedInfo;
    Child<GeneralItemContext> General;

    struct Params {
        Ref<TroopsSendingState> State;
        std::optional<int64_t> GeneralId;
        /// Marches whose generals come home; may be absent.
        List<Ref<Unit>> UnitList;
        Action<std::optional<int64_t>> OnSelectGeneralsCallback;
    };
    /// Absent where none may go.
    void Set(const UserReadGuard& user, const std::optional<Params>& params);
    /// Chooses one, or sends him away again.
    void OnSelectClick();

private:
    std::optional<Params> _params;
};

}
