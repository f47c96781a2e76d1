#pragma once

#include "screens/generals/ActiveGeneralsContext.h"
#include "screens/profile/IncomeContexts.h"
#include "screens/troops/home/DefenseCenterStatsTabContext.h"

namespace vantrel {

/// A page of the command centre: what defends the base, who works there, and what it yields.
class ProtectionContext : public SimpleContext {
    VANTREL_OBJECT(ProtectionContext)
    Child<DefenseCenterStatsTabContext> Defence;
    Child<ActiveGeneralsContext> Generals;
    Child<IncomeContext> Income;

    void OnDefenceBonusClick();
};

}
