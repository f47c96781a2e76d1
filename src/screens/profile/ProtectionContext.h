#pragma once

#include "screens/generals/ActiveGeneralsContext.h"
#include "screens/profile/IncomeContexts.h"
#include "screens/troops/home/DefenseCenterStatsTabContext.h"

namespace vantrel {

/// A tab of the command centre. It shows the defence of the base, the active generals and the income.
class ProtectionContext : public Context {
    VANTREL_OBJECT(ProtectionContext)
    Child<DefenseCenterStatsTabContext> Defence;
    Child<ActiveGeneralsContext> Generals;
    Child<IncomeContext> Income;

    void OnDefenceBonusClick();
};

}
