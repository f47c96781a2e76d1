#include "screens/controls/DragonResourcesContext.h"

#include "base/Register.h"
#include "model/heroes/DragonResources.h"

namespace vantrel {

VANTREL_TYPE(DragonResourcesContext, Context, FIELD(Jade), FIELD(Ruby), FIELD(Opal), FIELD(DragonPoints), FIELD(IsFree))

/// Shows amounts of the dragon's three kinds of gems (jade, ruby and opal) and of dragon points. If they are a price,
/// marks the amounts that the player can't pay. If all amounts are 0, the price is shown as free.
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
