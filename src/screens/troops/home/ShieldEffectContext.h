#pragma once

#include "screens/controls/TimeControls.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class EffectTypeId : int32_t;

/// Shows how long the player's shield against attacks lasts. Lets the player activate another one.
class ShieldEffectContext : public RefreshableContext {
    VANTREL_OBJECT(ShieldEffectContext)
public:
    ShieldEffectContext() noexcept;

    BoolProperty Visibility, IsUnderShield;
    /// True if the player can activate a shield and none is active.
    BoolProperty CanRaise;
    Child<CountdownTimerContext> LeftTime;

    void OnAction();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void ShowLeft(const UserReadGuard& user);

    EffectTypeId Type;  // protection against attacks by default
};

}
