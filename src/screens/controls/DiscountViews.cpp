/*
 * When enabled, each view hands its configured discount types to its context, but only if the
 * context has the matching type and the list is set.
 */
#include "screens/controls/DiscountViews.h"

#include "base/Register.h"
#include "model/quests/StaticDiscounts.h"
#include "screens/controls/DiscountContexts.h"

namespace vantrel {

VANTREL_TYPE(DiscountTabView, BaseView, FIELD(DiscountTypes))
VANTREL_TYPE(SimpleDiscountView, BaseView, FIELD(DiscountTypes), FIELD(MainType), FIELD(UseOnlyMainType))

void DiscountTabView::OnEnabled() {
    if (const auto context = Context().As<DiscountTabContext>(); context && DiscountTypes) context->Set(DiscountTypes);
}

SimpleDiscountView::SimpleDiscountView() : MainType(StaticDiscountTypeId::BlackMarketTroops) {}
void SimpleDiscountView::OnEnabled() {
    // Without `UseOnlyMainType` the context receives `std::nullopt`, so `MainType` has no effect
    // then.
    if (const auto context = Context().As<DiscountSimpleContext>(); context && DiscountTypes)
        context->Set(DiscountTypes, UseOnlyMainType ? std::optional(MainType) : std::nullopt);
}

}
