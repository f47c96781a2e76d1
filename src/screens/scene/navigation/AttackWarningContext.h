#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Warns the player of the next attack, over the base and the map.
class AttackWarningContext : public RefreshableContext {
    VANTREL_OBJECT(AttackWarningContext)
public:
    BoolProperty IsShown;
    /// The time until the attack, for example "4m 56s".
    StringProperty Time;
    /// The name of the attacker's base, or "" if it isn't known.
    StringProperty Attacker;
    /// The name of the attacker's portrait, or "" if the attacker isn't known.
    StringProperty Portrait;

    /// Opens the list of marches, where the player can see the attack and do something about it.
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
