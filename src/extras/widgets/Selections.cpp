#include "extras/widgets/Selections.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ResettableTroopsSliderContext, TroopsSliderContext,
    "Assets.Mobile.ViewModel.Base.Controls.ResettableTroopsSliderContext")

void ResettableTroopsSliderContext::Set(int32_t maxQuantity) {
    TroopsSliderContext::Set(maxQuantity);
    Reset();
}

}
