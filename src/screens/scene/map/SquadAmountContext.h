#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The number of the player's marches of each type and their limit, for example "2/5".
class GlobalMapSquadAmountContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapSquadAmountContext)
    StringProperty AttackAmount;
    /// The number of attacks without marches to the player's own raid locations.
    StringProperty AttackWithoutLocationAmount;
    StringProperty IntelligenceSquadAmount, TradingSquadAmount;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
