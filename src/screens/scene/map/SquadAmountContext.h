#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The number of the player's marches of each type and their limit, for example "2/5".
class GlobalMapSquadAmountContext : public RefreshableContext {
    VANTREL_OBJECT(GlobalMapSquadAmountContext)
    StringProperty AttackAmount;
    /// The number of attacks. Marches to the player's own raid locations aren't counted here, because they have their
    /// own limit.
    StringProperty AttackWithoutLocationAmount;
    /// The number of marches to and from the player's raid locations. They have their own limit.
    StringProperty RaidAmount;
    StringProperty IntelligenceSquadAmount, TradingSquadAmount;
    /// True if the player has attacks, raids, scouts or caravans on their way.
    BoolProperty IsAnyUnderWay;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
