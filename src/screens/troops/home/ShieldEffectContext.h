#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class EffectTypeId : int32_t;

/// The player's shield against attacks, where he looks after his troops: how long it lasts, and the way to another.
class ShieldEffectContext : public RefreshableContext {
    VANTREL_OBJECT(ShieldEffectContext)
public:
    ShieldEffectContext() noexcept;

    BoolProperty Visibility, IsUnderShield;
    /// There are such items, and none of them works.
    BoolProperty CanRaise;
    Child<CountdownTimerContext> LeftTime;

    void OnAction();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void ShowLeft(const UserReadGuard& user);

    EffectTypeId Type;  // against attacks, unless somebody sets another
};

}
