#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// Shows how many marches of each type the player has sent, and how many are allowed. For example, "2/5" means that
/// three more are possible.
class GlobalMapSquadAmountContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapSquadAmountContext)
    StringProperty AttackAmount;
    /// The number of attacks. Marches to the player's own raid locations aren't counted here, because they have their
    /// own limit.
    StringProperty AttackWithoutLocationAmount;
    /// The number of marches to and from the player's raid locations. They have their own limit.
    StringProperty RaidAmount;
    StringProperty IntelligenceSquadAmount, TradingSquadAmount;
    /// True if the player has sent at least one of the marches that are counted here.
    BoolProperty IsAnyUnderWay;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
