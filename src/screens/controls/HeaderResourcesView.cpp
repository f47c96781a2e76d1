/*
 * Copies the view's options into its `HeaderResourcesContext` on creation and gives the chosen
 * amounts a function that formats their numbers. With any other context type, only the base class
 * setup runs.
 */
#include "screens/controls/HeaderResourcesView.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "screens/controls/ResourcesContext.h"
#include "services/text/Localized.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"

namespace vantrel {

VANTREL_TYPE(HeaderResourcesView, BaseView,
    FIELD(ShrinkBaseResources), FIELD(ResourcesThreshold), FIELD(AdditionalResourcesContraction), FIELD(Range),
    FIELD(UseProductionLocalization))

/// Passes the options of this view to the context, which formats the amounts. For example, a template with little room
/// can shorten 120000 to "120k".
void HeaderResourcesView::WhenCreated() {
    BaseView::WhenCreated();
    const auto context = Context().As<HeaderResourcesContext>();
    if (!context) return;
    context->UseProductionLocalization = UseProductionLocalization;
    const auto& all = *context->Resources;
    if (ShrinkBaseResources)
        for (auto* amount :
             {&*all.Uranium, &*all.Titanite, &*all.Money, &*all.GoldMoney, &*all.Topazes, &*all.FuturePlasma})
            Shorten(*amount, ResourcesThreshold);
    // With 0, only the `Range` check in `Shorten` can keep a positive amount in full.
    constexpr int32_t NoThreshold = 0;
    if (AdditionalResourcesContraction)
        for (auto* amount : {&*all.ProtoCrystals, &*all.Biochips, &*all.SkillPoints, &*all.UpgradeBuilding,
                             &*all.UpgradeTechnology1, &*all.UpgradeTechnology2})
            Shorten(*amount, NoThreshold);
}

void HeaderResourcesView::Shorten(ResourceContext& amount, float threshold) const {
    // `Range` and the threshold are captured by value, so the stored function doesn't refer to
    // this view, and later changes to `Range` don't affect it.
    amount.NumbersProcessing = [range = Range, threshold](int32_t count) {
        const auto size = static_cast<float>(count);
        // With a range of 1000 and a threshold of 100000, 99999 stays in full and 123456 becomes
        // 123.5 plus the suffix. With threshold 0, 1000 stays in full and 1500 becomes 1.5 plus
        // the suffix.
        if (size <= range || size < threshold) return FormatHelper::Amount(count);
        return Format(AppModel::GetCurrentCulture(), "{0:#.#}{1}", size / range,
                      Localized("command-shortening-thousand"));
    };
}

}
