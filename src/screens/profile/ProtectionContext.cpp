/*
 * Registers three child contexts without passing them any data, and opens the defence centre on
 * its base stats tab when the defence bonus is clicked.
 */
#include "screens/profile/ProtectionContext.h"

#include "base/Register.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ProtectionContext, Context, FIELD(Defence), FIELD(Generals), FIELD(Income), METHOD(OnDefenceBonusClick))

void ProtectionContext::OnDefenceBonusClick() {
    AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::BaseStats));
}

}
