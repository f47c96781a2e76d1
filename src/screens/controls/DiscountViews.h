#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

enum class StaticDiscountTypeId : int32_t;

/// Shows the active discounts of the given types.
///
///     DiscountTabView: {ContextType: DiscountTabContext, DiscountTypes: [BlackMarketTroops]}
class DiscountTabView : public BaseView {
    VANTREL_OBJECT(DiscountTabView)
    List<StaticDiscountTypeId> DiscountTypes;

protected:
    void OnEnabled() override;
};

/// Shows the highest active discount of the types in `DiscountTypes`. If `UseOnlyMainType` is true, shows only the
/// discount of `MainType`. The context must be a `DiscountSimpleContext`.
class SimpleDiscountView : public BaseView {
    VANTREL_OBJECT(SimpleDiscountView)
    SimpleDiscountView();
    List<StaticDiscountTypeId> DiscountTypes;
    StaticDiscountTypeId MainType;
    bool UseOnlyMainType = false;

protected:
    void OnEnabled() override;
};

}
