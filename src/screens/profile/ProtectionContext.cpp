#include "screens/profile/ProtectionContext.h"

#include "base/Register.h"
#include "screens/forms/FeatureStates.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ProtectionContext, Context, FIELD(Defence), FIELD(Generals), FIELD(Income), METHOD(OnDefenceBonusClick))

void ProtectionContext::OnDefenceBonusClick() {
    AppViewModel::Forms()->Open(FormType::DefenseCenterForm, New<DefenseCenterState>(DefenseCenterTab::BaseStats));
}

}
