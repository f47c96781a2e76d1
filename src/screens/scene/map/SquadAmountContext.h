#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// How many marches of each kind the player has on their way, of how many he may: "2/5".
class GlobalMapSquadAmountContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapSquadAmountContext)
    StringProperty AttackAmount;
    /// Without those to targets that only he has.
    StringProperty AttackWithoutLocationAmount;
    StringProperty IntelligenceSquadAmount, TradingSquadAmount;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
