#include "screens/controls/DragonResourcesContext.h"

#include "base/Register.h"
#include "model/heroes/DragonResources.h"

namespace vantrel {

VANTREL_TYPE(DragonResourcesContext, Context, "Assets.Mobile.ViewModel.Base.Forms.Dragon.DragonResourcesContext",
    FIELD(Jade), FIELD(Ruby), FIELD(Opal), FIELD(DragonPoints), FIELD(IsFree))

/// Shows a price in the dragon's resources, and marks those that the player lacks. A price of 0 is shown as free.
void DragonResourcesContext::Set(const Ref<const DragonResources>& resources, const Options& options) {
    const auto& amounts = resources ? *resources : *DragonResources::Zero();
    const auto& missing = options.Missing ? *options.Missing : *DragonResources::Zero();
    const auto show = [&](ResourceContext& row, double amount, double missingAmount) {
        const bool isEnough = missingAmount <= 0;
        row.SetValue(amount, "", isEnough, options.ShowsEmpty);
    };
    show(*Jade, amounts.Jade, missing.Jade);
    show(*Ruby, amounts.Ruby, missing.Ruby);
    show(*Opal, amounts.Opal, missing.Opal);
    show(*DragonPoints, options.Points, options.MissingPoints);
    IsFree.Set(amounts.GetAny() == 0 && options.Points == 0);
}

}
