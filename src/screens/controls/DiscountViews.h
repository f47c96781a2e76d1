#pragma once

#include "view/shell/BaseView.h"

namespace vantrel {

enum class StaticDiscountTypeId : int32_t;

/// Shows the discounts of some types.
///
///     DiscountTabView: {ContextType: DiscountTabContext, DiscountTypes: [BlackMarketTroops]}
class DiscountTabView : public BaseView {
    VANTREL_OBJECT(DiscountTabView)
    List<StaticDiscountTypeId> DiscountTypes;

protected:
    void OnEnabled() override;
};

/// The best of them, or that of one type; its context is a `DiscountSimpleContext`.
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
