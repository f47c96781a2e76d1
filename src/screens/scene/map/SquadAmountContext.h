#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The number of the player's marches of each type and their limit, for example "2/5".
class GlobalMapSquadAmountContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapSquadAmountContext)
    StringProperty AttackAmount;
    /// The number of attacks without marches to the player's own raid locations.
    StringProperty AttackWithoutLocationAmount;
    /// The number of marches to and from the player's raid locations. They have their own limit.
    StringProperty RaidAmount;
    StringProperty IntelligenceSquadAmount, TradingSquadAmount;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
